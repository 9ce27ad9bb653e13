#pragma once
#include "model/realtime/RealtimeProtocol.h"
#include "server/Database.h"
#include "server/LocalServer.h"
#include <map>

/// The realtime server's channels: who is in them, and what was said there. What can't be done is a Refusal.
class RealtimeChat {
public:
    using Membership = std::function<bool(const std::string& userId, const std::string& groupId)>;

    /// A user at one socket.
    struct Presence {
        ServerSocket* Socket;
        std::string UserId;
        std::map<std::string, bool> Channels;  // by id: whether what he writes there is kept
    };

    RealtimeChat(Database& data, Membership isInGroup);

    /// He hears his channels until he departs.
    void Arrive(Presence* presence) { _present.insert(presence); }
    void Depart(Presence* presence) { _present.erase(presence); }

    /// Answers the channel's id.
    std::string Join(Presence& presence, const ChannelJoin& join) const;
    ChannelMessage Write(const Presence& presence, const ChannelMessageSend& sent);
    void Broadcast(const ChannelMessage& message) const;
    ChannelMessageList History(const std::string& userId, const std::string& channelId, int limit, bool forward);

private:
    bool MayBeIn(const std::string& userId, const std::string& channelId) const;

    Database& _data;
    Membership _isInGroup;
    std::set<Presence*> _present;
};
