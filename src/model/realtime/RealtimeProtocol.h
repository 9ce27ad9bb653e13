#pragma once
#include "engine/base/Fields.h"

// What the client and the realtime server say to each other, under the names that it has on the wire.

/// A device, or a custom id.
struct RealtimeId {
    VALUE(RealtimeId)
    std::string id;
};

/// A provider's proof, or the answer to an authentication.
struct RealtimeToken {
    RECORD(RealtimeToken)
    std::string token;
};

struct RealtimeGameCenterProof {
    RECORD(RealtimeGameCenterProof)
    std::string bundle_id, player_id, public_key_url, salt, signature, timestamp_seconds;
};

/// The middle one of a session token's three parts.
struct RealtimeClaims {
    RECORD(RealtimeClaims)
    std::string uid, usn;  // the user's id and name
    int64_t exp = 0;       // its end, in seconds since 1970
};

struct RealtimeUser {
    VALUE(RealtimeUser)
    std::string id, username, display_name, avatar_url;
    std::string google_id, gamecenter_id, facebook_id, apple_id;

    /// He can come back from any device.
    bool IsLinked() const { return !google_id.empty() || !gamecenter_id.empty() || !facebook_id.empty() || !apple_id.empty(); }
};

struct RealtimeAccount {
    VALUE(RealtimeAccount)
    RealtimeUser user;
    std::string custom_id;
    std::vector<RealtimeId> devices;
};

/// What is empty stays as it was.
struct RealtimeAccountUpdate {
    RECORD(RealtimeAccountUpdate)
    std::string username, display_name, avatar_url;
};

struct RealtimeFailure {
    VALUE(RealtimeFailure)
    int code = 0;
    std::string message;
};

/// What an alliance is here. The times are for ReadDate.
struct RealtimeGroup {
    VALUE(RealtimeGroup)
    std::string id, creator_id, name, description, lang_tag, metadata, avatar_url;
    bool open = false;   // whoever asks is a member at once
    int edge_count = 0;  // members
    int max_count = 0;
    std::string create_time, update_time;
};

/// One of a user's groups, with his AllianceRole there.
struct RealtimeUserGroup {
    VALUE(RealtimeUserGroup)
    RealtimeGroup group;
    int state = 0;
};

struct RealtimeUserGroupList {
    VALUE(RealtimeUserGroupList)
    std::vector<RealtimeUserGroup> user_groups;
    std::string cursor;  // of the next page, if there is one
};

struct RealtimeGroupUser {
    VALUE(RealtimeGroupUser)
    RealtimeUser user;
    int state = 0;
};

struct RealtimeGroupUserList {
    VALUE(RealtimeGroupUserList)
    std::vector<RealtimeGroupUser> group_users;
    std::string cursor;
};

struct RealtimeGroupList {
    VALUE(RealtimeGroupList)
    std::vector<RealtimeGroup> groups;
    std::string cursor;
};

/// What is empty stays as it was.
struct RealtimeGroupUpdate {
    RECORD(RealtimeGroupUpdate)
    std::string name, description, lang_tag, avatar_url;
    std::optional<bool> open;
};

ENUM(ChannelType, Room = 1, DirectMessage = 2, Group = 3)

struct ChannelJoin {
    VALUE(ChannelJoin)
    std::string target;
    ChannelType type = ChannelType::Room;
    bool persistence = false;  // the server keeps what this player writes
    bool hidden = false;
};

/// A user at one socket, as others see him.
struct RealtimePresence {
    VALUE(RealtimePresence)
    std::string user_id, session_id, username;
};

/// One that was joined, and who was there before.
struct RealtimeChannel {
    VALUE(RealtimeChannel)
    std::string id;
    std::vector<RealtimePresence> presences;
    RealtimePresence self;
};

struct ChannelPresenceEvent {
    VALUE(ChannelPresenceEvent)
    std::string channel_id;
    std::vector<RealtimePresence> joins, leaves;
};

struct ChannelLeave {
    VALUE(ChannelLeave)
    std::string channel_id;
};

struct ChannelMessageSend {
    VALUE(ChannelMessageSend)
    std::string channel_id, content;
};

struct ChannelMessageAck {
    VALUE(ChannelMessageAck)
    std::string channel_id, message_id;
};

struct ChannelMessage {
    VALUE(ChannelMessage)
    std::string channel_id, message_id;
    int code = 0;  // 0 for what somebody wrote, 3 to 9 for who came to a group, left it or rose in it
    std::string sender_id;
    std::string content;      // a ChatMessage
    std::string create_time;  // for ReadDate
};

struct ChannelMessageList {
    VALUE(ChannelMessageList)
    std::vector<ChannelMessage> messages;
    std::string next_cursor, prev_cursor;
};

struct RealtimePing {
    VALUE(RealtimePing)
};

/// Whatever goes over the socket: one of these things at most. An answer repeats the `cid` of its request.
struct RealtimeEnvelope {
    VALUE(RealtimeEnvelope)
    std::optional<std::string> cid;
    std::optional<ChannelJoin> channel_join;
    std::optional<RealtimeChannel> channel;
    std::optional<ChannelLeave> channel_leave;
    std::optional<ChannelMessageSend> channel_message_send;
    std::optional<ChannelMessageAck> channel_message_ack;
    std::optional<ChannelMessage> channel_message;
    std::optional<ChannelPresenceEvent> channel_presence_event;
    std::optional<RealtimePing> ping, pong;
    std::optional<RealtimeFailure> error;

    /// JSON of what it holds, and of nothing else.
    std::string Text() const;
};
