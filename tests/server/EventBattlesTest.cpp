#include "engine/content/Content.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/net/AchievementRequests.h"
#include "model/net/BattleRequests.h"
#include "tests/server/CallerTest.h"

/// Lantern Night and the market of mimics, as the game's own records have them.
struct EventBattlesTest : CallerTest {
    EventBattlesTest()
        : CallerTest(Content::FolderBesideProgram() / "records") {
        Edit([](Caller& player) { player.Account.AccountProgress.Edit().AccountLevel = 20; });
        ComeAt(JANUARY + 3600);
    }
    void ComeAt(double time) {
        Clock::Stop(time);
        Do(REFRESH_DAILY_ACHIEVEMENTS, "");
    }
    std::string Win(const std::string& battle, int stars = 3, const std::string& more = {}) {
        return Finish(Start(battle, R"("brannoc")"), battle, stars, more);
    }
    std::string Finish(const std::string& start, const std::string& battle, int stars, const std::string& more = {}) {
        const std::string fighters = R"("CharacterResults": [{"Character": {"UnitDataID": "brannoc"}}])";
        return Text(Do(BATTLE_COMPLETE, Report(start, battle, stars, fighters + (more.empty() ? "" : ", " + more))).Loot);
    }
    std::string RefusedStart(const std::string& battle) {
        return Refused(BATTLE_START, Format(R"("BattleData": {{"_guid": "{0}"}}, "Characters": ["brannoc"])", battle));
    }
    std::string RefusedFarm(const std::string& battle) {
        return Refused(FARM_BATTLE, Format(R"("BattleData": {{"_guid": "{0}"}}, "Attempts": 1)", battle));
    }
    const AccountBattleProgress& OfEvent(const std::string& event, const std::string& battle) {
        for (const auto& own : Me().EventInfo->ActiveEvents)
            if (own->EventId == event)
                return *dynamic_cast<const BattleSequenceEvent&>(*own).EventBattleHistory.Find(battle);
        throw std::out_of_range(event);
    }
    static constexpr double JANUARY = 1'767'225'600, DAY = 86'400;
};

TEST_F(EventBattlesTest, EachRoundHasItsOwnFirstWinsAndItsEndLeavesWhatWasWon) {
    EXPECT_EQ(RefusedStart("mourners-ball"), "403 That battle is locked");
    EXPECT_TRUE(Win("wisp-hunt", 2).starts_with("wisp-lanterns 40, wisp-lanterns 15"));
    EXPECT_EQ(RefusedFarm("wisp-hunt"), "403 That battle needs three stars first");
    EXPECT_TRUE(Win("wisp-hunt").starts_with("wisp-lanterns 15"));
    EXPECT_EQ(int(OfEvent("lantern-night", "wisp-hunt").Progress), 3);
    EXPECT_TRUE(
        Text(Do(FARM_BATTLE, R"("BattleData": {"_guid": "wisp-hunt"}, "Attempts": 2)").Loot).starts_with("wisp-lanterns"));

    const std::string ball = Start("mourners-ball", R"("brannoc")"), hunt = "wisp-hunt";
    Clock::Stop(JANUARY + 3 * DAY + 60);
    EXPECT_TRUE(Finish(ball, "mourners-ball", 1).starts_with("wisp-lanterns 60"));
    EXPECT_EQ(RefusedStart(hunt), "403 That event isn't on");
    EXPECT_EQ(RefusedFarm(hunt), "403 That event isn't on");

    ComeAt(JANUARY + 31 * DAY + 3600);
    EXPECT_EQ(RefusedStart("mourners-ball"), "403 That battle is locked");
    EXPECT_TRUE(Win(hunt, 1).starts_with("wisp-lanterns 40"));
}

TEST_F(EventBattlesTest, TheMarketKeepsTheBestHaulAndCantBeFarmed) {
    ComeAt(JANUARY + 10 * DAY + 3600);
    EXPECT_EQ(Energy("empty-sacks"), 3);
    EXPECT_EQ(Win("lower-stalls", 3, R"("LootDropped": {"lower-stall-1": 9, "lower-stall-8": 1, "upper-stall-8": 1})"),
              "gems 20, bog-iron 2, gold 80, gold 300");
    Win("lower-stalls", 3, R"("LootDropped": {"lower-stall-2": 1})");
    EXPECT_EQ(OfEvent("mimic-market", "lower-stalls").LootDropped.size(), 2u);
    EXPECT_EQ(RefusedFarm("lower-stalls"), "403 That battle can't be farmed");
    EXPECT_EQ(Energy("empty-sacks"), 1);
}
