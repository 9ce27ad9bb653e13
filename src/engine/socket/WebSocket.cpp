#include "engine/socket/WebSocket.h"
#include "engine/http/Http.h"
#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <curl/curl.h>
#include <deque>
#include <thread>

namespace asio = boost::asio;
namespace beast = boost::beast;
using asio::use_awaitable;
using asio::ip::tcp;

/// Where all lines work.
struct SocketThread {
    asio::io_context Context{1};
    asio::executor_work_guard<asio::io_context::executor_type> Guard = asio::make_work_guard(Context);
    std::thread Thread{[this] { Context.run(); }};

    ~SocketThread() {
        Context.stop();
        Thread.join();
    }
    static asio::io_context& Get() {
        static SocketThread thread;
        return thread.Context;
    }
};

struct SocketAddress {
    explicit SocketAddress(const std::string& url);
    bool Secure;
    std::string Host, Port, Target;
};

SocketAddress::SocketAddress(const std::string& url) {
    std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
    bool valid = curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), CURLU_NON_SUPPORT_SCHEME) == CURLUE_OK;
    auto part = [&](CURLUPart which) {
        char* text = nullptr;
        curl_url_get(parts.get(), which, &text, 0);
        std::unique_ptr<char, decltype(&curl_free)> owner(text, curl_free);
        return std::string(text ? text : "");
    };
    std::string scheme = part(CURLUPART_SCHEME);
    if (!valid || (scheme != "ws" && scheme != "wss"))
        throw std::runtime_error("Not the address of a web socket");
    Secure = scheme == "wss";
    Host = part(CURLUPART_HOST);
    if (Host.starts_with('['))
        Host = Host.substr(1, Host.size() - 2);
    Port = part(CURLUPART_PORT);
    if (Port.empty())
        Port = Secure ? "443" : "80";
    Target = part(CURLUPART_PATH);
    if (std::string query = part(CURLUPART_QUERY); !query.empty())
        Target += "?" + query;
}

/// One connection, from its first step to its end. `Owner` and `Connected` belong to the main thread, the rest to the lines' thread.
struct SocketLine : std::enable_shared_from_this<SocketLine> {
    SocketLine(WebSocket* owner, SocketAddress address) : Owner(owner), Address(std::move(address)) {}
    virtual ~SocketLine() = default;

    WebSocket* Owner;
    Later<bool> Connected;
    bool IsOpen = false;

    void Start(double timeoutSeconds) {
        asio::co_spawn(Context, [self = shared_from_this(), timeoutSeconds] { return self->Live(timeoutSeconds); }, asio::detached);
    }
    void Send(std::string text) {
        asio::post(Context, [self = shared_from_this(), text = std::move(text)]() mutable {
            self->_outgoing.push_back(std::move(text));
            self->StartWriting();
        });
    }
    void Close() {
        asio::post(Context, [self = shared_from_this()] {
            self->_closing = true;
            if (self->_open)
                self->StartWriting();
            else
                self->Abort();
        });
    }

protected:
    virtual asio::awaitable<void> Open(tcp::resolver::results_type found) = 0;
    virtual asio::awaitable<std::string> Read() = 0;
    virtual asio::awaitable<void> Write(const std::string& text) = 0;
    virtual asio::awaitable<void> SayGoodbye() = 0;
    virtual void CutLine() = 0;

    asio::io_context& Context = SocketThread::Get();
    const SocketAddress Address;

private:
    asio::awaitable<void> Live(double timeoutSeconds);
    asio::awaitable<void> WriteAll();
    void StartWriting() {
        if (_open && !std::exchange(_writing, true))
            asio::co_spawn(Context, [self = shared_from_this()] { return self->WriteAll(); }, asio::detached);
    }
    void Abort() {
        _closing = true;
        _timeout.cancel();
        _resolver.cancel();
        CutLine();
    }
    /// On the main thread, unless the owner has let go of this line by then.
    void Tell(std::function<void(WebSocket& owner)> event) {
        MainThread::Post([self = shared_from_this(), event = std::move(event)] {
            if (self->Owner)
                event(*self->Owner);
        });
    }
    void TellEnd(std::string error) {
        Tell([error = std::move(error)](WebSocket& owner) { owner.OnEnded(error); });
    }

    tcp::resolver _resolver{Context};
    asio::steady_timer _timeout{Context};
    std::deque<std::string> _outgoing;
    bool _open = false, _writing = false, _closing = false;
};

asio::awaitable<void> SocketLine::Live(double timeoutSeconds) {
    _timeout.expires_after(std::chrono::microseconds(int64_t(timeoutSeconds * 1e6)));
    _timeout.async_wait([self = shared_from_this()](beast::error_code error) {
        if (error || self->_open)
            return;
        self->TellEnd("No connection in time");         // now: a name server may take longer to give up
        self->Abort();
    });
    std::string error;
    try {
        auto found = co_await _resolver.async_resolve(Address.Host, Address.Port, use_awaitable);
        if (_closing)
            co_return;
        co_await Open(std::move(found));
        _open = true;
        _timeout.cancel();
        Tell([self = shared_from_this()](WebSocket& owner) {
            self->IsOpen = true;
            self->Connected.Resolve(true);
            owner.Opened.Invoke();
        });
        if (_closing || !_outgoing.empty())
            StartWriting();
        while (true) {
            std::string text = co_await Read();
            Tell([text = std::move(text)](WebSocket& owner) { owner.MessageReceived.Invoke(text); });
        }
    } catch (const beast::system_error& failure) {
        if (failure.code() != beast::websocket::error::closed)
            error = failure.code().message();
    }
    _open = false;
    _timeout.cancel();
    TellEnd(std::move(error));
}

