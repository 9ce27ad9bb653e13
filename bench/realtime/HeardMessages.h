#pragma once
#include "engine/base/DateText.h"
#include "engine/base/Format.h"
#include "engine/base/Time.h"
#include "realtime/SessionManager.h"
#include "services/ServiceLocator.h"

/// As if so many had just come over the line, in the room that the chat shows.
inline void HearMessages(int count) {
    static int heard = 0;
    auto* manager = ServiceLocator::Get<SessionManager>();
    for (int i = 0; i < count; i++) {
        ChannelMessage message;
        message.channel_id = manager->GlobalChatChannelId();
        message.message_id = std::to_string(++heard);
        message.sender_id = "mudlark";
        message.create_time = DateText(Clock::Now(), "yyyy-MM-ddTHH:mm:ssZ");
        message.content = Format(
            R"({{"SenderDisplayName": "Mudlark", "Role": "The Drowned Lantern", "PortraitId": "portrait-ranger",
                                      "TitleId": "title-fenwalker", "MessageType": {0}, "Message": "{1} boots were found in the fens, and {2}"}})",
            heard % 5 ? 0 : 3, heard, heard % 3 ? "one of them was still warm. Who walks there without boots?" : "no foot.");
        manager->ChatMessageReceived.Invoke(message);
    }
}
