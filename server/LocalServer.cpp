#include "server/LocalServer.h"
#include "engine/base/Log.h"
#include "engine/http/Gzip.h"
#include "engine/socket/MessageLine.h"
#include <algorithm>
#include <atomic>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/ssl/context.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http/parser.hpp>
#include <boost/beast/http/read.hpp>
#include <boost/beast/websocket/rfc6455.hpp>
#include <charconv>
#include <deque>
#include <list>
#include <map>
#include <mutex>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <optional>
#include <random>
#include <set>
#include <sstream>
#include <thread>

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::use_awaitable;
using asio::ip::tcp;
using SteadyClock = std::chrono::steady_clock;

static constexpr size_t MOST_BYTES = 16 << 20, MOST_CALLS = 1000;

/// A client's connection while it lasts.
struct ClientConnection {
    ClientConnection(std::set<ClientConnection*>& all, std::function<void()> cut)
        : Cut(std::move(cut))
        , _all(all) {
        _all.insert(this);
    }
    ~ClientConnection() { _all.erase(this); }
    std::function<void()> Cut;
    std::optional<SteadyClock::time_point> IdleSince = SteadyClock::now();  // nothing while it has a web socket or is answered

private:
    std::set<ClientConnection*>& _all;
};

struct ServerThread {
    ServerThread(int port, bool secure);
    ~ServerThread() { Stop(); }
    void Start();
    void Stop();
    Fault NoteCall(const std::string& method, const std::string& path);

    int Port;
    const bool Secure;
    std::chrono::milliseconds IdleTime = std::chrono::seconds(30);
    std::string Certificate;
    std::map<std::string, LocalServer::Handler, std::greater<>> Handlers;  // the longer of two prefixes first
    std::map<std::string, LocalServer::SocketHandler, std::greater<>> SocketHandlers;
    std::vector<std::pair<double, std::function<void()>>> Chores;  // every so many seconds
    std::mutex FaultLock;
    Fault CurrentFault;
    std::optional<ServerReply> FirstReply;  // since the fault was set, if it repeats one
    std::deque<std::string> Calls;          // under the same lock
    std::atomic<int> FaultsSet = 0;

private:
    void MakeCertificate();
    asio::awaitable<void> Accept();
    asio::awaitable<void> Repeat(std::chrono::duration<double> pause, std::function<void()> act);
    void CutIdleClients();
    asio::awaitable<void> Serve(ByteStream stream);
    asio::awaitable<void> HandOn(ServerRequest request, double seconds, int faultsSet);
    asio::awaitable<void> Reply(ByteStream& stream, std::string text, Fault fault, int faultsSet);
    std::string TextOf(ServerReply reply, const ServerRequest& request, const Fault& fault);
    asio::awaitable<void> Talk(ByteStream stream, ClientConnection& client, const http::request<http::string_body>& upgrade,
                               std::shared_ptr<ServerSocket> socket);

    asio::ssl::context _tls{asio::ssl::context::tls_server};
    asio::io_context _context{1};
    tcp::acceptor _acceptor{_context};
    std::list<asio::steady_timer> _pauses;
    std::set<ClientConnection*> _clients;
    std::thread _thread;
};

