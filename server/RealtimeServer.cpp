/*
 * Serves the realtime protocol in two ways: HTTP calls through Answer, and JSON envelopes on the
 * sockets that Open makes. An HTTP call runs in one transaction and is either an authentication
 * with the server's key or a call of the user whom the bearer token names. A socket belongs to one
 * user from the start and gives each request that it can read an answer with the same `cid`. Both
 * ways share one RealtimeChat, so history read over HTTP holds what was kept from the sockets. A
 * Refusal becomes a failure with the protocol's code in both, but malformed JSON gets a 400 over
 * HTTP and closes a socket.
 */
#include "server/RealtimeServer.h"
#include "engine/base/Json.h"
#include "engine/base/Random.h"
#include "engine/http/Base64.h"
#include "server/GameServer.h"

/// The protocol's number for what an HTTP status says.
static int CodeOf(int status) {
    static const std::map<int, int> CODES = {{400, 3}, {401, 16}, {403, 7}, {404, 5}, {409, 6}};
    // A status that isn't in the table, such as 500, becomes 13.
    return CODES.contains(status) ? CODES.at(status) : 13;
}

static RealtimeFailure FailureOf(int status, const char* message) {
    RealtimeFailure failure;
    failure.code = CodeOf(status);
    failure.message = message;
    return failure;
}

namespace {

// Owns the Presence to which the chat points from OnOpened to OnClosed. That Presence points back
// at this socket, so the object must stay where it was made: a copy would still hold the first
// one's address.
class ChatSocket : public ServerSocket {
public:
    ChatSocket(LocalServer& server, RealtimeChat& chat, RealtimePresence user)
        : _server(server)
        , _chat(chat)
        , _presence{this, std::move(user)} {}

private:
    static constexpr size_t MOST_BYTES = 4096;

    void OnOpened() override { _chat.Arrive(&_presence); }
    void OnClosed() override { _chat.Depart(&_presence); }

    void OnMessage(const std::string& text) override {
        RealtimeEnvelope request, answer;
        try {
            // Measured before parsing. Text of 4097 bytes closes the socket without an answer, as
            // malformed JSON does.
            if (text.size() > MOST_BYTES)
                return Close();
            request = FromJson<RealtimeEnvelope>(text);
        } catch (const JsonError&) {
            return Close();
        }
        // Set before the call is carried out, so that a failure carries it too and the client can
        // match it to its request.
        answer.cid = request.cid;
        try {
            Answer(request, answer);
        } catch (const Refusal& refusal) {
            answer.error = FailureOf(refusal.Status, refusal.what());
        }
        // Goes out last: whatever the call broadcast to this socket was sent before its
        // acknowledgement.
        Send(answer.Text());
    }

    // Serves the first request found in this order, and only that one. Leaving fills in nothing,
    // so its answer has just the `cid`. A ping doesn't go through Admit and so isn't counted as a
    // call.
    void Answer(const RealtimeEnvelope& request, RealtimeEnvelope& answer) {
        if (request.channel_message_send) {
            Admit("channel_message_send");
            ChannelMessage message = _chat.Write(_presence, *request.channel_message_send);
            answer.channel_message_ack.emplace().channel_id = message.channel_id;
            answer.channel_message_ack->message_id = message.message_id;
        } else if (request.channel_join) {
            Admit("channel_join");
            answer.channel = _chat.Join(_presence, *request.channel_join);
        } else if (request.channel_leave) {
            Admit("channel_leave");
            _chat.Leave(_presence, request.channel_leave->channel_id);
        } else if (request.ping)
            answer.pong.emplace();
        else
            throw Refusal(404, "There is no such call.");
    }

    // Must run before the chat is touched: when it throws, the call has had no effect.
    // "channel_join" is noted as "/ws/channel_join".
    void Admit(const std::string& name) {
        Fault fault = _server.NoteCall("SEND", "/ws/" + name);
        if (fault.What == Fault::CutLine)
            Close();
        if (fault.FailsSockets())
            throw Refusal(fault.Status, "Something went wrong");
    }

    LocalServer& _server;
    RealtimeChat& _chat;
    RealtimeChat::Presence _presence;
};

}  // namespace

RealtimeServer::RealtimeServer(Database& data, std::string key, RealtimeChat::Membership isInGroup)
    : _data(data)
    , _key(std::move(key))
    , _accounts(data)
    , _groups(data)
    , _chat(data, std::move(isInGroup)) {}

std::shared_ptr<ServerSocket> RealtimeServer::Open(const ServerRequest& request, LocalServer& server) {
    RealtimePresence user;
    user.user_id = _accounts.UserOf(CallArguments(request.Query).Get("token"));
    // Without a valid token there is no socket.
    if (user.user_id.empty())
        return nullptr;
    // New for each socket, so two connections of one user can be told apart.
    user.session_id = NewGuid();
    user.username = _accounts.Read(user.user_id).user.username;
    return std::make_shared<ChatSocket>(server, _chat, std::move(user));
}

/// What follows `beginning` in the text, if it begins so.
static std::optional<std::string> After(std::string_view beginning, const std::string& text) {
    // "POST account/authenticate/device" leaves "device". A text that is equal to `beginning`
    // gives an empty string, which still counts as found.
    return text.starts_with(beginning) ? std::optional(text.substr(beginning.size())) : std::nullopt;
}

