/*
 * Checks how weighted buffs are drawn, how each gets a random restriction, and how both become
 * display text. WORLD supplies the weights and characters, while the fixture's seeded Random
 * supplies known draws, so the results can be worked out by hand. Each draw moves the sequence on,
 * so one call more or less changes what follows it.
 */
#include "model/abilities/BuffUtility.h"
#include "model/battle/BattleBuffRandomizerData.h"
#include "model/characters/CharacterClassData.h"
#include "model/units/FactionData.h"
#include "tests/model/RulesTest.h"

static const char* const WORLD = R"([
    {"GlobalsData": "globals", "_dailyDungeonDailyBuffRandomizer": "daily"},
    {"BuffData": "haste", "_displayName": "Haste"}, {"BuffData": "luck"}, {"BuffData": "might", "_displayName": "Might", "_displayDescription": "Hit harder"},
    {"BuffData": "thorns"},
    {"BattleBuffRandomizerData": "daily", "_battleBuffsList": [
        {"_buffDataReference": "haste", "_weight": 2.7}, {"_buffDataReference": "luck", "_weight": 0.9},
        {"_buffDataReference": "might", "_weight": 3.2, "_allowCategoryRestriction": false},
        {"_buffDataReference": "thorns", "_weight": 4, "_allowRoleRestriction": true}]},
    {"FactionData": "north", "_name": "North"}, {"FactionData": "south", "_name": "South"},
    {"ClassData": "beast"}, {"CharacterClassData": "rogue"}, {"CharacterClassData": "mage"}, {"CharacterClassData": "knight"},
    {"CharacterClassData": "monk", "_name": "Monk"},
    {"UnitData": "test", "_class": "rogue", "_isDebugCharacter": true}, {"UnitData": "wolf", "_class": "beast"},
    {"UnitData": "carl", "_class": "mage"}, {"UnitData": "anna", "_name": "Anna", "_class": "knight"}, {"UnitData": "bert", "_class": "knight"}
])";

struct BuffUtilityTest : RulesTest {
    BuffUtilityTest()
        : RulesTest(WORLD) {}
    // Can be bound here because the base constructor has already loaded WORLD.
    const BattleBuffRandomizerData& daily = *Get<BattleBuffRandomizerData>("daily");
    Random random{1};  // draws 0.24, 0.11, 0.46, 0.77, 0.65
};

TEST_F(BuffUtilityTest, PicksAndRestrictionsTakeTurns) {
    // Weights are cut to whole numbers: haste 2, luck 0, might 3, thorns 4, together 9. 0.24 * 9
    // gives 2, just past haste's 0 and 1, so might comes first. Without might 6 are left, and 0.11
    // * 6 gives 0, haste. Its restriction takes two draws, and the second, 0.77 * 6, gives 4.
    auto drawn = BuffUtility::GetRandomBuffsFromRandomizer(daily, 2, random);
    ASSERT_EQ(drawn.size(), 2u);
    EXPECT_EQ(drawn[0].BattleBuff._buffDataReference._guid, "might") << "2 of 9; its restriction draws nothing";
    EXPECT_EQ(BuffUtility::RestrictionToDisplayString(drawn[0].Restriction), "");
    EXPECT_EQ(drawn[1].BattleBuff._buffDataReference._guid, "haste") << "0 of 6";
    EXPECT_EQ(BuffUtility::RestrictionToDisplayString(drawn[1].Restriction), "[MediumMelee Only]") << "4 of 6";
    EXPECT_EQ(BuffUtility::GetRandomBuffsFromRandomizer(daily, 9, random).size(), 3u) << "luck has no whole weight";
    EXPECT_FALSE(BuffUtility::GetRandomBuffFromList({}, random));
    EXPECT_EQ(BuffUtility::ToDisplayString(BuffUtility::GetDailyDungeonDailyBuff(1)),
              "Might <color=#ffb84d></color>\nHit harder");
}

TEST_F(BuffUtilityTest, ClassesCountOncePerCharacter) {
    BattleBuff buff;
    buff._allowCategoryRestriction = false;
    buff._allowClassRestriction = true;
    // Uses up 0.24, so that 0.46 picks the class: 0.46 * 3 gives 1, a knight. Otherwise 0.11 would
    // pick, giving 0, the mage. Rogue is not among the choices because its only unit is a debug
    // character.
    random.Next(0, 1);
    EXPECT_EQ(BuffUtility::ChooseRandomRestriction(buff, random)._classRestriction._guid, "knight")
        << "1 of mage, knight, knight";
    buff._allowClassRestriction = false;
    buff._allowFactionRestriction = true;
    EXPECT_EQ(BuffUtility::ChooseRandomRestriction(buff, random)._factionRestrictions.at(0)._guid, "south");
}

// Restrictions pile up without being cleared, so each step shows which one wins: class over role,
// role over category and factions, factions over tier.
TEST_F(BuffUtilityTest, FirstRestrictionIsNamed) {
    CharacterRequirementData requirement;
    requirement._tierRestriction = 3;
    EXPECT_EQ(BuffUtility::RestrictionToDisplayString(requirement), "[Tier 3 Required]");
    requirement._factionRestrictions = {Get<FactionData>("north"), Get<FactionData>("south")};
    EXPECT_EQ(BuffUtility::RestrictionToDisplayString(requirement), "[North,South Only]");
    requirement._categoryRestriction = ClassCategoryType::HeavyMelee;
    requirement._roleRestriction = ClassRoleType::Support;
    EXPECT_EQ(BuffUtility::RestrictionToDisplayString(requirement), "[Support Only]");
    requirement._classRestriction = Get<CharacterClassData>("knight");
    EXPECT_EQ(BuffUtility::RestrictionToDisplayString(requirement), "[Anna Only]");
    requirement._classRestriction = Get<CharacterClassData>("monk");
    EXPECT_EQ(BuffUtility::RestrictionToDisplayString(requirement), "[Monk Only]") << "no unit has that class";
}
