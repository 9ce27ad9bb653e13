/*
 * Runs web sockets on one background thread and reports to the main thread. WebSocket is the main
 * thread's side; each connection is a SocketLine, whose coroutine Live opens the line, reads until
 * it ends and then tells the end. Calls go over by asio::post, events come back through Tell, and
 * `Owner` decides whether they still reach anybody. A line serves for one connection: WebSocket
 * drops it at the end and makes another for the next Connect. Whether it is open is kept twice,
 * once for each thread, so neither reads the other's flag.
 */
#include "engine/socket/WebSocket.h"
#include "engine/http/Http.h"
#include "engine/socket/MessageLine.h"
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/connect.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/ssl/context.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <curl/curl.h>
#include <thread>

namespace asio = boost::asio;
using asio::use_awaitable;
using asio::ip::tcp;

/// Where all lines work.
struct SocketThread {
    asio::io_context Context{1};
    // Keeps run() from returning while no line has work.
    asio::executor_work_guard<asio::io_context::executor_type> Guard = asio::make_work_guard(Context);
    // Has to stay the last member: the thread starts at once and uses the two above.
    std::thread Thread{[this] { Context.run(); }};

    ~SocketThread() {
        Context.stop();
        // The context may go only after run() has returned, so the thread is awaited before the
        // members are destroyed.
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
    std::string Host, Port, HostHeader, Target;
};

// Takes the URL apart with curl and throws unless it is a valid ws or wss address.
SocketAddress::SocketAddress(const std::string& url) {
    std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
    // The flag lets the scheme pass even where this curl can't speak it; only the parser is
    // needed.
    bool valid = curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), CURLU_NON_SUPPORT_SCHEME) == CURLUE_OK;
    auto part = [&](CURLUPart which) {
        char* text = nullptr;
        curl_url_get(parts.get(), which, &text, 0);
        // curl allocates each part, so each is handed back to curl. A part that is missing leaves
        // null and becomes an empty string.
        std::unique_ptr<char, decltype(&curl_free)> owner(text, curl_free);
        return std::string(text ? text : "");
    };
    std::string scheme = part(CURLUPART_SCHEME);
    if (!valid || (scheme != "ws" && scheme != "wss"))
        throw std::runtime_error("Not the address of a web socket");
    Secure = scheme == "wss";
    Host = part(CURLUPART_HOST);
    Port = part(CURLUPART_PORT);
    // Made before the default port is filled in: without a port in the URL the header is the bare
    // host, with port 8080 it ends in ":8080".
    HostHeader = Port.empty() ? Host : Host + ":" + Port;
    if (Port.empty())
        Port = Secure ? "443" : "80";
    // The brackets stay in the header, where they part the number from the port, but the resolver
    // wants it without. Of 5 characters the middle 3 remain.
    if (Host.starts_with('['))  // a number of IPv6
        Host = Host.substr(1, Host.size() - 2);
    Target = part(CURLUPART_PATH);
    // curl gives the query without its question mark: "/chat" and "room=5" become "/chat?room=5".
    if (std::string query = part(CURLUPART_QUERY); !query.empty())
        Target += "?" + query;
}

/// One connection, from its first step to its end. `Owner`, `Connected` and `IsOpen` belong to the main thread, the rest to the
/// lines' thread.
struct SocketLine : std::enable_shared_from_this<SocketLine> {
    SocketLine(WebSocket* owner, std::string url)
        : Owner(owner)
        , _url(std::move(url)) {}

    void Start(double timeoutSeconds);
    void Send(std::string text);
    void Close();

    WebSocket* Owner;
    Later<bool> Connected;
    bool IsOpen = false;

private:
    asio::awaitable<void> Live(double timeoutSeconds);
    asio::awaitable<void> Open();
    void Abort();
    void Tell(std::function<void(WebSocket& owner)> event);
    void TellEnd(std::string error);

    // Declared before the resolver, the timer and the socket, which are all built from it.
    asio::io_context& _context = SocketThread::Get();
    const std::string _url, _certificates = Http::ExtraCertificates();
    tcp::resolver _resolver{_context};
    asio::steady_timer _timeout{_context};
    // Shared because MessageLine takes shares of itself while it writes.
    std::shared_ptr<MessageLine> _messages =
        std::make_shared<MessageLine>(ByteStream(tcp::socket(_context)), WebSocket::MOST_BYTES);
    // `_open` is this thread's counterpart of `IsOpen`, which follows later, when the main thread
    // gets to the event.
    bool _open = false, _closing = false;
};

void SocketLine::Start(double timeoutSeconds) {
    // The lambda's share keeps the line alive while Live runs, even after the WebSocket has let go
    // of it.
    asio::co_spawn(_context, [self = shared_from_this(), timeoutSeconds] { return self->Live(timeoutSeconds); }, asio::detached);
}

void SocketLine::Send(std::string text) {
    asio::post(_context,
               [self = shared_from_this(), text = std::move(text)]() mutable { self->_messages->Send(std::move(text)); });
}

void SocketLine::Close() {
    // An open line says goodbye after its last message. One that is still connecting has nothing
    // to send and is broken off.
    asio::post(_context, [self = shared_from_this()] { self->_open ? self->_messages->Close() : self->Abort(); });
}

// Ends whichever step Open is waiting in; the failure then brings Live to its end.
void SocketLine::Abort() {
    _closing = true;
    _timeout.cancel();
    _resolver.cancel();
    _messages->Stream().Close();
}