static std::string CallName(const ServerRequest& request) { return request.Method + " " + request.Rest; }

ServerReply RealtimeServer::Answer(const ServerRequest& request) {
    const HttpHeaders JSON = {{"Content-Type", "application/json"}};
    try {
        // A Refusal or JsonError leaves this block before Commit, so what the call wrote is undone
        // before the failure is put together.
        Transaction transaction(_data);
        auto kind = After("POST account/authenticate/", CallName(request));
        // The token is looked at only for other calls, as who authenticates has none yet.
        std::string answer = kind ? Authenticate(request, *kind) : AnswerUser(request, UserOf(request));
        transaction.Commit();
        return {200, std::move(answer), JSON};
    } catch (const Refusal& refusal) {
        return {refusal.Status, ToJson(FailureOf(refusal.Status, refusal.what()), ClassNames::Left), JSON};
    } catch (const JsonError& error) {
        return {400, ToJson(FailureOf(400, error.what()), ClassNames::Left), JSON};
    }
}

std::string RealtimeServer::Authenticate(const ServerRequest& request, const std::string& kind) {
    // HTTP's basic scheme, with the key as the user's name and an empty password, hence the colon.
    if (request.Header("Authorization") != "Basic " + Base64::Encode(_key + ":"))
        throw Refusal(401, "The server key is wrong.");
    RealtimeAccounts::Identity identity(kind, request.Body);
    std::string userId = _accounts.HolderOf(identity);
    bool isNew = userId.empty();
    // An account is made unless the query says exactly "false"; a missing `create` makes one too.
    if (isNew && CallArguments(request.Query).Get("create") == "false")
        throw Refusal(404, "There is no such account.");
    if (isNew)
        userId = _accounts.Create(identity);
    // Doubled braces stand for single ones in the format. The token is put in as it is, so it must
    // hold nothing that JSON would have to escape.
    return Format(R"({{"created":{0},"token":"{1}"}})", isNew ? "true" : "false", _accounts.TokenFor(userId));
}

std::string RealtimeServer::UserOf(const ServerRequest& request) const {
    // A missing header or another scheme leaves an empty token, which ends in the same 401.
    std::string userId = _accounts.UserOf(After("Bearer ", request.Header("Authorization")).value_or(""));
    if (userId.empty())
        throw Refusal(401, "The session isn't valid.");
    return userId;
}

std::optional<std::string> RealtimeServer::AnswerAboutGroups(const ServerRequest& request, const std::string& userId) {
    const std::string call = CallName(request);
    const CallArguments arguments(request.Query);
    const std::string limitText = arguments.Get("limit"), state = arguments.Get("state"), cursor = arguments.Get("cursor");
    // A missing limit means 1. A missing `state` means no role at all, which differs from "0", the
    // role 0.
    const int limit = limitText.empty() ? 1 : std::atoi(limitText.c_str());
    const std::optional<int> role = state.empty() ? std::nullopt : std::optional(std::atoi(state.c_str()));
    if (call == "GET group")
        return ToJson(_groups.FindGroups(arguments.Get("name"), limit, cursor), ClassNames::Left);
    // "GET user/7/group" leaves "7/group", cut at its last slash to "7". Unescaping comes after
    // the cut, so an escaped slash stays part of the id.
    if (auto user = After("GET user/", call); user && user->ends_with("/group"))
        return ToJson(_groups.GroupsOf(Unescape(user->substr(0, user->rfind('/'))), role, limit, cursor), ClassNames::Left);
    if (auto group = After("GET group/", call); group && group->ends_with("/user")) {
        RealtimeGroupUserList list = _groups.UsersOf(Unescape(group->substr(0, group->rfind('/'))), role, limit, cursor);
        // Each member's id is looked up among the accounts, and what is known there replaces the
        // user in the list.
        for (RealtimeGroupUser& member : list.group_users)
            member.user = _accounts.Describe(member.user.id);
        return ToJson(list, ClassNames::Left);
    }
    if (auto group = After("PUT group/", call)) {
        // The only group call that passes on who is asking; the others answer any signed-in user
        // alike.
        _groups.UpdateGroup(userId, Unescape(*group), FromJson<RealtimeGroupUpdate>(request.Body));
        return "{}";
    }
    return {};
}

std::string RealtimeServer::AnswerUser(const ServerRequest& request, const std::string& userId) {
    std::string call = CallName(request);
    if (call == "GET account")
        return ToJson(_accounts.Read(userId), ClassNames::Left);
    if (auto channelId = After("GET channel/", call)) {
        CallArguments arguments(request.Query);
        // A missing limit becomes 0 here, which History raises to 1.
        int limit = std::atoi(arguments.Get("limit").c_str());
        return ToJson(_chat.History(userId, Unescape(*channelId), limit, arguments.Get("forward") != "false"), ClassNames::Left);
    }
    if (auto answer = AnswerAboutGroups(request, userId))
        return *answer;
    if (call == "PUT account")
        _accounts.Update(userId, FromJson<RealtimeAccountUpdate>(request.Body));
    else if (auto linked = After("POST account/link/", call))
        _accounts.Link(userId, {*linked, request.Body});
    else if (auto unlinked = After("POST account/unlink/", call))
        _accounts.Unlink(userId, {*unlinked, request.Body});
    else
        throw Refusal(404, "There is no such call.");
    return "{}";
}
