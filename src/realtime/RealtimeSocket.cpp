/*
 * Sends requests over one WebSocket and finds the answer to each by its cid. Ask numbers the
 * request, leaves a Later under that number in _unanswered and waits for it. OnMessage resolves
 * it, and passes messages and errors that nobody waits for to the signals. OnClosed fails whatever
 * still waits, so no caller has to sit out the timeout on a closed line.
 */
#include "realtime/RealtimeSocket.h"
#include "engine/base/Json.h"
#include <chrono>

using WallClock = std::chrono::steady_clock;

RealtimeSocket::RealtimeSocket(const RealtimeClient* client)
    : _client(client) {
    _line.MessageReceived.AddListener(this, &RealtimeSocket::OnMessage);
    _line.Failed.AddListener(ReceivedError);
    _line.Closed.AddListener(this, &RealtimeSocket::OnClosed);
}

Task<> RealtimeSocket::Connect(RealtimeSession session, bool appearOnline, double timeoutSeconds) {
    try {
        co_return co_await _line.Connect(_client->SocketUrl(session, appearOnline), timeoutSeconds);
    } catch (const WebSocket::Unauthorized&) {
        if (!_client->Renew)
            throw;
    }
    // Stands after the handler because C++ allows no co_await inside a catch. A second refusal,
    // below, goes to the caller.
    std::optional<RealtimeSession> renewed = co_await _client->Renew(session);
    if (!renewed)
        throw RealtimeError("The server refused the session.");
    co_await _line.Connect(_client->SocketUrl(*renewed, appearOnline), timeoutSeconds);
}

Task<std::string> RealtimeSocket::JoinChat(std::string target, ChannelType type, bool persistence, bool hidden) {
    RealtimeEnvelope request;
    ChannelJoin& join = request.channel_join.emplace();
    join.target = std::move(target);
    join.type = type;
    join.persistence = persistence;
    join.hidden = hidden;
    RealtimeEnvelope answer = co_await Ask(std::move(request));
    if (!answer.channel)
        throw RealtimeError("The server named no channel.");
    co_return answer.channel->id;
}

Task<> RealtimeSocket::LeaveChat(std::string channelId) {
    RealtimeEnvelope request;
    request.channel_leave.emplace().channel_id = std::move(channelId);
    co_await Ask(std::move(request));
}

Task<> RealtimeSocket::WriteChatMessage(std::string channelId, std::string content) {
    RealtimeEnvelope request;
    request.channel_message_send.emplace().channel_id = std::move(channelId);
    request.channel_message_send->content = std::move(content);
    if (!(co_await Ask(std::move(request))).channel_message_ack)
        throw RealtimeError("The server didn't acknowledge the message.");
}

Task<RealtimeEnvelope> RealtimeSocket::Ask(RealtimeEnvelope request) {
    request.cid = std::to_string(++_requestsSent);
    _line.Send(request.Text());
    // This makes the entry that OnMessage looks for. The local copy stays usable once the entry
    // has been taken out of the map.
    Later<RealtimeEnvelope> answer = _unanswered[*request.cid];
    auto deadline = WallClock::now() + std::chrono::duration<double>(AnswerTimeout);
    co_await Until([answer, deadline] { return answer.IsDone() || WallClock::now() >= deadline; });
    if (answer.HasFailed())
        co_await answer;  // throws
    // Neither failed nor filled: the deadline ended the wait.
    if (!answer.Value())
        throw RealtimeError("The server didn't answer in time.");
    if (answer.Value()->error)
        throw RealtimeError(answer.Value()->error->message);
    co_return *answer.Value();
}

void RealtimeSocket::OnMessage(const std::string& text) {
    RealtimeEnvelope envelope;
    try {
        envelope = FromJson<RealtimeEnvelope>(text);
    } catch (const JsonError& error) {
        return ReceivedError.Invoke(error.what());
    }
    // Extracting removes the entry before it is resolved, so a second message with the same cid
    // finds nobody waiting. A message without a cid looks for "", which is never a key, as the
    // keys are numbers.
    if (auto waiting = _unanswered.extract(envelope.cid.value_or("")))
        waiting.mapped().Resolve(std::move(envelope));
    else if (envelope.channel_message)
        ReceivedChannelMessage.Invoke(*envelope.channel_message);
    else if (envelope.error)
        ReceivedError.Invoke(envelope.error->message);
}

void RealtimeSocket::OnClosed() {
    // The map is emptied first, so a caller that wakes up and asks again adds to the new map and
    // not to the one being walked.
    for (auto& [cid, answer] : std::exchange(_unanswered, {}))
        answer.Fail(std::make_exception_ptr(RealtimeError("The connection was closed.")));
    Closed.Invoke();
}
