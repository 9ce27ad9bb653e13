/*
 * Plays through server calls and checks how far they move the goals of quests. Each test fights,
 * trades or signs in by way of the caller fixture, then reads the account again and compares a
 * quest's progress numbers and state as one line of text. Progress adds up within a test, so each
 * expected line builds on the calls before it, and their order matters.
 */
#include "model/account/AchievementInfo.h"
#include "model/net/AccountRequests.h"
#include "model/net/AchievementRequests.h"
#include "model/net/BattleRequests.h"
#include "model/net/CharacterRequests.h"
#include "model/net/StoreRequests.h"
#include "tests/server/CallerTest.h"

struct QuestProgressTest : CallerTest {
    /// "1 0 3", and "ready" or "claimed" behind it.
    std::string Quest(const std::string& id) {
        const Achievement* quest = Me().AchievementInfo->Achievements.Find(id);
        if (!quest)
            return "none";
        std::string text;
        for (int progress : quest->Progress)
            text += (text.empty() ? "" : " ") + std::to_string(progress);
        // State serves as the index here, so it must be 0, 1 or 2: open, ready or claimed.
        return text + std::array{"", " ready", " claimed"}[size_t(quest->State)];
    }
    static std::string Naming(const std::string& id) { return R"("AchievementId": ")" + id + '"'; }
};

TEST_F(QuestProgressTest, AQuestIsReadyWhenEachGoalIsMetAndPaysOnceInItsChapter) {
    EXPECT_EQ(Quest("chapter-1") + ", " + Quest("chapter-2") + ", " + Quest("feast"), "0 0, 2 ready, none");
    Fight("bridge", 0);
    Fight("bridge", 0);
    EXPECT_EQ(Quest("chapter-1"), "0 1");
    EXPECT_EQ(Refused(COLLECT_ACHIEVEMENT, Naming("chapter-1")), "409 There is nothing to claim");
    // Chapter 2 has been ready from the start, but it can't be claimed before chapter 1 has been.
    EXPECT_EQ(Refused(COLLECT_ACHIEVEMENT, Naming("chapter-2")), "403 That chapter isn't open yet");
    Fight("bridge", 1);
    EXPECT_EQ(Text(Do(COLLECT_ACHIEVEMENT, Naming("chapter-1")).Loot), "gems 20");
    // One more win after the claim must not make the chapter ready a second time.
    Fight("bridge", 1);
    EXPECT_EQ(Refused(COLLECT_ACHIEVEMENT, Naming("chapter-1")), "409 There is nothing to claim");
    Do(COLLECT_ACHIEVEMENT, Naming("chapter-2"));
    EXPECT_EQ(Has("gems"), 140);
}

TEST_F(QuestProgressTest, BattlesCountByTheirConditions) {
    Fight("bridge", 0, R"("EnemiesDefeated": {"rat": 2, "ann": 1, "summoned": 4}, "CharacterResults": [
        {"Character": {"UnitDataID": "ann"}, "AbilityUsages": {"shout": 1, "roar": 1, "other": 5},
         "StatTracker": {"TrackedDealtStats": {"HitPoints": {"Removed": 7}}}},
        {"Character": {"UnitDataID": "bob"}, "AbilityUsages": {"shout": 9}, "StatTracker": {"TrackedDealtStats": {"HitPoints": {"Removed": 4}}}}])");
    // The fight counts in the first number even with a result of 0. The eighth and ninth come from
    // the details of this report: later fights without such details leave them at 2 and 11.
    EXPECT_EQ(Quest("battles"), "1 0 0 0 0 0 0 2 11 0");
    EXPECT_EQ(Quest("anns-feat"), "2");
    Fight("bridge", 2);
    // The last number grows by what is new at a place: 2 here, then 1 when the bridge goes from 2
    // to 3, then 3 at the chapel, which makes 6.
    EXPECT_EQ(Quest("battles"), "2 0 0 1 0 1 0 2 11 2");
    Fight("bridge", 3, R"("TimeToCompletion": 61, "CharacterResults": [{"Character": {"UnitDataID": "ann"}, "IsLeader": true}])");
    EXPECT_EQ(Quest("battles"), "3 1 0 1 1 2 0 2 11 3");
    // Four attempts count as four fights, from 3 to 7 in the first number, but the last stays at 3
    // because farming brings no new stars.
    Do(FARM_BATTLE, R"("BattleData": {"_guid": "bridge"}, "Attempts": 4)");
    EXPECT_EQ(Quest("battles"), "7 5 4 1 1 6 0 2 11 3");
    Fight("chapel", 3);
    EXPECT_EQ(Quest("battles"), "7 5 4 1 1 6 1 2 11 6") << "it ignores quests but for one kind";
    Fight(
        "trial", 3,
        R"("CharacterResults": [{"Character": {"UnitDataID": "ann"}}, {"Character": {"UnitDataID": "bob"}, "IsLeader": true}])");
    EXPECT_EQ(Quest("battles"), "8 5 4 1 1 6 1 2 11 6");
}

