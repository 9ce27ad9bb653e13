/*
 * Plays timed events from start to finish by moving a stopped clock through a month and looking at
 * loot, refusals, leaderboard places and letters. ComeAt sets the time and refreshes the account,
 * so that its events catch up; Win, Thresh and the refusal helpers then act at that time. Start
 * and Finish can also be used apart, for a battle that outlasts its event. Rounds, energy and
 * scores carry over from step to step within a test, so the order of the calls matters.
 */
#include "engine/content/Content.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/MailBox.h"
#include "model/account/UserEventInfo.h"
#include "model/net/AchievementRequests.h"
#include "model/net/BattleRequests.h"
#include "tests/server/CallerTest.h"

/// Lantern Night and the market of mimics, as the game's own records have them.
struct EventBattlesTest : CallerTest {
    EventBattlesTest()
        : CallerTest(Content::FolderBesideProgram() / "records") {
        Edit([](Caller& player) { player.Account.AccountProgress.Edit().AccountLevel = 25; });
        ComeAt(JANUARY + 3600);
    }
    // Clock::Stop alone moves the time without a refresh of the account; a test calls it directly
    // to have an event run out unnoticed.
    void ComeAt(double time) {
        Clock::Stop(time);
        Do(REFRESH_DAILY_ACHIEVEMENTS, "");
    }
    std::string Win(const std::string& battle, int stars = 3, const std::string& more = {}) {
        return Finish(Start(battle, R"("brannoc")"), battle, stars, more);
    }
    // Brannoc is always the one who fought, so the battle has to be started with him; `more`
    // follows his result after a comma.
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
    // Throws out_of_range if the event isn't among the account's active ones.
    const AccountBattleProgress& OfEvent(const std::string& event, const std::string& battle) {
        for (const auto& own : Me().EventInfo->ActiveEvents)
            if (own->EventId == event)
                return *dynamic_cast<const BattleSequenceEvent&>(*own).EventBattleHistory.Find(battle);
        throw std::out_of_range(event);
    }
    /// His place among all, and his score.
    std::string Thresh(int damage) {
        // The damage goes in as hit points removed by Brannoc, and the answer is read from the
        // first leaderboard entry. Its score is the best so far: 90 after 20,000 still gives
        // 20000.
        const std::string battle = "straw-audience";
        const auto response = Do(BATTLE_COMPLETE, Report(Start(battle, R"("brannoc")"), battle, 3,
                                                         Format(R"("CharacterResults": [{{
            "Character": {{"UnitDataID": "brannoc"}}, "StatTracker": {{"TrackedDealtStats": {{"HitPoints": {{"Removed": {0}}}}}}}}}])",
                                                                damage)));
        const LeaderboardEntry& own = response.LeaderboardEntries.at(0);
        return Format("{0} of {1}: {2}", own.Rank, own.TotalEntries, own.Score);
    }
    // Joins all letters of one sender, so a prize sent twice would show up as a longer text.
    std::string LettersFrom(const std::string& sender) {
        std::string text;
        for (const auto& letter : Me().MailBox->Inbox)
            if (letter->SenderName == sender)
                text += letter->Message + " " + Text(letter->ItemsToClaim) + "; ";
        return text;
    }
    // In seconds. Days are counted from 0, so JANUARY + 31 * DAY is the first of February.
    static constexpr double JANUARY = 1'767'225'600, DAY = 86'400;
};

