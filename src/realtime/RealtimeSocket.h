#pragma once
#include "engine/socket/WebSocket.h"
#include "realtime/RealtimeClient.h"
#include <map>

/// The open line to the realtime server, which carries the chat. A request throws when it is refused or stays unanswered.
class RealtimeSocket {
public:
    explicit RealtimeSocket(const RealtimeClient* client);

    Task<> Connect(RealtimeSession session, bool appearOnline, double timeoutSeconds);
    bool IsConnected() const { return _line.IsOpen(); }
    /// `Closed` follows.
    void Close() { _line.Close(); }

    /// Answers the channel's id.
    Task<std::string> JoinChat(std::string target, ChannelType type, bool persistence, bool hidden);
    Task<> LeaveChat(std::string channelId);
    Task<> WriteChatMessage(std::string channelId, std::string content);

    Signal<const ChannelMessage&> ReceivedChannelMessage;
    Signal<> Closed;
    Signal<std::string> ReceivedError;

    double AnswerTimeout = 10;  // seconds by the clock on the wall: the server knows nothing of the game's time

private:
    Task<RealtimeEnvelope> Ask(RealtimeEnvelope request);
    void OnMessage(const std::string& text);
    void OnClosed();

    const RealtimeClient* _client;
    WebSocket _line;
    std::map<std::string, Later<RealtimeEnvelope>> _unanswered;  // by cid
    int64_t _requestsSent = 0;
};
