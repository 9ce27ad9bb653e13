#include "server/LocalServer.h"
#include "engine/base/Log.h"
#include "engine/http/Gzip.h"
#include <algorithm>
#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <charconv>
#include <deque>
#include <map>
#include <mutex>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <random>
#include <set>
#include <thread>

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::use_awaitable;
using asio::ip::tcp;

static constexpr size_t MOST_BYTES = 16 << 20;

/// A client's connection while it lasts.
struct Client {
    Client(std::set<Client*>& all, std::function<void()> cut) : Cut(std::move(cut)), _all(all) { _all.insert(this); }
    ~Client() { _all.erase(this); }
    std::function<void()> Cut;

private:
    std::set<Client*>& _all;
};

/// What a ServerSocket writes to.
struct ServerLine {
    virtual ~ServerLine() = default;
    virtual void Send(std::string text) = 0;
    virtual void Close() = 0;
};

struct ServerThread {
    ServerThread(int port, bool secure);
    ~ServerThread() { Stop(); }
    void Start();
    void Stop();

    int Port;
    const bool Secure;
    std::string Certificate;
    std::map<std::string, LocalServer::Handler, std::greater<>> Handlers;              // the longer of two prefixes first
    std::map<std::string, LocalServer::SocketHandler, std::greater<>> SocketHandlers;
    std::mutex FaultLock;
    Fault CurrentFault;

private:
    void MakeCertificate();
    asio::awaitable<void> Accept();
    template <class Stream>
    asio::awaitable<void> Serve(Stream stream);
    template <class Stream>
    asio::awaitable<void> Reply(Stream& stream, asio::steady_timer& pause, const ServerRequest& request, ServerReply reply);
    template <class Stream>
    asio::awaitable<void> Talk(Stream stream, Client& client, const http::request<http::string_body>& upgrade,
                               std::shared_ptr<ServerSocket> socket);
    Fault FaultFor(const std::string& path);

    asio::ssl::context _tls{asio::ssl::context::tls_server};
    asio::io_context _context{1};
    tcp::acceptor _acceptor{_context};
    std::set<Client*> _clients;
    std::thread _thread;
};

ServerThread::ServerThread(int port, bool secure) : Port(port), Secure(secure) {
    if (Secure)
        MakeCertificate();
}

void ServerThread::MakeCertificate() {
    std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    std::unique_ptr<X509, decltype(&X509_free)> made(X509_new(), X509_free);
    X509_set_version(made.get(), X509_VERSION_3);
    ASN1_INTEGER_set(X509_get_serialNumber(made.get()), long(std::random_device{}() >> 1));
    X509_gmtime_adj(X509_getm_notBefore(made.get()), -3600);
    X509_gmtime_adj(X509_getm_notAfter(made.get()), 365 * 24 * 3600);
    X509_set_pubkey(made.get(), key.get());
    X509_NAME* name = X509_get_subject_name(made.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("Local server"), -1, -1, 0);
    X509_set_issuer_name(made.get(), name);
    for (auto [kind, value] : {std::pair(NID_subject_alt_name, "IP:127.0.0.1"), std::pair(NID_basic_constraints, "critical,CA:TRUE")}) {
        X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, nullptr, kind, value);
        X509_add_ext(made.get(), extension, -1);
        X509_EXTENSION_free(extension);
    }
    X509_sign(made.get(), key.get(), EVP_sha256());
    SSL_CTX_use_certificate(_tls.native_handle(), made.get());
    SSL_CTX_use_PrivateKey(_tls.native_handle(), key.get());

    std::unique_ptr<BIO, decltype(&BIO_free)> text(BIO_new(BIO_s_mem()), BIO_free);
    PEM_write_bio_X509(text.get(), made.get());
    char* bytes = nullptr;
    long size = BIO_get_mem_data(text.get(), &bytes);
    Certificate.assign(bytes, size_t(size));
}

void ServerThread::Start() {
    tcp::endpoint address(asio::ip::address_v4::loopback(), uint16_t(Port));
    _acceptor = tcp::acceptor(_context, address);       // with SO_REUSEADDR
    Port = _acceptor.local_endpoint().port();
    asio::co_spawn(_context, Accept(), asio::detached);
    _context.restart();
    _thread = std::thread([this] { _context.run(); });
}

void ServerThread::Stop() {
    if (!_thread.joinable())
        return;
    asio::post(_context, [this] {
        _acceptor.close();
        for (Client* client : _clients)
            client->Cut();
    });
    _thread.join();                                     // it ends once nothing is left to do
}

