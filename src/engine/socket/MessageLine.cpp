/*
 * Carries whole messages over a Beast web socket that lies on a ByteStream. Begin or Accept has to
 * finish the handshake before messages can flow. The caller awaits Read, while Send and Close
 * merely note what is wanted and leave the writing to a single coroutine, WriteAll. The queue and
 * the two flags have no lock, so calls must come from the thread that runs the socket's executor.
 */
#include "engine/socket/MessageLine.h"
#include "engine/socket/WebSocket.h"
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket/stream.hpp>

namespace asio = boost::asio;
namespace beast = boost::beast;
using asio::use_awaitable;

// What Beast asks of a stream of one's own.
void beast_close_socket(ByteStream& stream) { stream.Close(); }
void teardown(beast::role_type, ByteStream& stream, beast::error_code& error) {
    stream.Close();
    error = {};
}
template <class Handler> void async_teardown(beast::role_type, ByteStream& stream, Handler&& handler) {
    stream.Close();
    // Posted, not called here: Asio forbids a handler to run inside the function that starts the
    // operation.
    asio::post(stream.get_executor(), beast::bind_front_handler(std::forward<Handler>(handler), beast::error_code()));
}

// A type of its own, so the header can name it without including Beast. The `false` leaves out
// compression of messages.
struct BeastSocket : beast::websocket::stream<ByteStream, false> {
    using stream::stream;
};

MessageLine::MessageLine(ByteStream stream, size_t mostBytes)
    : _socket(std::make_unique<BeastSocket>(std::move(stream))) {
    _socket->read_message_max(mostBytes);
}
// Stands here because the unique_ptr can delete a BeastSocket only where that type is complete.
MessageLine::~MessageLine() = default;

ByteStream& MessageLine::Stream() { return _socket->next_layer(); }

asio::awaitable<void> MessageLine::Begin(std::string host, std::string target) {
    auto times = beast::websocket::stream_base::timeout::suggested(beast::role_type::client);
    times.keep_alive_pings = true;  // finds a dead line that nobody writes to
    times.idle_timeout = std::chrono::seconds(30);
    _socket->set_option(times);
    // Outside the try, so that the server's status can still be read after the handshake has
    // thrown.
    beast::websocket::response_type response;
    try {
        co_await _socket->async_handshake(response, host, target, use_awaitable);
    } catch (const boost::system::system_error&) {
        if (response.result() == beast::http::status::unauthorized)
            throw WebSocket::Unauthorized("The server doesn't know this client");
        throw;
    }
}

asio::awaitable<void> MessageLine::Accept(const beast::http::request<beast::http::string_body>& upgrade) {
    co_await _socket->async_accept(upgrade, use_awaitable);
}

asio::awaitable<std::optional<std::string>> MessageLine::Read() {
    beast::flat_buffer buffer;
    try {
        co_await _socket->async_read(buffer, use_awaitable);
    } catch (const beast::system_error& error) {
        if (error.code() != beast::websocket::error::closed)
            throw;
        co_return std::nullopt;
    }
    co_return beast::buffers_to_string(buffer.data());
}

void MessageLine::Send(std::string text) {
    _outgoing.push_back(std::move(text));
    StartWriting();
}

void MessageLine::Close() {
    _closing = true;
    StartWriting();
}

void MessageLine::StartWriting() {
    if (!std::exchange(_writing, true))
        asio::co_spawn(_socket->get_executor(), [self = shared_from_this()] { return self->WriteAll(); }, asio::detached);
}

/// An error leaves _writing set: the line is broken, and whoever reads hears of it.
asio::awaitable<void> MessageLine::WriteAll() {
    // The text leaves the queue only after its write, since the buffer merely points into it.
    // Texts added meanwhile are found when the loop tests again.
    for (; !_outgoing.empty(); _outgoing.pop_front())
        co_await _socket->async_write(asio::buffer(_outgoing.front()), use_awaitable);
    if (_closing)
        co_await _socket->async_close(beast::websocket::close_code::normal, use_awaitable);
    // Nothing suspends between the last look at the queue and this line when the line isn't
    // closing, so no text is left behind unsent.
    _writing = false;
}