TEST_F(EventBattlesTest, EachRoundHasItsOwnFirstWinsAndItsEndLeavesWhatWasWon) {
    EXPECT_EQ(RefusedStart("mourners-ball"), "403 That battle is locked");
    // The first win pays 40 on top of the usual 15, even with two stars; the next win pays only
    // the 15.
    EXPECT_TRUE(Win("wisp-hunt", 2).starts_with("wisp-lanterns 40, wisp-lanterns 15"));
    EXPECT_EQ(RefusedFarm("wisp-hunt"), "403 That battle needs more stars first");
    EXPECT_TRUE(Win("wisp-hunt").starts_with("wisp-lanterns 15"));
    EXPECT_EQ(int(OfEvent("lantern-night", "wisp-hunt").Progress), 3);
    EXPECT_TRUE(
        Text(Do(FARM_BATTLE, R"("BattleData": {"_guid": "wisp-hunt"}, "Attempts": 2)").Loot).starts_with("wisp-lanterns"));

    // Started while the event is on and finished a minute after its end: the win still pays, but
    // new starts and farming are refused.
    const std::string ball = Start("mourners-ball", R"("brannoc")"), hunt = "wisp-hunt";
    Clock::Stop(JANUARY + 3 * DAY + 60);
    EXPECT_TRUE(Finish(ball, "mourners-ball", 1).starts_with("wisp-lanterns 60"));
    EXPECT_EQ(RefusedStart(hunt), "403 That event isn't on");
    EXPECT_EQ(RefusedFarm(hunt), "403 That event isn't on");

    ComeAt(JANUARY + 31 * DAY + 3600);
    // The new round has forgotten the old wins: the ball is locked again, and the hunt pays its 40
    // for a first win once more.
    EXPECT_EQ(RefusedStart("mourners-ball"), "403 That battle is locked");
    EXPECT_TRUE(Win(hunt, 1).starts_with("wisp-lanterns 40"));
}

TEST_F(EventBattlesTest, TheMarketKeepsTheBestHaulAndCantBeFarmed) {
    ComeAt(JANUARY + 10 * DAY + 3600);
    EXPECT_EQ(Energy("empty-sacks"), 3);
    EXPECT_EQ(Win("lower-stalls", 3, R"("LootDropped": {"lower-stall-1": 9, "lower-stall-8": 1, "upper-stall-8": 1})"),
              "gems 20, bog-iron 2, gold 80, gold 300");
    Win("lower-stalls", 3, R"("LootDropped": {"lower-stall-2": 1})");
    // Of the three names reported by the first run two are kept, and the poorer second run doesn't
    // replace them.
    EXPECT_EQ(OfEvent("mimic-market", "lower-stalls").LootDropped.size(), 2u);
    EXPECT_EQ(RefusedFarm("lower-stalls"), "403 That battle can't be farmed");
    // Two wins took one sack each, 3 - 2 = 1; the refused farming took none.
    EXPECT_EQ(Energy("empty-sacks"), 1);
}

TEST_F(EventBattlesTest, TheKingsBoardKeepsTheBestMinuteAndPaysOnceWhenHeIsTakenDown) {
    Server.MadeUpGuilds = {"Early Birds", "Late Worms", "No Opinion"};
    ComeAt(JANUARY + 23 * DAY + 1);
    EXPECT_EQ(Thresh(20'000), "1 of 1: 20000");
    EXPECT_EQ(Thresh(90), "1 of 1: 20000");
    ComeAt(JANUARY + 27 * DAY - 60);
    // He and the three made-up guilds make four. His score of 1 doesn't lower his best, but a
    // guild has passed it.
    EXPECT_EQ(Thresh(1), "2 of 4: 20000") << "the others have come, and one is better";
    EXPECT_EQ(LettersFrom("The Straw King"), "");
    const std::string prize = "You came in number 2 of 4. This goes with it. recruit-scroll 1, gems 30; ";
    // The letter comes once the board has closed at day 27, and later visits must find that same
    // one and no second.
    for (double day : {27., 28., 54., 59.}) {
        ComeAt(JANUARY + day * DAY + 60);
        EXPECT_EQ(LettersFrom("The Straw King"), prize) << day;
    }
    // The prize went out by letter, so claiming it by hand gives nothing more.
    EXPECT_EQ(Text(Do(CLAIM_LEADERBOARD_REWARD, R"("LeaderboardDataId": "hardest-threshers")").Result->LootEarned), "");
}