asio::awaitable<void> ServerThread::Accept() {
    while (_acceptor.is_open()) {
        tcp::socket socket = co_await _acceptor.async_accept(use_awaitable);
        socket.set_option(tcp::no_delay(true));
        if (Secure)
            asio::co_spawn(_context, Serve(beast::ssl_stream<tcp::socket>(std::move(socket), _tls)), asio::detached);
        else
            asio::co_spawn(_context, Serve(std::move(socket)), asio::detached);
    }
}

/// What a handler throws is its own fault and ends nothing else.
template <class Call>
static bool Runs(Call call) {
    try {
        call();
        return true;
    } catch (const std::exception&) {
        Log::Error("Exception in the local server: " + Log::CurrentException());
        return false;
    }
}

static ServerRequest Read(const http::request<http::string_body>& message) {
    ServerRequest request;
    request.Method = message.method_string();
    std::string_view target(message.target().data(), message.target().size());
    size_t end = std::min(target.find('?'), target.size());
    request.Path = target.substr(0, end);
    request.Query = target.substr(std::min(end + 1, target.size()));
    for (auto& field : message)
        request.Headers.emplace_back(field.name_string(), field.value());
    request.Body = request.Header("Content-Encoding") == "gzip" ? Gzip::Unpack(message.body(), MOST_BYTES) : message.body();
    return request;
}

/// The handler with the longest prefix that fits, or nothing.
template <class Handler>
static const Handler* Find(const std::map<std::string, Handler, std::greater<>>& handlers, ServerRequest& request) {
    for (auto& [prefix, handler] : handlers)
        if (request.Path.starts_with(prefix)) {
            request.Rest = request.Path.substr(prefix.size());
            return &handler;
        }
    return nullptr;
}

template <class Stream>
asio::awaitable<void> ServerThread::Serve(Stream stream) {
    if (!_acceptor.is_open())                           // stopped since it was accepted
        co_return;
    asio::steady_timer pause(_context);
    Client client(_clients, [&] {
        beast::get_lowest_layer(stream).close();
        pause.cancel();
    });
    if constexpr (!std::is_same_v<Stream, tcp::socket>)
        co_await stream.async_handshake(asio::ssl::stream_base::server, use_awaitable);
    beast::flat_buffer buffer;
    for (bool goesOn = true; goesOn;) {
        http::request_parser<http::string_body> parser;
        parser.body_limit(MOST_BYTES);
        co_await http::async_read(stream, buffer, parser, use_awaitable);
        goesOn = parser.get().keep_alive();
        ServerRequest request;
        ServerReply reply{500, "The handler failed"};
        std::shared_ptr<ServerSocket> socket;
        Runs([&] {
            request = Read(parser.get());
            if (beast::websocket::is_upgrade(parser.get())) {
                if (auto* handler = Find(SocketHandlers, request))
                    socket = (*handler)(request);
                reply = {401, "No web socket for you here"};
            } else if (auto* handler = Find(Handlers, request))
                reply = (*handler)(request);
            else
                reply = {404, "Nothing here"};
        });
        if (socket) {
            co_await Talk(std::move(stream), client, parser.get(), std::move(socket));
            co_return;
        }
        co_await Reply(stream, pause, request, std::move(reply));
    }
}

Fault ServerThread::FaultFor(const std::string& path) {
    std::lock_guard lock(FaultLock);
    return path.starts_with(CurrentFault.Path) ? CurrentFault : Fault();
}

template <class Stream>
asio::awaitable<void> ServerThread::Reply(Stream& stream, asio::steady_timer& pause, const ServerRequest& request, ServerReply reply) {
    Fault fault = FaultFor(request.Path);
    if (fault.What == Fault::ErrorStatus)
        reply = {fault.Status, "Something went wrong"};
    if (!reply.Body.empty() && request.Header("Accept-Encoding").find("gzip") != std::string::npos) {
        reply.Body = Gzip::Pack(reply.Body);
        reply.Headers.emplace_back("Content-Encoding", "gzip");
    }
    if (fault.What == Fault::WrongSize)
        reply.Body.resize(reply.Body.size() / 2);
    if (fault.What == Fault::WrongBytes && !reply.Body.empty())
        reply.Body[reply.Body.size() / 2] ^= 1;

    std::string text = "HTTP/1.1 " + std::to_string(reply.Status) + " " + std::string(http::obsolete_reason(http::int_to_status(unsigned(reply.Status)))) + "\r\n";
    for (auto& [name, value] : reply.Headers)
        text += name + ": " + value + "\r\n";
    text += "Content-Length: " + std::to_string(reply.Body.size()) + "\r\n\r\n" + reply.Body;

    size_t sent = 0;
    if (fault.What == Fault::Slow || fault.What == Fault::CutLine) {
        sent = co_await asio::async_write(stream, asio::buffer(text, text.size() / 2), use_awaitable);
        if (fault.What == Fault::CutLine) {
            beast::get_lowest_layer(stream).close();
            co_return;
        }
        pause.expires_after(std::chrono::microseconds(int64_t(fault.Seconds * 1e6)));
        co_await pause.async_wait(use_awaitable);
    }
    co_await asio::async_write(stream, asio::buffer(text) + sent, use_awaitable);
}

