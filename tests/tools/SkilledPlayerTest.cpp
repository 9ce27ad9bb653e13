/*
 * Plays whole battles and judges the skilled hand by their outcome, by the order in which units
 * fall and by the log. The fixture is itself a Fight, loaded with the records above it, and
 * BeginWith picks the hand and starts a battle that Finish then plays to its end. One fixture may
 * play several battles in a row, which two of the tests rely on.
 */
#include "combat/units/UnitManager.h"
#include "model/battle/BattleData.h"
#include "model/net/BattleResult.h"
#include "model/units/UnitData.h"
#include "tests/Test.h"
#include "tools/fight/Fight.h"

/// One who knows nothing but a blow all round him that kills, with a tell; and a healer behind those who shield her.
static const char* const RECORDS = R"([
  {"UnitData": "slammer", "_name": "Slammer", "_class": "slammer-stats", "_modelAsset": "world/enemies/Bonewalker", "_radius": 0.4,
    "_aiStrategy": "mob", "_optimalRange": 1.2, "_focusNearestTargetIfNoThreat": true},
  {"ClassData": "slammer-stats", "_hitPoints": "health-sturdy", "_physicalPower": "power-fair", "_moveSpeed": "pace-steady",
    "_aggroRating": "threat-usual", "_abilities": ["slam"]},
  {"AbilityData": "slam", "_castTime": 2, "_cooldown": 4, "_aimTargetCount": 1, "_aimTargetRange": 1.5,
    "_targetRequirements": [{"_type": "MatchesAfiiliation", "_targetAffiliation": "Enemy"}, {"_type": "IsAlive"}],
    "_abilityStartPayloads": [
      {"_abilityEffect": {"_effectValue": -100}, "_additionalTargeting": true,
        "_abilityTargeting": {"_targetType": "GroundPosFromSelf", "_shape": "Cone", "_coneAngle": 360, "_abilityRange": 3,
          "_tellRenderType": "Default",
          "_targetRequirements": [{"_type": "MatchesAfiiliation", "_targetAffiliation": "Enemy"}, {"_type": "IsAlive"}]}}]},
  {"BattleData": "slam-ground", "_scene": "world/scenes/CryptArena", "_squadSizes": [3],
    "_encounters": [
      [{"_actions": [{"_mapLocatorTag": "enemy", "_spawnUnits": [{"_unit": "slammer"}]}]},
       {"_triggerType": "OnEnemiesClear", "_actions": [{"_actionType": "EndEncounter"}]}]]},
  {"BattleData": "sickbay", "_scene": "world/scenes/CryptArena", "_squadSizes": [3],
    "_encounters": [
      [{"_actions": [
         {"_mapLocatorTag": "enemy", "_spawnUnits": [{"_unit": "bonewalker"}, {"_unit": "bonewalker"}, {"_unit": "bonewalker"}]},
         {"_mapLocatorTag": "enemy_flank", "_spawnUnits": [{"_unit": "hexer"}]}]},
       {"_triggerType": "OnEnemiesClear", "_actions": [{"_actionType": "EndEncounter"}]}]]}
])";

struct SkilledPlayerTest : testing::Test, Fight {
    SkilledPlayerTest()
        : Fight(RECORDS) {}
    void BeginWith(Hand hand, std::string_view battle) {
        // The hand is chosen before Begin, so that it plays from the first step. The three heroes
        // fit the squad size of 3 that the battles above ask for.
        PlayedBy = hand;
        Begin(Parameters(Get<BattleData>(battle), 1, {{"brannoc", 5}, {"durgan", 5}, {"corvin", 5}}));
    }
};

TEST_F(SkilledPlayerTest, LeavesEveryTellAndComesBackToWin) {
    BeginWith(Hand::Autoplay, "slam-ground");
    // The same battle under Autoplay is the measure: if that also earned three stars, the win
    // below would prove nothing about leaving the tell.
    EXPECT_NE(Finish().Result, BattleProgressState::Star3) << "the blow is no danger";
    BeginWith(Hand::Skilled, "slam-ground");
    EXPECT_EQ(Finish().Result, BattleProgressState::Star3) << LogText();
}

TEST_F(SkilledPlayerTest, KillsTheHealerFirst) {
    std::vector<std::string> fallen;
    // Added before the battle begins, so that the first death is not missed.
    Units->OnUnitDeath.AddListener([&](Unit* unit) { fallen.push_back(unit->UnitData->_guid); });
    BeginWith(Hand::Skilled, "sickbay");
    Finish();
    // Sickbay spawns three bonewalkers and one hexer, which makes four. The check has to stop the
    // test here, since front() on an empty list is undefined.
    ASSERT_EQ(fallen.size(), 4u);
    EXPECT_EQ(fallen.front(), "hexer");
}

TEST_F(SkilledPlayerTest, PlaysTheSameBattleAgainWhateverWasPlayedBefore) {
    // The second run follows the first on the same fixture, so anything left over from the first,
    // such as used random numbers, would show as a different log.
    auto play = [this] {
        BeginWith(Hand::Skilled, "mother-mires-kitchen");
        Finish();
        return LogText();
    };
    const std::string first = play();
    // Compared inside EXPECT_TRUE so that a failure does not print two whole logs.
    EXPECT_TRUE(play() == first);
}
