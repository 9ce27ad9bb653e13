/*
 * Fights through a tower of three floors and checks what remains after each battle: the heroes'
 * health, the enemies' health, the open floor, the loot and the achievement. A battle is started,
 * which gives an id, and then reported under that id with stars and the fighters' health. Health
 * and won floors belong to one date, while the checkpoint reached is carried over to the next.
 */
#include "model/account/AchievementInfo.h"
#include "model/account/CloneTowerInfo.h"
#include "model/modes/CloneTowerUtility.h"
#include "model/net/BattleRequests.h"
#include "tests/server/CallerTest.h"

/// Three floors: Bob and Cid's likenesses, Cid's, Ann's.
struct TowerCallsTest : CallerTest {
    const CloneTowerInfo& Tower() { return *Me().CloneTowerInfo; }
    int Floor() { return CloneTowerUtility::GetCurrentFloorNumber(Tower()); }
    /// "ann 40, bob 0".
    std::string Wounds() {
        std::string text;
        for (auto& [hero, left] : Tower().TrackedCharacters)
            text += Format("{0}{1} {2}", text.empty() ? "" : ", ", hero, left.Health);
        return text;
    }
    /// Who fought and what is left of him, as "Character": health.
    static std::string Left(const char* list, const std::vector<std::pair<const char*, int>>& fighters) {
        // Alive follows from the health. For Ann with 40 the entry is {"Character": {"UnitDataID":
        // "ann"}, "Alive": true, "FinalHealth": 40}.
        std::string entries;
        for (auto& [unit, health] : fighters)
            entries += Format(R"({0}{{"Character": {{"UnitDataID": "{1}"}}, "Alive": {2}, "FinalHealth": {3}}})",
                              entries.empty() ? "" : ", ", unit, health > 0 ? "true" : "false", health);
        return Format(R"("{0}": [{1}])", list, entries);
    }
    std::string Climb(int stars, const std::string& results = Left("CharacterResults", {{"ann", 90}}),
                      const char* battle = "duel") {
        // Ann fights alone and leaves with 90 health unless told otherwise. No stars means a lost
        // battle.
        return Text(Do(BATTLE_COMPLETE, Report(Start(battle, R"("ann")"), battle, stars, results)).Loot);
    }
};

TEST_F(TowerCallsTest, WoundsStayWhateverBecameOfTheFightAndAWinPaysOnce) {
    EXPECT_EQ(Climb(0, Left("CharacterResults", {{"ann", 40}}) + ", " + Left("EnemyCharacterResults", {{"cid", 7}, {"bob", 0}})),
              "");
    EXPECT_EQ(Floor(), 1);
    EXPECT_EQ(Wounds(), "ann 40");
    // Reported as Cid and Bob, kept as Bob and Cid: the order is that of the floor's squad, not of
    // the report.
    const auto& left = Tower().FloorBattles[0]->BattleResult->EnemyCharacterResults;
    EXPECT_EQ(Format("{0} {1}, {2} {3}", left[0].Character->UnitDataID, left[0].FinalHealth, left[1].Character->UnitDataID,
                     left[1].FinalHealth),
              "bob 0, cid 7");

    // Three stars don't count after a forced quit, but the lost health does.
    EXPECT_EQ(Climb(3, Left("CharacterResults", {{"ann", 30}}) + R"(, "ForceQuit": true)"), "") << "who leaves hasn't won";
    EXPECT_EQ(Wounds(), "ann 30");
    EXPECT_EQ(Climb(1, Left("CharacterResults", {{"ann", 20}})), "iron 1");
    // Ann wins the second floor and falls in doing so: the win is paid, and the next start refuses
    // her.
    EXPECT_EQ(Climb(1, Left("CharacterResults", {{"ann", 0}})), "gems 20");
    EXPECT_EQ(Floor(), 3);
    EXPECT_EQ(Tower().CheckpointLevel, 2);

    auto start = [&](const char* battle, const char* hero) {
        return Refused(BATTLE_START, Format(R"("BattleData": {{"_guid": "{0}"}}, "Characters": ["{1}"])", battle, hero));
    };
    EXPECT_EQ(start("last-duel", "ann"), "403 That hero has fallen today");
    EXPECT_EQ(start("duel", "bob"), "403 That floor isn't open");
    // Bob may fight, though he was reported with 0 health in the first battle: that was his
    // likeness among the enemies.
    Do(BATTLE_COMPLETE, Report(Start("last-duel", R"("bob")"), "last-duel", 3, Left("CharacterResults", {{"bob", 5}})));
    EXPECT_EQ(start("last-duel", "bob"), "403 All floors are won today");
    const Achievement& climb = *Me().AchievementInfo->Achievements.Find("climb");
    // Five battles finished, three of them won, and no blitz.
    EXPECT_EQ(climb.Progress, (std::vector{5, 3, 0}));
}

TEST_F(TowerCallsTest, EachDateBeginsAnewAndABattleBelongsToTheDayOfItsStart) {
    Climb(3);
    // Started on Monday and reported a day later. The win is paid and raises the checkpoint to 2,
    // but the new day begins with floor 1 and no wounds.
    const std::string late = Start("duel", R"("ann")");
    Clock::Stop(MONDAY_NOON + 86'400);
    auto reply = Do(BATTLE_COMPLETE, Report(late, "duel", 3, Left("CharacterResults", {{"ann", 1}})));
    EXPECT_EQ(Text(reply.Loot), "gems 20") << "of the second floor";
    EXPECT_EQ(Floor(), 1) << "nobody has won or been wounded today";
    EXPECT_EQ(Wounds(), "");
    EXPECT_EQ(Tower().CheckpointLevel, 2);

    // Begun before the blitz, which then wins the same floor, so the report comes too late.
    const std::string begun = Start("duel", R"("ann")");
    // Wins the floors up to the checkpoint in one go, here the first and the second, with the loot
    // of both.
    EXPECT_EQ(Text(Do(BLITZ_CLONE_TOWER, "").Loot), "iron 1, gems 20");
    EXPECT_EQ(Refused(BATTLE_COMPLETE, Report(begun, "duel", 3)), "409 That floor wasn't fought for") << "it is won already";
    // The late win brings 20, the blitz costs 30 and its second floor brings 20 again: 110.
    EXPECT_EQ(Has("gems"), 100 + 20 - 30 + 20);
    EXPECT_EQ(Floor(), 3);
    EXPECT_EQ(Refused(BLITZ_CLONE_TOWER, ""), "403 You haven't come further yet");
    // Two battles finished, both won, and one blitz. The refused report isn't counted.
    EXPECT_EQ(Me().AchievementInfo->Achievements.Find("climb")->Progress, (std::vector{2, 2, 1}));
    EXPECT_EQ(Refused(REFRESH_CLONE_TOWER, R"("DebugForceRefresh": true)"), "403 That needs a developer's server");
}

TEST_F(TowerCallsTest, AnOldAccountGetsTheFloorsThatItLacks) {
    Climb(3);
    // Cuts off the third floor, as in an account from a time when the tower had two.
    Edit([](Caller& me) { me.Account.CloneTowerInfo.Edit().FloorBattles.resize(2); });
    Do(REFRESH_CLONE_TOWER, "");
    EXPECT_EQ(Tower().FloorBattles.size(), 3u);
    EXPECT_EQ(Tower().FloorBattles[2]->EnemySquads[0]._unitList[0]._unit._guid, "ann");
    // The refresh adds the floor without starting the day anew: the first floor is still won.
    EXPECT_EQ(Floor(), 2);
}