TEST_F(QuestProgressTest, DeedsCountWhereTheyAreDone) {
    Fight("bridge", 1);
    Give({Loot(LootType::Equipment, 1, "helm")});
    Do(SELL_ITEMS, R"("SellItems": [{"ItemType": 3, "Id": "helm", "Amount": 1}])");
    Do(CRAFT_AND_EQUIP, R"("CharacterId": "ann", "Equipment": {"_guid": "helm"}, "UseGearCurrency": true)");
    Do(ADD_ENERGY, R"("Energy": {"_guid": "vigour"})");
    Do(ADD_ENERGY, R"("Energy": {"_guid": "vigour"}, "FreeClaim": true)");
    Do(CHANGE_TITLE, R"("TitleId": "novice")");
    Do(CLIENT_ACTION, R"("ClientAction": 0, "ActionAmount": 5)");
    Do(CLIENT_ACTION, R"("ClientAction": 1, "ActionAmount": 1)");
    SignIn();
    // One quest gathers ten different goals, so a deed credited to the wrong one shows in this
    // line.
    EXPECT_EQ(Quest("errands"), "29 50 5 1 1 2 1 1 1 1");
}

TEST_F(QuestProgressTest, RaidsThatHisAllianceHasWonCountOnceWithHisNextCall) {
    Server.Groups.NoteWonRaid("me", "muster", 3, 5);
    Server.Groups.NoteWonRaid("me", "muster", 3, 4);
    Server.Groups.NoteWonRaid("me", "another", 9, 9);
    // The notes wait until he makes a call, whatever it is about. The second round repeats the
    // call and expects the same numbers, so a note that outlived its counting would show.
    for (int i = 0; i < 2; i++) {
        Do(CHANGE_TITLE, R"("IconId": "")");
        EXPECT_EQ(Quest("rides"), "3 1");
    }
}

TEST_F(QuestProgressTest, DailiesBeginAnewAtMidnightAndCountOnlyTodaysDeeds) {
    Do(UPGRADE_ABILITY, R"("CharacterId": "ann", "AbilityId": "shout")");
    // This quest counts the other dailies that are done: roll-call and study make 2. After
    // midnight only roll-call is done again, which makes 1.
    EXPECT_EQ(Quest("all-done"), "2 ready");
    EXPECT_EQ(Text(Do(COLLECT_ALL_ACHIEVEMENTS, "").Loot), "gems 20, gold 1");
    // A second refresh on the same day would let him earn the same rewards again, so even the
    // forced one is refused.
    Refused(REFRESH_DAILY_ACHIEVEMENTS, R"("DebugForceRefresh": true)");
    EXPECT_EQ(Text(Do(COLLECT_ALL_ACHIEVEMENTS, "").Loot), "");
    // Collecting all passes over this chapter, as the one before it is still unclaimed.
    EXPECT_EQ(Quest("chapter-2"), "2 ready");

    // 43,200 seconds are twelve hours, so this is the very start of Tuesday.
    Clock::Stop(MONDAY_NOON + 43'200);
    EXPECT_TRUE(Do(REFRESH_DAILY_ACHIEVEMENTS, "").AchievementInfo);
    EXPECT_EQ(Quest("roll-call") + ", " + Quest("study") + ", " + Quest("all-done"), "1 ready, 0, 1");
    Do(COLLECT_ACHIEVEMENT, Naming("roll-call"));
    Clock::Stop(MONDAY_NOON + 3 * 86'400);
    SignIn();
    EXPECT_EQ(Quest("roll-call"), "1 ready");
    // Unlike the dailies, this goal keeps adding up: Monday, Tuesday and Thursday make 3, and the
    // Wednesday without a call adds nothing.
    EXPECT_EQ(Me().AchievementInfo->Achievements.Find("errands")->Progress[7], 3);
}
