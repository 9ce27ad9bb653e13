#pragma once
#include "engine/base/Signal.h"
#include "engine/base/Task.h"
#include <memory>
#include <string>

/// A client's line to a server that both can write to at any time. It works on a thread of its own; everything here is for the
/// main thread, signals included. It can be connected again whenever it is closed.
class WebSocket {
public:
    /// The server answered the opening with status 401.
    struct Unauthorized : std::runtime_error {
        using std::runtime_error::runtime_error;
    };

    WebSocket();
    WebSocket(const WebSocket&) = delete;
    ~WebSocket();  // without a signal

    /// `url` begins with ws: or wss:. Throws std::runtime_error when there is no line in time. While it is connecting, a second
    /// call waits for the same line, and once it is open, the call changes nothing.
    Task<> Connect(std::string url, double timeoutSeconds);
    bool IsOpen() const;
    /// Throws std::runtime_error when it isn't open.
    void Send(std::string text);
    /// What was sent before still goes out. `Closed` follows in the next frame, whatever the server says.
    void Close();

    Signal<> Opened;
    Signal<std::string> MessageReceived;
    Signal<std::string> Failed;  // an open line broke, and why; then comes Closed
    Signal<> Closed;

    static constexpr size_t MOST_BYTES = 1 << 20;  // a longer message breaks the line

private:
    friend struct SocketLine;
    bool LetGo();
    void OnEnded(const std::string& error);

    std::shared_ptr<struct SocketLine> _line;
};
