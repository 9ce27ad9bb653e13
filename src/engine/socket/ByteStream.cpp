/*
 * Carries bytes over TCP, or over TLS once one of the handshakes has begun, choosing between them
 * at each read and write.
 */
#include "engine/socket/ByteStream.h"
#include <boost/asio/ssl.hpp>
#include <boost/asio/use_awaitable.hpp>

namespace ssl = boost::asio::ssl;
using boost::asio::use_awaitable;

// On the heap, because the TLS stream keeps a reference to the socket that must stay good when the
// ByteStream is moved.
ByteStream::ByteStream(Socket socket)
    : _tcp(std::make_unique<Socket>(std::move(socket))) {}
// Defaulted here, where the TLS stream's type is complete.
ByteStream::ByteStream(ByteStream&&) noexcept = default;
ByteStream::~ByteStream() = default;

boost::asio::awaitable<void> ByteStream::StartTls(ssl::context& context, std::string host) {
    _tls = std::make_unique<ssl::stream<Socket&>>(*_tcp, context);
    // Names the host in the handshake, so a server with several certificates can choose; it must
    // come before the handshake.
    SSL_set_tlsext_host_name(_tls->native_handle(), host.c_str());
    _tls->set_verify_mode(ssl::verify_peer);
    _tls->set_verify_callback(ssl::host_name_verification(host));
    co_await _tls->async_handshake(ssl::stream_base::client, use_awaitable);
}

boost::asio::awaitable<void> ByteStream::AcceptTls(ssl::context& context) {
    _tls = std::make_unique<ssl::stream<Socket&>>(*_tcp, context);
    co_await _tls->async_handshake(ssl::stream_base::server, use_awaitable);
}

void ByteStream::Close() {
    ErrorCode ignored;
    _tcp->close(ignored);
}

void ByteStream::Read(boost::asio::mutable_buffer buffer, Done done) {
    _tls ? _tls->async_read_some(buffer, std::move(done)) : _tcp->async_read_some(buffer, std::move(done));
}

void ByteStream::Write(boost::asio::const_buffer buffer, Done done) {
    _tls ? _tls->async_write_some(buffer, std::move(done)) : _tcp->async_write_some(buffer, std::move(done));
}