/// On the main thread, unless the owner has let go of this line by then. What is never told must not outlive the lines' thread.
void SocketLine::Tell(std::function<void(WebSocket& owner)> event) {
    MainThread::Post([line = weak_from_this(), event = std::move(event)] {
        // The lock holds the line until the event is through. So events may capture a plain
        // `this`, even one that clears `owner._line`.
        if (auto self = line.lock(); self && self->Owner)
            event(*self->Owner);
    });
}

void SocketLine::TellEnd(std::string error) {
    Tell([error = std::move(error)](WebSocket& owner) { owner.OnEnded(error); });
}

asio::awaitable<void> SocketLine::Open() {
    SocketAddress address(_url);
    auto found = co_await _resolver.async_resolve(address.Host, address.Port, use_awaitable);
    // The names may have been found just before Abort cancelled the search. Without this check the
    // closed socket would be connected after all.
    if (_closing)
        throw std::runtime_error("Given up");
    ByteStream& stream = _messages->Stream();
    co_await asio::async_connect(stream.Tcp(), found, use_awaitable);
    // Small messages go out at once instead of waiting to be gathered into larger packets.
    stream.Tcp().set_option(tcp::no_delay(true));
    if (address.Secure) {
        asio::ssl::context tls(asio::ssl::context::tls_client);
        tls.set_default_verify_paths();
        // These come in addition to the system's own certificates.
        if (!_certificates.empty())
            tls.load_verify_file(_certificates);
        co_await stream.StartTls(tls, address.Host);
    }
    co_await _messages->Begin(address.HostHeader, address.Target);
}

asio::awaitable<void> SocketLine::Live(double timeoutSeconds) {
    // Microseconds keep the fraction: 2.5 seconds become 2500000.
    _timeout.expires_after(std::chrono::microseconds(int64_t(timeoutSeconds * 1e6)));
    _timeout.async_wait([self = shared_from_this()](boost::system::error_code cancelled) {
        // The timer may have run out just before it was cancelled, and then comes without an
        // error; `_open` catches that case.
        if (cancelled || self->_open)
            return;
        // Live tells an end once more when the abort reaches it. By then OnEnded has cleared
        // `Owner`, and the second one is dropped.
        self->TellEnd("No connection in time");  // now: a name server may take longer to give up
        self->Abort();
    });
    std::string error;
    try {
        co_await Open();
        _open = true;
        _timeout.cancel();
        Tell([this](WebSocket& owner) {
            // Set first, so that whoever waited for the connection can send right away.
            IsOpen = true;
            Connected.Resolve(true);
            owner.Opened.Invoke();
        });
        while (auto text = co_await _messages->Read())
            Tell([text = std::move(*text)](WebSocket& owner) { owner.MessageReceived.Invoke(text); });
    } catch (const boost::system::system_error& failure) {
        error = failure.code().message();
    } catch (const WebSocket::Unauthorized&) {
        // Passes on the exception itself, so Connect throws Unauthorized and not a plain
        // runtime_error. Both sides let go of each other here, which also silences the TellEnd
        // below; OnEnded couldn't bear a missing `_line`.
        Tell([this, failure = std::current_exception()](WebSocket& owner) {
            owner._line = nullptr;
            Owner = nullptr;
            Connected.Fail(failure);
        });
    } catch (const std::exception& failure) {
        error = failure.what();
    }
    _timeout.cancel();
    // An empty error means that the other side closed properly.
    TellEnd(std::move(error));
}

WebSocket::WebSocket() = default;

WebSocket::~WebSocket() { LetGo(); }

/// Whatever the line still hears concerns nobody any more. Answers whether it was open.
bool WebSocket::LetGo() {
    auto line = std::exchange(_line, nullptr);
    if (!line)
        return false;
    // Silences events that are already queued for the main thread, before the line is asked to
    // close.
    line->Owner = nullptr;
    line->Close();
    if (!line->IsOpen)
        line->Connected.Fail(std::make_exception_ptr(std::runtime_error("Closed before it was connected")));
    return line->IsOpen;
}

Task<> WebSocket::Connect(std::string url, double timeoutSeconds) {
    // With a line already there, the new address and time limit are ignored.
    if (!_line) {
        _line = std::make_shared<SocketLine>(this, std::move(url));
        _line->Start(timeoutSeconds);
    }
    Later<bool> connected = _line->Connected;  // this object may be gone by then
    co_await connected;
}

bool WebSocket::IsOpen() const { return _line && _line->IsOpen; }

void WebSocket::Send(std::string text) {
    if (!IsOpen())
        throw std::runtime_error("The web socket isn't connected");
    _line->Send(std::move(text));
}

void WebSocket::Close() {
    // A line that was still connecting gives no signal; its Connect fails instead.
    if (LetGo())
        MainThread::Post(Closed);
}

void WebSocket::OnEnded(const std::string& error) {
    auto line = std::exchange(_line, nullptr);
    line->Owner = nullptr;
    // Never opened: the waiting Connect gets the failure, and neither Failed nor Closed is
    // signalled.
    if (!line->IsOpen)
        return line->Connected.Fail(
            std::make_exception_ptr(std::runtime_error(error.empty() ? "The server closed the line" : error)));
    std::function<void()> closed = Closed;  // does nothing when a listener destroys this object
    if (!error.empty())
        Failed.Invoke(error);
    closed();
}