asio::awaitable<void> SocketLine::WriteAll() {
    try {
        while (!_outgoing.empty()) {
            co_await Write(_outgoing.front());
            _outgoing.pop_front();
        }
        if (_closing)
            co_await SayGoodbye();
    } catch (const beast::system_error&) {              // whoever reads hears of it, too
        CutLine();
    }
    _writing = false;
}

/// `Stream` is what the web socket runs on: TCP, or TLS on TCP.
template <class Stream>
struct SocketLineOn : SocketLine {
    template <class... Args>
    SocketLineOn(WebSocket* owner, SocketAddress address, Args&... args)
        : SocketLine(owner, std::move(address)), _socket(Context, args...) {}

    asio::awaitable<void> Open(tcp::resolver::results_type found) override {
        co_await beast::get_lowest_layer(_socket).async_connect(found, use_awaitable);
        if constexpr (!std::is_same_v<Stream, beast::tcp_stream>) {
            Stream& tls = _socket.next_layer();
            SSL_set_tlsext_host_name(tls.native_handle(), Address.Host.c_str());
            tls.set_verify_callback(asio::ssl::host_name_verification(Address.Host));
            co_await tls.async_handshake(asio::ssl::stream_base::client, use_awaitable);
        }
        auto times = beast::websocket::stream_base::timeout::suggested(beast::role_type::client);
        times.keep_alive_pings = true;                  // finds a dead line that nobody writes to
        times.idle_timeout = std::chrono::seconds(30);
        _socket.set_option(times);
        _socket.read_message_max(WebSocket::MOST_BYTES);
        std::string host = Address.Host.find(':') == std::string::npos ? Address.Host : "[" + Address.Host + "]";
        co_await _socket.async_handshake(host + ":" + Address.Port, Address.Target, use_awaitable);
    }
    asio::awaitable<std::string> Read() override {
        beast::flat_buffer buffer;
        co_await _socket.async_read(buffer, use_awaitable);
        co_return beast::buffers_to_string(buffer.data());
    }
    asio::awaitable<void> Write(const std::string& text) override { co_await _socket.async_write(asio::buffer(text), use_awaitable); }
    asio::awaitable<void> SayGoodbye() override { co_await _socket.async_close(beast::websocket::close_code::normal, use_awaitable); }
    void CutLine() override { beast::get_lowest_layer(_socket).close(); }

private:
    beast::websocket::stream<Stream> _socket;
};

struct SecureSocketLine : SocketLineOn<beast::ssl_stream<beast::tcp_stream>> {
    SecureSocketLine(WebSocket* owner, SocketAddress address, std::shared_ptr<asio::ssl::context> tls)
        : SocketLineOn(owner, std::move(address), *tls), _tls(std::move(tls)) {}

    static std::shared_ptr<asio::ssl::context> MakeTls() {
        auto tls = std::make_shared<asio::ssl::context>(asio::ssl::context::tls_client);
        tls->set_default_verify_paths();
        if (!Http::ExtraCertificates().empty())
            tls->load_verify_file(Http::ExtraCertificates());
        tls->set_verify_mode(asio::ssl::verify_peer);
        return tls;
    }

private:
    std::shared_ptr<asio::ssl::context> _tls;
};

WebSocket::WebSocket() = default;

WebSocket::~WebSocket() { LetGo(); }

/// Whatever the line still hears concerns nobody any more. Answers whether it was open.
bool WebSocket::LetGo() {
    auto line = std::exchange(_line, nullptr);
    if (!line)
        return false;
    line->Owner = nullptr;
    line->Close();
    if (!line->IsOpen)
        line->Connected.Fail(std::make_exception_ptr(std::runtime_error("Closed before it was connected")));
    return line->IsOpen;
}

Task<> WebSocket::Connect(std::string url, double timeoutSeconds) {
    if (!_line) {
        SocketAddress address(url);
        if (address.Secure)
            _line = std::make_shared<SecureSocketLine>(this, address, SecureSocketLine::MakeTls());
        else
            _line = std::make_shared<SocketLineOn<beast::tcp_stream>>(this, address);
        _line->Start(timeoutSeconds);
    }
    Later<bool> connected = _line->Connected;           // this object may be gone by then
    co_await connected;
}

bool WebSocket::IsOpen() const { return _line && _line->IsOpen; }

void WebSocket::Send(std::string text) {
    if (!IsOpen())
        throw std::runtime_error("The web socket isn't connected");
    _line->Send(std::move(text));
}

void WebSocket::Close() {
    if (LetGo())
        MainThread::Post(Closed);
}

void WebSocket::OnEnded(const std::string& error) {
    auto line = std::exchange(_line, nullptr);
    line->Owner = nullptr;
    if (!line->IsOpen)
        return line->Connected.Fail(std::make_exception_ptr(std::runtime_error(error.empty() ? "The server closed the line" : error)));
    std::function<void()> closed = Closed;              // does nothing when a listener destroys this object
    if (!error.empty())
        Failed.Invoke(error);
    closed();
}
