#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

using HttpHeaders = std::vector<std::pair<std::string, std::string>>;

struct ServerRequest {
    std::string Method, Path, Query;  // path and query as sent: split them first, then Unescape the parts
    std::string Rest;                 // of the path, after the handler's prefix
    HttpHeaders Headers;              // in the order in which they came
    std::string Body;                 // unpacked
    std::string CallId;               // the same when the client asks again; empty if it gave none
    int Era = 0;                      // grows whenever the client gives up on a call; 0 if it doesn't tell

    std::string Header(std::string_view name) const;
};

struct ServerReply {
    int Status = 200;
    std::string Body;          // packed on the way for who accepts gzip
    HttpHeaders Headers = {};  // beside Content-Length; one with its own Content-Encoding goes out as it is
};

/// One client's web socket, seen from the server: an endpoint derives what it needs. The server calls it on its own thread.
class ServerSocket {
public:
    virtual ~ServerSocket() = default;
    virtual void OnOpened() {}
    virtual void OnMessage(const std::string& text) = 0;
    virtual void OnClosed() {}

    /// From the server's thread. To a closed socket they do nothing.
    void Send(std::string text);
    void Close();

private:
    friend struct ServerThread;
    std::weak_ptr<class MessageLine> _line;
};

/// What goes wrong, for tests. For a server that isn't there at all, Stop() it.
struct Fault {
    enum Kind {
        None,
        Slow,         // the second half of each reply comes `Seconds` late, or when another fault is set
        CutLine,      // the connection breaks in the middle of the reply
        WrongSize,    // a whole reply, but half as long
        WrongBytes,   // as long as it should be, and damaged
        ErrorStatus,  // `Status` instead of a reply
        Repeated,     // the first reply from now on, again and again
        Refused,      // `Status`, and unlike with all others the call does nothing
        NoReply,      // the connection ends without a word
        Late,         // `Status` from a gateway, and the call is done `Seconds` later, or when another fault is set
    };
    Kind What = None;
    std::string Path = "/";  // only what begins like this
    double Seconds = 0.05;
    int Status = 500;
    int Times = 0;  // so many replies, then all is well again; 0: until another fault is set
    int After = 0;  // so many that it would meet go well first
    int Every = 1;  // from then on only one of so many goes wrong

    /// These keep a web socket from opening, too, and fail a request on one.
    bool FailsSockets() const { return What == CutLine || What == ErrorStatus || What == Refused; }
};

/// An HTTP and web socket server on 127.0.0.1, for playing and testing without the real ones. Requests are answered one after
/// another on one thread, so that handlers need no locks among themselves.
class LocalServer {
public:
    using Handler = std::function<ServerReply(const ServerRequest&)>;
    /// Nothing refuses the client with 401.
    using SocketHandler = std::function<std::shared_ptr<ServerSocket>(const ServerRequest&)>;

    /// Port 0 takes a free one. A secure server makes its own certificate.
    explicit LocalServer(int port = 0, bool secure = false);
    ~LocalServer();

    /// The longest prefix that fits a path answers. Register before Start().
    void Handle(std::string prefix, Handler handler);
    void HandleSocket(std::string prefix, SocketHandler handler);
    /// On the server's thread, while it runs: the first time before anybody is answered. Before Start().
    void Every(double seconds, std::function<void()> act);
    /// A connection that brings no whole request for so long is closed; a web socket isn't. Before Start().
    void SetIdleMilliseconds(int time);

    /// Throws std::system_error when the port is taken. Started again, it keeps its port.
    void Start();
    /// Breaks all connections.
    void Stop();
    int Port() const;
    /// "http://127.0.0.1:8000", or https; "ws" gives ws or wss.
    std::string Url(std::string_view scheme = "http") const;
    /// What a client must trust, as PEM text.
    const std::string& Certificate() const;

    void Set(Fault fault);
    /// The last thousand calls since this was asked before, like "GET /v2/account", in the order in which they came.
    std::vector<std::string> TakeCalls();
    /// Counts a call and says what is to go wrong with it. Only what comes over a web socket must be told here by its handler.
    Fault NoteCall(const std::string& method, const std::string& path);

private:
    std::unique_ptr<struct ServerThread> _thread;
};

std::string Unescape(std::string_view text);