template <class Stream>
struct ServerLineOn : ServerLine, std::enable_shared_from_this<ServerLineOn<Stream>> {
    explicit ServerLineOn(Stream stream) : Socket(std::move(stream)) {}

    void Send(std::string text) override {
        _outgoing.push_back(std::move(text));
        StartWriting();
    }
    void Close() override {
        _closing = true;
        StartWriting();
    }
    void Cut() {
        beast::error_code error;
        beast::get_lowest_layer(Socket).close(error);
    }

    beast::websocket::stream<Stream> Socket;

private:
    void StartWriting() {
        if (!std::exchange(_writing, true))
            asio::co_spawn(Socket.get_executor(), [self = this->shared_from_this()] { return self->WriteAll(); }, asio::detached);
    }
    asio::awaitable<void> WriteAll() {
        for (; !_outgoing.empty(); _outgoing.pop_front())
            co_await Socket.async_write(asio::buffer(_outgoing.front()), use_awaitable);
        _writing = false;
        if (_closing)
            co_await Socket.async_close(beast::websocket::close_code::normal, use_awaitable);
    }

    std::deque<std::string> _outgoing;
    bool _writing = false, _closing = false;
};

template <class Stream>
asio::awaitable<void> ServerThread::Talk(Stream stream, Client& client, const http::request<http::string_body>& upgrade,
                                         std::shared_ptr<ServerSocket> socket) {
    auto line = std::make_shared<ServerLineOn<Stream>>(std::move(stream));
    client.Cut = [line] { line->Cut(); };
    co_await line->Socket.async_accept(upgrade, use_awaitable);
    socket->_line = line;
    bool runs = Runs([&] { socket->OnOpened(); });
    while (runs) {
        beast::flat_buffer buffer;
        beast::error_code error;
        co_await line->Socket.async_read(buffer, asio::redirect_error(use_awaitable, error));
        if (error)
            break;
        runs = Runs([&] { socket->OnMessage(beast::buffers_to_string(buffer.data())); });
    }
    line->Cut();
    Runs([&] { socket->OnClosed(); });
}

void ServerSocket::Send(std::string text) {
    if (auto line = _line.lock())
        line->Send(std::move(text));
}

void ServerSocket::Close() {
    if (auto line = _line.lock())
        line->Close();
}

std::string ServerRequest::Header(std::string_view name) const {
    auto found = std::find_if(Headers.begin(), Headers.end(), [&](auto& header) { return beast::iequals(header.first, name); });
    return found == Headers.end() ? "" : found->second;
}

LocalServer::LocalServer(int port, bool secure) : _thread(std::make_unique<ServerThread>(port, secure)) {}
LocalServer::~LocalServer() = default;

void LocalServer::Handle(std::string prefix, Handler handler) { _thread->Handlers[std::move(prefix)] = std::move(handler); }
void LocalServer::HandleSocket(std::string prefix, SocketHandler handler) { _thread->SocketHandlers[std::move(prefix)] = std::move(handler); }
void LocalServer::Start() { _thread->Start(); }
void LocalServer::Stop() { _thread->Stop(); }
int LocalServer::Port() const { return _thread->Port; }
std::string LocalServer::Url(std::string_view scheme) const {
    return std::string(scheme) + (_thread->Secure ? "s" : "") + "://127.0.0.1:" + std::to_string(Port());
}
const std::string& LocalServer::Certificate() const { return _thread->Certificate; }

void LocalServer::Set(Fault fault) {
    std::lock_guard lock(_thread->FaultLock);
    _thread->CurrentFault = std::move(fault);
}

std::string Unescape(std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); i++) {
        unsigned code = 0;
        const char* digits = text.data() + i + 1;
        if (text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2) {
            plain += char(code);
            i += 2;
        } else
            plain += text[i];
    }
    return plain;
}
