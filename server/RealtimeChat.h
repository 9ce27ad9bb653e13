#pragma once
#include "model/realtime/RealtimeProtocol.h"
#include "server/Database.h"
#include "server/LocalServer.h"
#include <map>

struct ChatMessage;

/// The realtime server's channels: who is in them, and what was said there. What can't be done is a Refusal.
class RealtimeChat {
public:
    using Membership = std::function<bool(const std::string& userId, const std::string& groupId)>;
    static constexpr const char* GLOBAL_ROOM = "2...GLOBAL";
    static std::string ChannelOf(const std::string& groupId);

    /// A user at one socket.
    struct Presence {
        ServerSocket* Socket;
        RealtimePresence User;
        std::map<std::string, bool> Channels = {};  // by id: whether what he writes there is kept
    };

    RealtimeChat(Database& data, Membership isInGroup);

    /// He hears his channels until he departs.
    void Arrive(Presence* presence) { _present.insert(presence); }
    void Depart(Presence* presence);
    bool IsAnybodyThere() const { return !_present.empty(); }

    RealtimeChannel Join(Presence& presence, const ChannelJoin& join);
    void Leave(Presence& presence, const std::string& channelId);
    /// All have heard it when this ends, and so has he.
    ChannelMessage Write(const Presence& presence, const ChannelMessageSend& sent);
    /// The same for somebody who needn't be there. `content` is a JSON object.
    ChannelMessage Say(const std::string& userId, const std::string& channelId, const std::string& content);
    ChannelMessageList History(const std::string& userId, const std::string& channelId, int limit, bool forward);
    /// What was said in groups that have no members any more.
    void ForgetLostGroups();

    /// Puts in who writes, whatever he says of himself, or refuses him.
    std::function<void(const std::string& userId, ChatMessage& message)> Sign;
    /// Hears what is said in any channel.
    std::function<void(const ChannelMessage&)> Listener;

private:
    bool MayBeIn(const std::string& userId, const std::string& channelId) const;
    void NoteNewMember(const std::string& userId, const std::string& channelId);
    ChannelMessage Publish(ChannelMessage message, bool isKept);
    void ForgetBeyondHistory(const std::string& channelId);
    void Broadcast(const std::string& channelId, const RealtimeEnvelope& envelope) const;

    Database& _data;
    Membership _isInGroup;
    std::set<Presence*> _present;
};
