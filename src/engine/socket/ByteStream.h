#pragma once
#include <boost/asio/awaitable.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <functional>
#include <memory>

namespace boost::asio::ssl {
class context;
template <class Stream> class stream;
}  // namespace boost::asio::ssl

/// TCP, or TLS on it, as Asio and Beast want a stream. One type for both, and its work behind one function each, keeps what they
/// compile for every stream and handler small.
class ByteStream {
public:
    using Socket = boost::asio::ip::tcp::socket;
    using executor_type = Socket::executor_type;
    using ErrorCode = boost::system::error_code;

    explicit ByteStream(Socket socket);
    ByteStream(ByteStream&&) noexcept;
    ~ByteStream();

    Socket& Tcp() { return *_tcp; }
    /// As a client: the certificate must be valid for `host`.
    boost::asio::awaitable<void> StartTls(boost::asio::ssl::context& context, std::string host);
    boost::asio::awaitable<void> AcceptTls(boost::asio::ssl::context& context);
    /// Whoever waits for it gets an error.
    void Close();

    executor_type get_executor() { return _tcp->get_executor(); }
    template <class Buffers, class Handler> auto async_read_some(const Buffers& buffers, Handler&& handler) {
        return Begin(&ByteStream::Read, First<boost::asio::mutable_buffer>(buffers), handler);
    }
    template <class Buffers, class Handler> auto async_write_some(const Buffers& buffers, Handler&& handler) {
        return Begin(&ByteStream::Write, First<boost::asio::const_buffer>(buffers), handler);
    }

private:
    using Done = std::function<void(ErrorCode, size_t)>;
    void Read(boost::asio::mutable_buffer buffer, Done done);
    void Write(boost::asio::const_buffer buffer, Done done);

    /// "Some" may be less than all that was asked for.
    template <class Buffer, class Buffers> static Buffer First(const Buffers& buffers) {
        for (auto at = boost::asio::buffer_sequence_begin(buffers); at != boost::asio::buffer_sequence_end(buffers); ++at)
            if (Buffer buffer = *at; buffer.size() > 0)
                return buffer;
        return {};
    }
    template <class Buffer, class Handler> auto Begin(void (ByteStream::*work)(Buffer, Done), Buffer buffer, Handler& handler) {
        return boost::asio::async_initiate<Handler, void(ErrorCode, size_t)>(
            [this, work, buffer](auto handler) {
                auto held = std::make_shared<decltype(handler)>(std::move(handler));  // a std::function must be copyable
                (this->*work)(buffer, [held](ErrorCode error, size_t count) { std::move (*held)(error, count); });
            },
            handler);
    }

    std::unique_ptr<Socket> _tcp;
    std::unique_ptr<boost::asio::ssl::stream<Socket&>> _tls;
};
