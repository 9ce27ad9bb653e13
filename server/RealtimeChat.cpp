/*
 * Keeps the channels of the connected sockets and the history of what was said in them. Write, Say
 * and NoteNewMember all end in Publish, which gives a message its id and time, broadcasts it,
 * stores it if it is to be kept and then calls Listener. The Presence objects belong to the
 * sockets: between Arrive and Depart this class holds bare pointers to them. Membership is asked
 * anew at each join, write, broadcast and reading of history, so who loses his group stops hearing
 * it even while his socket still lists the channel. Sign must be set before the first Write, while
 * Listener may stay empty.
 */
#include "server/RealtimeChat.h"
#include "engine/base/Json.h"
#include "engine/base/Random.h"
#include "model/realtime/ChatMessage.h"
#include "model/time/UnixTimeUtility.h"
#include "server/ReadStored.h"
#include "server/Refusal.h"
#include "server/TimeText.h"

static constexpr size_t LONGEST_NAME = 64;
// Both the most that History answers at once and how many of a channel's newest rows outlive
// ForgetBeyondHistory.
static constexpr int LONGEST_HISTORY = 100;
// A channel's id is made of its type and its name.
static constexpr std::string_view ROOM = "2...", GROUP = "3.", GROUP_END = "..";

// The real one keeps an object's members in an order of its own.
static constexpr const char* REORDERED = R"(
    SELECT '{' || coalesce(group_concat(json_quote(key) || ': ' || text, ', '), '') || '}' FROM
        (SELECT key, CASE WHEN type IN ('object', 'array') THEN value WHEN type IN ('true', 'false', 'null') THEN type
                          ELSE json_quote(value) END AS text
         FROM json_each(?) ORDER BY length(key), key))";

RealtimeChat::RealtimeChat(Database& data, Membership isInGroup)
    : _data(data)
    , _isInGroup(std::move(isInGroup)) {
    // `number` is SQLite's row id: inserting NULL gives one more than the largest there, so a
    // higher number means a later message.
    _data.Run("CREATE TABLE IF NOT EXISTS realtime_message (number INTEGER PRIMARY KEY, channel TEXT, message TEXT)");
}

std::string RealtimeChat::ChannelOf(const std::string& groupId) { return Format("{0}{1}{2}", GROUP, groupId, GROUP_END); }

// Rooms are open to everybody. For "3.abc.." the two ends take 4 of the 7 characters, and the 3
// from position 2 on, "abc", are the group asked about. "3..." has no group between its ends and
// is refused by the length check.
bool RealtimeChat::MayBeIn(const std::string& userId, const std::string& channelId) const {
    if (channelId.starts_with(ROOM))
        return true;
    const size_t around = GROUP.size() + GROUP_END.size();
    return channelId.size() > around && channelId.starts_with(GROUP) && channelId.ends_with(GROUP_END) &&
           _isInGroup(userId, channelId.substr(GROUP.size(), channelId.size() - around));
}

RealtimeChannel RealtimeChat::Join(Presence& presence, const ChannelJoin& join) {
    if (join.target.empty() || join.target.size() > LONGEST_NAME ||
        (join.type != ChannelType::Room && join.type != ChannelType::Group))
        throw Refusal(400, "There is no such channel.");
    const bool isGroup = join.type == ChannelType::Group;
    RealtimeChannel channel;
    channel.id = isGroup ? ChannelOf(join.target) : Format("{0}{1}", ROOM, join.target);
    channel.self = presence.User;
    if (!MayBeIn(presence.User.user_id, channel.id))
        throw Refusal(403, "The channel is for its members only.");
    // Gathered before this socket enters the channel. The same user at another socket is listed
    // too, since sockets are compared and not users.
    for (const Presence* other : _present)
        if (other != &presence && other->Channels.contains(channel.id))
            channel.presences.push_back(other->User);
    // Comes before the channel is added below, so a socket that joins for the first time isn't
    // sent its own announcement; it is in the history.
    if (isGroup)
        NoteNewMember(presence.User.user_id, channel.id);
    // `second` is true only for a channel that wasn't there. Joining again just changes whether
    // messages are kept and isn't announced.
    if (presence.Channels.insert_or_assign(channel.id, join.persistence).second) {
        RealtimeEnvelope envelope;
        envelope.channel_presence_event.emplace().channel_id = channel.id;
        envelope.channel_presence_event->joins = {presence.User};
        Broadcast(channel.id, envelope);
    }
    return channel;
}

void RealtimeChat::Leave(Presence& presence, const std::string& channelId) {
    // Erased before the broadcast, so who leaves isn't told of it himself. A channel that he isn't
    // in is no error.
    if (!presence.Channels.erase(channelId))
        return;
    RealtimeEnvelope envelope;
    envelope.channel_presence_event.emplace().channel_id = channelId;
    envelope.channel_presence_event->leaves = {presence.User};
    Broadcast(channelId, envelope);
}

void RealtimeChat::Depart(Presence* presence) {
    // Taken out first, so that none of the broadcasts below goes to the socket that is closing.
    _present.erase(presence);
    // The id is copied because Leave erases the map's entry and still needs the text afterwards.
    while (!presence->Channels.empty())
        Leave(*presence, std::string(presence->Channels.begin()->first));
}