ServerThread::ServerThread(int port, bool secure)
    : Port(port)
    , Secure(secure) {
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
    for (auto [kind, value] :
         {std::pair(NID_subject_alt_name, "IP:127.0.0.1"), std::pair(NID_basic_constraints, "critical,CA:TRUE")}) {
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
    _acceptor = tcp::acceptor(_context, address);  // with SO_REUSEADDR
    Port = _acceptor.local_endpoint().port();
    _pauses.clear();
    for (const auto& [seconds, act] : Chores)
        asio::co_spawn(_context, Repeat(std::chrono::duration<double>(seconds), act), asio::detached);
    asio::co_spawn(_context, Repeat(IdleTime / 4, [this] { CutIdleClients(); }), asio::detached);
    asio::co_spawn(_context, Accept(), asio::detached);
    _context.restart();
    _thread = std::thread([this] { _context.run(); });
}

void ServerThread::Stop() {
    if (!_thread.joinable())
        return;
    asio::post(_context, [this] {
        _acceptor.close();
        for (asio::steady_timer& pause : _pauses)
            pause.cancel();
        for (ClientConnection* client : _clients)
            client->Cut();
    });
    _thread.join();  // it ends once nothing is left to do
}

asio::awaitable<void> ServerThread::Accept() {
    while (_acceptor.is_open()) {
        boost::system::error_code error;
        tcp::socket socket = co_await _acceptor.async_accept(asio::redirect_error(use_awaitable, error));
        if (!error)
            socket.set_option(tcp::no_delay(true), error);
        if (!error)
            asio::co_spawn(_context, Serve(ByteStream(std::move(socket))), asio::detached);
        else if (_acceptor.is_open())  // most likely out of files, until some client leaves
            co_await asio::steady_timer(_context, std::chrono::milliseconds(20)).async_wait(use_awaitable);
    }
}

/// What a handler throws is its own fault and ends nothing else.
template <class Call> static bool Runs(Call call) {
    try {
        call();
        return true;
    } catch (const std::exception&) {
        Log::Error("Exception in the local server: " + Log::CurrentException());
        return false;
    }
}

asio::awaitable<void> ServerThread::Repeat(std::chrono::duration<double> pause, std::function<void()> act) {
    asio::steady_timer& timer = _pauses.emplace_back(_context);
    while (_acceptor.is_open()) {
        Runs(act);
        timer.expires_after(std::chrono::duration_cast<SteadyClock::duration>(pause));
        co_await timer.async_wait(use_awaitable);
    }
}

void ServerThread::CutIdleClients() {
    for (ClientConnection* client : _clients)
        if (client->IdleSince && SteadyClock::now() - *client->IdleSince > IdleTime)
            client->Cut();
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
    request.Body = message.body();
    if (request.Header("Content-Encoding") == "gzip") {
        std::istringstream(Gzip::CommentOf(message.body())) >> request.CallId >> request.Era;
        request.Body = Gzip::Unpack(message.body(), MOST_BYTES);
    }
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

asio::awaitable<void> ServerThread::Serve(ByteStream stream) {
    if (!_acceptor.is_open())  // stopped since it was accepted
        co_return;
    ClientConnection client(_clients, [&] { stream.Close(); });
    if (Secure)
        co_await stream.AcceptTls(_tls);
    beast::flat_buffer buffer;
    for (bool goesOn = true; goesOn;) {
        http::request_parser<http::string_body> parser;
        parser.body_limit(MOST_BYTES);
        co_await http::async_read(stream, buffer, parser, use_awaitable);
        client.IdleSince.reset();
        goesOn = parser.get().keep_alive();
        ServerRequest request;
        ServerReply reply{500, "The handler failed"};
        std::shared_ptr<ServerSocket> socket;
        Fault fault;
        const int faultsSet = FaultsSet;  // before the call is noted: whoever sees it may end the fault at once
        Runs([&] {
            request = Read(parser.get());
            fault = NoteCall(request.Method, request.Path);
            if (fault.What == Fault::Late)
                asio::co_spawn(_context, HandOn(request, fault.Seconds, faultsSet), asio::detached);
            if (fault.What == Fault::Refused || fault.What == Fault::Late)
                return;
            if (beast::websocket::is_upgrade(parser.get())) {
                if (auto* handler = Find(SocketHandlers, request))
                    socket = (*handler)(request);
                reply = {401, "No web socket for you here"};
            } else if (auto* handler = Find(Handlers, request))
                reply = (*handler)(request);
            else
                reply = {404, "Nothing here"};
        });
        if (socket && !fault.FailsSockets()) {
            co_await Talk(std::move(stream), client, parser.get(), std::move(socket));
            co_return;
        }
        co_await Reply(stream, TextOf(std::move(reply), request, fault), fault, faultsSet);
        client.IdleSince = SteadyClock::now();
    }
}

/// Of a call that has been answered in the server's place.
asio::awaitable<void> ServerThread::HandOn(ServerRequest request, double seconds, int faultsSet) {
    const auto end = SteadyClock::now() + std::chrono::duration<double>(seconds);
    while (SteadyClock::now() < end && FaultsSet == faultsSet && _acceptor.is_open())
        co_await asio::steady_timer(_context, std::chrono::milliseconds(5)).async_wait(use_awaitable);
    NoteCall(request.Method, request.Path);
    Runs([&] {
        if (auto* handler = Find(Handlers, request))
            (*handler)(request);
    });
}

Fault ServerThread::NoteCall(const std::string& method, const std::string& path) {
    std::lock_guard lock(FaultLock);
    Calls.push_back(method + " " + path);
    if (Calls.size() > MOST_CALLS)
        Calls.pop_front();
    if (!path.starts_with(CurrentFault.Path))
        return {};
    if (CurrentFault.After > 0) {
        CurrentFault.After--;
        return {};
    }
    CurrentFault.After = CurrentFault.Every - 1;
    Fault fault = CurrentFault;
    if (CurrentFault.Times > 0 && --CurrentFault.Times == 0)
        CurrentFault = {};
    return fault;
}

/// As it goes over the line.
std::string ServerThread::TextOf(ServerReply reply, const ServerRequest& request, const Fault& fault) {
    if (fault.What == Fault::ErrorStatus || fault.What == Fault::Refused || fault.What == Fault::Late)
        reply = {fault.Status, "Something went wrong"};
    if (fault.What == Fault::Repeated) {
        std::lock_guard lock(FaultLock);
        if (!FirstReply)
            FirstReply = reply;
        reply = *FirstReply;
    }
    bool isEncoded =
        std::any_of(reply.Headers.begin(), reply.Headers.end(), [](auto& header) { return header.first == "Content-Encoding"; });
    if (!reply.Body.empty() && !isEncoded && request.Header("Accept-Encoding").find("gzip") != std::string::npos) {
        reply.Body = Gzip::Pack(reply.Body);
        reply.Headers.emplace_back("Content-Encoding", "gzip");
    }
    if (fault.What == Fault::WrongSize)
        reply.Body.resize(reply.Body.size() / 2);
    if (fault.What == Fault::WrongBytes && !reply.Body.empty())
        reply.Body[reply.Body.size() / 2] ^= 1;

    std::string text = "HTTP/1.1 " + std::to_string(reply.Status) + " \r\n";
    for (auto& [name, value] : reply.Headers)
        text += name + ": " + value + "\r\n";
    return text + "Content-Length: " + std::to_string(reply.Body.size()) + "\r\n\r\n" + reply.Body;
}

asio::awaitable<void> ServerThread::Reply(ByteStream& stream, std::string text, Fault fault, int faultsSet) {
    size_t sent = 0;
    if (fault.What == Fault::NoReply) {
        stream.Close();
        co_return;
    }
    if (fault.What == Fault::Slow || fault.What == Fault::CutLine) {
        sent = co_await asio::async_write(stream, asio::buffer(text, text.size() / 2), use_awaitable);
        if (fault.What == Fault::CutLine) {
            stream.Close();
            co_return;
        }
        auto end = SteadyClock::now() + std::chrono::duration<double>(fault.Seconds);
        while (SteadyClock::now() < end && FaultsSet == faultsSet && stream.Tcp().is_open())
            co_await asio::steady_timer(_context, std::chrono::milliseconds(5)).async_wait(use_awaitable);
    }
    co_await asio::async_write(stream, asio::buffer(text) + sent, use_awaitable);
}

asio::awaitable<void> ServerThread::Talk(ByteStream stream, ClientConnection& client,
                                         const http::request<http::string_body>& upgrade, std::shared_ptr<ServerSocket> socket) {
    auto line = std::make_shared<MessageLine>(std::move(stream), MOST_BYTES);
    client.Cut = [line] { line->Stream().Close(); };
    co_await line->Accept(upgrade);
    socket->_line = line;
    bool runs = Runs([&] { socket->OnOpened(); });
    try {
        while (runs) {
            auto text = co_await line->Read();
            runs = text && Runs([&] { socket->OnMessage(*text); });
        }
    } catch (const boost::system::system_error&) {  // the client is gone, which OnClosed says
    }
    line->Stream().Close();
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

LocalServer::LocalServer(int port, bool secure)
    : _thread(std::make_unique<ServerThread>(port, secure)) {}
LocalServer::~LocalServer() = default;

void LocalServer::Handle(std::string prefix, Handler handler) { _thread->Handlers[std::move(prefix)] = std::move(handler); }
void LocalServer::HandleSocket(std::string prefix, SocketHandler handler) {
    _thread->SocketHandlers[std::move(prefix)] = std::move(handler);
}
void LocalServer::Every(double seconds, std::function<void()> act) { _thread->Chores.emplace_back(seconds, std::move(act)); }
void LocalServer::SetIdleMilliseconds(int time) { _thread->IdleTime = std::chrono::milliseconds(time); }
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
    _thread->FirstReply.reset();
    _thread->FaultsSet++;
}

std::vector<std::string> LocalServer::TakeCalls() {
    std::lock_guard lock(_thread->FaultLock);
    std::deque<std::string> calls = std::exchange(_thread->Calls, {});
    return {calls.begin(), calls.end()};
}

Fault LocalServer::NoteCall(const std::string& method, const std::string& path) { return _thread->NoteCall(method, path); }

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
