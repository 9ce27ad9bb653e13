/*
 * Checks what the chat keeps in its database. One member joins her group's channel, talks, leaves
 * and joins again, and after the clean-up the rows are counted by channel and message code.
 */
#include "server/RealtimeChat.h"
#include "server/Alliances.h"
#include "tests/Test.h"

TEST(RealtimeChat, KeepsWhatSomebodyCanStillRead) {
    Database data(":memory:");
    Alliances groups(data);
    RealtimeChat chat(data, [](const std::string&, const std::string&) { return true; });
    groups.Put({.Account = "ann", .AllianceId = "watch"});
    RealtimeChat::Presence ann{nullptr, {}};
    ann.User.user_id = "ann";
    ChannelJoin watch;
    watch.target = "watch";
    watch.type = ChannelType::Group;
    const std::string channel = chat.Join(ann, watch).id;
    // This message can't be parsed. History has to skip it and return the other two: her joining
    // and what she said.
    data.Run("INSERT INTO realtime_message VALUES (NULL, ?, '{')", {channel});
    chat.Say("ann", channel, "{}");
    EXPECT_EQ(chat.History("ann", channel, 100, true).messages.size(), 2u);
    EXPECT_TRUE(TookError("is damaged")) << "and keeps nobody from talking";
    for (int i = 0; i < 120; i++)
        chat.Say("ann", channel, "{}");
    chat.Leave(ann, channel);
    chat.Join(ann, watch);
    // Nobody belongs to this group, so the clean-up removes its channel, while the global room
    // stays without having members.
    chat.Say("ann", RealtimeChat::ChannelOf("gone"), "{}");
    chat.Say("ann", RealtimeChat::GLOBAL_ROOM, "{}");
    chat.ForgetLostGroups();
    using Rows = std::vector<Database::Row>;
    // Of the 121 messages she said a hundred are left, and the note of her joining, code 3, is
    // kept besides them.
    EXPECT_EQ(data.Run("SELECT channel, message ->> 'code', count(*) FROM realtime_message GROUP BY 1, 2"),
              (Rows{{RealtimeChat::GLOBAL_ROOM, "0", "1"}, {channel, "0", "100"}, {channel, "3", "1"}}))
        << "that she has joined is said once";
}