/// Said when he first comes to its chat.
void RealtimeChat::NoteNewMember(const std::string& userId, const std::string& channelId) {
    ChannelMessage message;
    message.channel_id = channelId;
    message.code = 3;  // has joined
    message.sender_id = userId;
    message.content = "{}";
    // CASE makes sure that json_valid is asked before ->>, which fails on malformed JSON. Without
    // an ELSE such a row gives NULL and doesn't count.
    if (_data
            .Run("SELECT 1 FROM realtime_message WHERE channel = ? AND "
                 "CASE WHEN json_valid(message) THEN message ->> 'code' = 3 AND message ->> 'sender_id' = ? END",
                 {channelId, userId})
            .empty())
        Publish(std::move(message), true);
}

static ChatMessage Read(const ChannelMessageSend& sent) {
    try {
        // A JsonError has to become a Refusal here: around its answer, ChatSocket::OnMessage
        // catches nothing else.
        return FromJson<ChatMessage>(sent.content);
    } catch (const JsonError& error) {
        throw Refusal(400, error.what());
    }
}

ChannelMessage RealtimeChat::Write(const Presence& presence, const ChannelMessageSend& sent) {
    auto joined = presence.Channels.find(sent.channel_id);
    // Having joined isn't enough, as he may have lost the group since.
    if (joined == presence.Channels.end() || !MayBeIn(presence.User.user_id, sent.channel_id))
        throw Refusal(403, "Join the channel before writing to it.");
    if (_data.Run("SELECT 1 WHERE json_valid(?1) AND json_type(?1) = 'object'", {sent.content}).empty())
        throw Refusal(400, "A message must be a JSON object.");
    ChatMessage written = Read(sent);
    if (written.MessageType != ChatMessageType::User)
        throw Refusal(403, "Only the game tells news.");
    // What is sent on is written anew from the parsed and signed message, not copied from the
    // client's text.
    Sign(presence.User.user_id, written);
    ChannelMessage message;
    message.channel_id = sent.channel_id;
    message.sender_id = presence.User.user_id;
    message.content = ToJson(written, ClassNames::Left);
    return Publish(std::move(message), joined->second);
}

// Asks neither for a joined channel nor for membership, doesn't call Sign, and always keeps the
// message.
ChannelMessage RealtimeChat::Say(const std::string& userId, const std::string& channelId, const std::string& content) {
    ChannelMessage message;
    message.channel_id = channelId;
    message.sender_id = userId;
    message.content = content;
    return Publish(std::move(message), true);
}

ChannelMessage RealtimeChat::Publish(ChannelMessage message, bool isKept) {
    message.message_id = NewGuid();
    message.create_time = TimeText(UnixTimeUtility::NowDateTime());
    RealtimeEnvelope envelope;
    envelope.channel_message = message;
    Broadcast(message.channel_id, envelope);
    if (isKept) {
        ChannelMessage kept = message;
        // Only the stored copy is reordered, shorter keys first: {"text":"a","id":7} becomes
        // {"id": 7, "text": "a"}. The aggregate answers one row even for an empty object, so
        // [0][0] exists.
        kept.content = _data.Run(REORDERED, {message.content})[0][0];
        _data.Run("INSERT INTO realtime_message VALUES (NULL, ?, ?)", {message.channel_id, ToJson(kept, ClassNames::Left)});
        ForgetBeyondHistory(message.channel_id);
    }
    if (Listener)
        Listener(message);
    return message;
}

/// But not who has joined, or he would be announced again.
void RealtimeChat::ForgetBeyondHistory(const std::string& channelId) {
    // OFFSET 100 finds the 101st newest row. With rows 1 to 130 that is 30, so 1 to 30 go and 100
    // stay. With 100 rows or fewer the subquery is NULL and nothing is deleted. IS NOT also holds
    // for a message without a code, where <> would give NULL.
    _data.Run("DELETE FROM realtime_message WHERE channel = ?1 AND "
              "CASE WHEN json_valid(message) THEN message ->> 'code' IS NOT 3 ELSE 1 END AND number <= "
              "(SELECT number FROM realtime_message WHERE channel = ?1 ORDER BY number DESC LIMIT 1 OFFSET ?2)",
              {channelId, std::to_string(LONGEST_HISTORY)});
}

void RealtimeChat::ForgetLostGroups() {
    // Cuts the group out of the channel's id as MayBeIn does. Rooms begin otherwise and are left
    // alone.
    _data.Run("DELETE FROM realtime_message WHERE channel LIKE ?1 || '%' AND "
              "substr(channel, length(?1) + 1, length(channel) - length(?1) - length(?2)) NOT IN "
              "(SELECT alliance FROM alliance_member)",
              {GROUP, GROUP_END});
}

void RealtimeChat::Broadcast(const std::string& channelId, const RealtimeEnvelope& envelope) const {
    const std::string text = envelope.Text();
    for (const Presence* presence : _present)
        if (presence->Channels.contains(channelId) && MayBeIn(presence->User.user_id, channelId))
            presence->Socket->Send(text);
}

ChannelMessageList RealtimeChat::History(const std::string& userId, const std::string& channelId, int limit, bool forward) {
    if (!MayBeIn(userId, channelId))
        throw Refusal(403, "The channel is for its members only.");
    // Multiplying by -1 turns the order to newest first. A limit of 0 becomes 1 and one of 500
    // becomes 100. Rows that can't be read are left out, so fewer may come back.
    ChannelMessageList list;
    for (const Database::Row& row :
         _data.Run("SELECT message FROM realtime_message WHERE channel = ? ORDER BY number * ? LIMIT ?",
                   {channelId, forward ? "1" : "-1", std::to_string(std::clamp(limit, 1, LONGEST_HISTORY))}))
        if (const auto message = ReadStored<ChannelMessage>("A message in " + channelId, row[0]))
            list.messages.push_back(*message);
    return list;
}
