/*
 * Plays a goal that all accounts share and checks what each of them gets out of it. The tests send
 * requests to the test server as the account "me", and once also as "you", and compare the short
 * texts that Bring, Claim and World make of the answers. The server keeps one total for everybody,
 * while prizes are claimed account by account. Two of the tests move the clock to see what happens
 * once the event is over.
 */
#include "server/WorldEvents.h"
#include "engine/content/Content.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/MailBox.h"
#include "model/account/UserEventInfo.h"
#include "model/net/AchievementRequests.h"
#include "model/net/EventRequests.h"
#include "tests/server/CallerTest.h"

static const std::string FIRE = R"("EventId": "fire")";

/// A fire of three levels in two tiers: 10, 20 and 30.
struct WorldEventsTest : CallerTest {
    WorldEventsTest() { Reach("me"); }
    void Reach(const std::string& account) {
        Server.Change(account, [](UserAccount& player) { player.AccountProgress.Edit().AccountLevel = 4; });
    }
    std::string Bring(int wood) {
        Give({Loot(LootType::Currency, wood, "wood")});
        return Text(Do(CONTRIBUTE_WORLD_EVENT, FIRE).Loot);
    }
    std::string Claim() { return Text(Do(CLAIM_CONTRIBUTE_EVENT_REWARDS, FIRE).Loot); }
    /// "tier level rest total"
    std::string World() {
        // The refresh comes first so that the text shows what the server holds now. An event that
        // is over has left the list by then, which gives "none".
        Do(REFRESH_DAILY_ACHIEVEMENTS, "");
        for (auto& own : Me().EventInfo->ActiveEvents)
            if (own->EventId == "fire") {
                const WorldContributionInfo& info = own->WorldEvent->ContributionInfo;
                return Format("{0} {1} {2} {3}", info.CurrentTier, info.CurrentContributionLevel, info.CurrentLevelContributions,
                              info.TotalContributions);
            }
        return "none";
    }
};

TEST_F(WorldEventsTest, WhatIsLeftOverCountsForTheNextLevelAndEachIsClaimedOnce) {
    EXPECT_EQ(Refused(CONTRIBUTE_WORLD_EVENT, FIRE), "409 You have nothing to bring");
    EXPECT_EQ(World(), "0 0 0 0");
    EXPECT_EQ(Bring(13), "ash 13");
    // The first level costs 10, so 13 leaves 3 over. With the 17 that follow, the 20 of the second
    // level are met exactly and tier 1 begins with nothing over.
    EXPECT_EQ(World(), "0 1 3 13");
    EXPECT_EQ(Has("wood"), 0);
    EXPECT_EQ(Claim(), "gems 20");
    EXPECT_EQ(Refused(CLAIM_CONTRIBUTE_EVENT_REWARDS, FIRE), "409 There is nothing to claim yet");
    Bring(17);
    EXPECT_EQ(World(), "1 0 0 30");
    // The last level needs only 30 of these 100. The total still grows by all of them, but the
    // other 70 don't show up as a rest.
    Bring(100);
    EXPECT_EQ(World(), "2 0 0 130");
    EXPECT_EQ(Claim(), "gold 1, gems 20");
}

TEST_F(WorldEventsTest, AllFeedOneFireAndWhoStaysAwayGetsItsPrizesByLetter) {
    Bring(12);
    auto request = From<ContributeWorldEventRequest>(SignIn("you"));
    request.EventId = "fire";
    Reach("you");
    Server.Change("you", [](UserAccount& player) { player.Currencies.Edit().Items["wood"] = 20; });
    Ask(CONTRIBUTE_WORLD_EVENT, request);
    // 12 and 20 make 32: the first two levels use 10 and 20, and 2 are left for the third.
    EXPECT_EQ(World(), "1 0 2 32");
    EXPECT_EQ(Claim(), "gems 20, gold 1");

    Clock::Stop(MONDAY_NOON + 3 * 86'400);
    EXPECT_EQ(World(), "none");
    EXPECT_TRUE(Me().MailBox->Inbox.empty());
    // The comma runs the clean-up before the rows are counted. A round has to outlive its end
    // while an account still has prizes to get from it: "me" has claimed, so the row waits only
    // for the visit of "you".
    auto rounds = [this] { return ForgetLostRounds(Server), Server.Data.Run("SELECT round FROM world_event").size(); };
    EXPECT_EQ(rounds(), 1u);
    auto visit = From<RefreshDailyAchievementsRequest>(SignIn("you"));
    Ask(REFRESH_DAILY_ACHIEVEMENTS, visit);
    EXPECT_EQ(rounds(), 0u);
    ASSERT_EQ(Server.Find("you")->MailBox->Inbox.size(), 1u);
    EXPECT_EQ(Text(Server.Find("you")->MailBox->Inbox[0]->ItemsToClaim), "gems 20, gold 1");
}

TEST_F(WorldEventsTest, GuildsThatNobodyPlaysBringALittleEveryHourUntilTheEnd) {
    // Called for its refresh alone; the text isn't used.
    World();
    GameServer moor(":memory:", Neighbours(Content::FolderBesideProgram() / "neighbours.json"));
    const auto account = Server.Find("me");
    Caller player(*account);
    // The first hour adds one to the 10. After 500 hours the total is 43 and not 510, because the
    // growth stops with the event.
    for (auto [hours, total] : {std::pair(0., 10), {1., 11}, {500., 43}}) {
        Clock::Stop(MONDAY_NOON + hours * 3600);
        ShowWorldEvents(moor, player);
        EXPECT_EQ(player.EditEvent("fire").WorldEvent->ContributionInfo.TotalContributions, total);
    }
}
