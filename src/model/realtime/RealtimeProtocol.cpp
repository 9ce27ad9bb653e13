/*
 * Registers the JSON fields of what client and realtime server send each other, and writes an
 * envelope as text. The members bear the names used on the wire, so renaming one changes the
 * protocol. Text() walks the registered fields of RealtimeEnvelope, so a new kind of message needs
 * both a member there and an entry in its list.
 */
#include "model/realtime/RealtimeProtocol.h"
#include "engine/base/Json.h"

FIELDS(RealtimeId, id)
FIELDS(RealtimeToken, token)
FIELDS(RealtimeGameCenterProof, bundle_id, player_id, public_key_url, salt, signature, timestamp_seconds)
FIELDS(RealtimeClaims, uid, usn, exp)
FIELDS(RealtimeUser, id, username, display_name, avatar_url, google_id, gamecenter_id, facebook_id, apple_id)
FIELDS(RealtimeAccount, user, custom_id, devices)
FIELDS(RealtimeAccountUpdate, username, display_name, avatar_url)
FIELDS(RealtimeFailure, code, message)
FIELDS(RealtimeGroup, id, creator_id, name, description, lang_tag, metadata, avatar_url, open, edge_count, max_count, create_time,
       update_time)
FIELDS(RealtimeUserGroup, group, state)
FIELDS(RealtimeUserGroupList, user_groups, cursor)
FIELDS(RealtimeGroupUser, user, state)
FIELDS(RealtimeGroupUserList, group_users, cursor)
FIELDS(RealtimeGroupList, groups, cursor)
FIELDS(RealtimeGroupUpdate, name, description, lang_tag, avatar_url, open)
FIELDS(ChannelJoin, target, type, persistence, hidden)
FIELDS(RealtimePresence, user_id, session_id, username)
FIELDS(RealtimeChannel, id, presences, self)
FIELDS(ChannelPresenceEvent, channel_id, joins, leaves)
FIELDS(ChannelLeave, channel_id)
FIELDS(ChannelMessageSend, channel_id, content)
FIELDS(ChannelMessageAck, channel_id, message_id)
FIELDS(ChannelMessage, channel_id, message_id, code, sender_id, content, create_time)
FIELDS(ChannelMessageList, messages, next_cursor, prev_cursor)
FIELDS(RealtimePing)
FIELDS(RealtimeEnvelope, cid, channel_join, channel, channel_leave, channel_message_send, channel_message_ack, channel_message,
       channel_presence_event, ping, pong, error)

std::string RealtimeEnvelope::Text() const {
    std::string members;
    // Members come out in the order of the class table. Since the loop goes by that table, it
    // needs no branch for each kind of message.
    for (const Field& field : AllFields(_classTable).Fields) {
        // The offset counts bytes, hence the cast to char before adding it.
        const void* value = reinterpret_cast<const char*>(this) + field.offset;
        // An optional that is not set has size 0 and is left out altogether, not written as null.
        // With cid and ping set, two members are written: the first finds the text empty and gets
        // no comma, the second gets one.
        if (field.type->size(value))
            members += Format("{0}\"{1}\":{2}", members.empty() ? "" : ",", field.Name(),
                              WriteJson(*field.type, value, ClassNames::Left));
    }
    // With nothing set this gives {}, which is still valid JSON.
    return "{" + members + "}";
}
