#include "server/RealtimeChat.h"
#include "engine/base/DateText.h"
#include "engine/base/Json.h"
#include "engine/base/Random.h"
#include "model/time/UnixTimeUtility.h"
#include "server/Refusal.h"

static constexpr size_t LONGEST_NAME = 64, LONGEST_CONTENT = 4096;
static constexpr int LONGEST_HISTORY = 100;
// A channel's id is its type and its name.
static const std::string ROOM = "2...", GROUP = "3.";

RealtimeChat::RealtimeChat(Database& data, Membership isInGroup)
    : _data(data)
    , _isInGroup(std::move(isInGroup)) {
    _data.Run("CREATE TABLE IF NOT EXISTS realtime_message (number INTEGER PRIMARY KEY, channel TEXT, message TEXT)");
}

bool RealtimeChat::MayBeIn(const std::string& userId, const std::string& channelId) const {
    return channelId.starts_with(ROOM) || (channelId.starts_with(GROUP) && _isInGroup(userId, channelId.substr(GROUP.size())));
}

std::string RealtimeChat::Join(Presence& presence, const ChannelJoin& join) const {
    if (join.target.empty() || join.target.size() > LONGEST_NAME ||
        (join.type != ChannelType::Room && join.type != ChannelType::Group))
        throw Refusal(400, "There is no such channel.");
    std::string channelId = (join.type == ChannelType::Room ? ROOM : GROUP) + join.target;
    if (!MayBeIn(presence.UserId, channelId))
        throw Refusal(403, "The channel is for its members only.");
    presence.Channels[channelId] = join.persistence;
    return channelId;
}

ChannelMessage RealtimeChat::Write(const Presence& presence, const ChannelMessageSend& sent) {
    auto joined = presence.Channels.find(sent.channel_id);
    if (joined == presence.Channels.end() || !MayBeIn(presence.UserId, sent.channel_id))
        throw Refusal(403, "Join the channel before writing to it.");
    if (sent.content.size() > LONGEST_CONTENT)
        throw Refusal(400, "The message is too long.");
    ChannelMessage message;
    message.channel_id = sent.channel_id;
    message.message_id = NewGuid();
    message.sender_id = presence.UserId;
    message.content = sent.content;
    message.create_time = DateText(UnixTimeUtility::Now(), "yyyy-MM-ddTHH:mm:ssZ");
    if (joined->second)
        _data.Run("INSERT INTO realtime_message VALUES (NULL, ?, ?)", {message.channel_id, ToJson(message, ClassNames::Left)});
    return message;
}

void RealtimeChat::Broadcast(const ChannelMessage& message) const {
    RealtimeEnvelope envelope;
    envelope.channel_message = message;
    for (const Presence* presence : _present)
        if (presence->Channels.contains(message.channel_id) && MayBeIn(presence->UserId, message.channel_id))
            presence->Socket->Send(envelope.Text());
}

ChannelMessageList RealtimeChat::History(const std::string& userId, const std::string& channelId, int limit, bool forward) {
    if (!MayBeIn(userId, channelId))
        throw Refusal(403, "The channel is for its members only.");
    ChannelMessageList list;
    for (const Database::Row& row :
         _data.Run("SELECT message FROM realtime_message WHERE channel = ? ORDER BY number * ? LIMIT ?",
                   {channelId, forward ? "1" : "-1", std::to_string(std::clamp(limit, 1, LONGEST_HISTORY))}))
        list.messages.push_back(FromJson<ChannelMessage>(row[0]));
    return list;
}
