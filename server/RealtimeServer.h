#pragma once
#include "server/Alliances.h"
#include "server/RealtimeAccounts.h"
#include "server/RealtimeChat.h"

/// Stands in for the realtime server: sign-in, linked identities, chat and groups. A call that it doesn't know is refused.
class RealtimeServer {
public:
    /// `key` is what a client must show to authenticate.
    RealtimeServer(Database& data, std::string key, RealtimeChat::Membership isInGroup);

    /// For LocalServer::Handle, below "/v2/".
    ServerReply Answer(const ServerRequest& request);
    /// For LocalServer::HandleSocket. Each request on the socket counts as a call of `server`, like "SEND /ws/channel_join".
    std::shared_ptr<ServerSocket> Open(const ServerRequest& request, LocalServer& server);
    RealtimeChat& Chat() { return _chat; }

private:
    std::string Authenticate(const ServerRequest& request, const std::string& kind);
    std::string AnswerUser(const ServerRequest& request, const std::string& userId);
    /// Nothing for another call.
    std::optional<std::string> AnswerAboutGroups(const ServerRequest& request, const std::string& userId);
    std::string UserOf(const ServerRequest& request) const;

    Database& _data;
    std::string _key;
    RealtimeAccounts _accounts;
    const Alliances _groups;
    RealtimeChat _chat;
};
