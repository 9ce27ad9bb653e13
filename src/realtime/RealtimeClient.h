#pragma once
#include "engine/base/Task.h"
#include "model/realtime/RealtimeProtocol.h"
#include "realtime/RealtimeSession.h"

struct HttpReply;

/// The realtime server refused.
struct RealtimeError : std::runtime_error {
    using std::runtime_error::runtime_error;
};
/// What the player is told of it. Of a cut line and of an answer that can't be read, what libraries say is for the log.
std::string ForPlayer(const std::exception& error);

/// One way to reach a realtime account, with its proof.
struct RealtimeIdentity {
    /// `kind`: "device" or "custom".
    static RealtimeIdentity OfId(std::string kind, std::string id);
    /// `kind`: "google", "facebook" or "apple".
    static RealtimeIdentity OfToken(std::string kind, std::string token);
    static RealtimeIdentity OfGameCenter(const RealtimeGameCenterProof& proof);

    std::string Kind;
    std::string Proof;  // JSON
    bool ImportsFriends = false;
};

/// The calls of the realtime server that need no socket. Each throws when it fails.
class RealtimeClient {
public:
    RealtimeClient(std::string scheme, std::string host, int port, std::string serverKey);

    /// Nothing when the server sends no token.
    Task<std::optional<RealtimeSession>> Authenticate(RealtimeIdentity identity, bool create) const;
    Task<> Link(RealtimeSession session, RealtimeIdentity identity) const;
    Task<> Unlink(RealtimeSession session, RealtimeIdentity identity) const;
    Task<RealtimeAccount> GetAccount(RealtimeSession session) const;
    Task<> UpdateAccount(RealtimeSession session, RealtimeAccountUpdate update) const;
    Task<ChannelMessageList> ListChannelMessages(RealtimeSession session, std::string channelId, int limit, bool forward) const;

    /// Those of the session's user. Without a `state`, whatever he is there; without a cursor, the first page.
    Task<RealtimeUserGroupList> ListUserGroups(RealtimeSession session, std::optional<int> state, int limit,
                                               std::string cursor) const;
    Task<RealtimeGroupUserList> ListGroupUsers(RealtimeSession session, std::string groupId, int limit) const;
    /// Without a name, all of them. In it, "%" stands for any letters.
    Task<RealtimeGroupList> ListGroups(RealtimeSession session, std::string name, int limit, std::string cursor) const;
    Task<> UpdateGroup(RealtimeSession session, std::string groupId, RealtimeGroupUpdate update) const;

    /// It holds the token, and belongs in no log.
    std::string SocketUrl(const RealtimeSession& session, bool appearOnline) const;

    int TimeoutMilliseconds = 30'000;
    /// Asked for another session when the server refuses one; the call is then repeated once. Nothing: the call fails.
    std::function<Task<std::optional<RealtimeSession>>(RealtimeSession refused)> Renew;

private:
    Task<HttpReply> Send(std::string method, std::string path, std::string authorization, std::string body) const;
    /// Answers the reply's body.
    Task<std::string> Ask(RealtimeSession session, std::string method, std::string path, std::string body = {}) const;

    std::string _scheme, _address, _serverKey;
};
