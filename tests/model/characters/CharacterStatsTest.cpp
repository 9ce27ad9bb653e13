/*
 * Checks the numbers shown for a character: stats from class, gear, tier, powerstones and buffs,
 * tier progress from shards, and power ratings of a character, a battle and a team. The fixture's
 * constructor sets up one character, ella, and an account with one powerstone on top of the
 * records in WORLD. Some tests change ella on the way, so the order of lines within them matters.
 */
#include "model/characters/CharacterStats.h"
#include "model/abilities/BuffData.h"
#include "model/account/UserAccount.h"
#include "model/battle/BattleData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ModInventory.h"
#include "model/net/BattleResult.h"
#include "model/units/UnitData.h"
#include "tests/model/RulesTest.h"

// The curve hundred has a value for level 1 alone, and level 10 still gives 100: the last value
// holds for higher keys. ClassSpecial on gear stands for the stat that the class names, here
// HealPower.
static const char* const WORLD = R"([
    {"GlobalsData": "globals", "_combatGlobals": "combat", "_characterShardCurve": "shards", "_characterTierBuffs": [["first"], ["second"]],
     "_powerRatingLevelMultiplier": {"10": 2}, "_powerRatingTierMultiplier": {"0": 0, "1": 10}, "_powerRatingAbilityLevelMultiplier": {"0": 1},
     "_powerRatingEquipmentMultiplier": {"Head": {"3": 2}}, "_powerRatingModTierMultiplier": {"2": 5}},
    {"CombatGlobalsData": "combat", "_defaultCastSpeed": 40, "_damageTypeRatingDefaultValue": 100},
    {"StatCurveData": "shards", "_values": {"1": 10, "2": 20, "5": 0}}, {"StatCurveData": "hundred", "_values": {"1": 100}},
    {"BuffData": "first", "_statModifiers": [{"StatType": "HitPoints", "Value": 7}, {"StatType": "ClassSpecial", "Value": 50}]},
    {"BuffData": "second", "_statModifiers": [{"StatType": "HitPoints", "Value": 9}]},
    {"BuffData": "vigor", "_statModifiers": [{"StatType": "HitPoints", "ModifierType": "Multiplicative", "Value": 1.5}]},
    {"EquipmentData": "hood", "_equipmentTier": 3, "_statModifiers": [{"StatType": "HitPoints", "Value": 20.9}, {"StatType": "ClassSpecial", "Value": 1}]},
    {"EquipmentData": "robe", "_equipmentTier": 3, "_statModifiers": [
        {"StatType": "HealPower", "ModifierType": "Multiplicative", "Value": 1.2}, {"StatType": "HealPower", "ModifierType": "Multiplicative", "Value": 1.1}]},
    {"ModGlobalsData": "stones", "_modBoardCharacterLevelRequirements": [1, 5, 20]},
    {"ModData": "chip", "_tier": 1}, {"ModData": "ruby", "_tier": 2,
     "_primaryStatModifiers": {"HitPoints": [{"_statModifier": {"StatType": "HitPoints", "Value": 30}}]}},
    {"ModBoardData": "board"},
    {"AbilityData": "mend"}, {"AbilityData": "rise"}, {"AbilityData": "glow"}, {"AbilityData": "halo"},
    {"CharacterClassData": "priest", "_hitPoints": "hundred", "_healPower": "hundred", "_shieldPoints": "hundred", "_classSpecialStat": "HealPower",
     "_activeAbility": {"_ability": "mend"}, "_epicAbility": {"_ability": "rise", "_minTier": 9},
     "_unlockableAbilities": [{"_ability": "glow", "_minTier": 1}, {"_ability": "rise", "_minTier": 2}], "_unlockableSpawnAbilities": [{"_ability": "halo"}]},
    {"UnitData": "ella", "_class": "priest", "_modBoards": ["board"]}, {"UnitData": "wolf"},
    {"BattleData": "cave", "_squadSizes": [3, 2], "_recommendedCharacterLevel": 10, "_recommendedCharacterTier": 1, "_recommendedGearTier": 3,
     "_reccomendedAbilityLevel": 1, "_reccomendedModTier": 2}
])";

struct CharacterStatsTest : RulesTest {
    CharacterStatsTest()
        : RulesTest(WORLD) {
        auto ruby = std::make_shared<Mod>();
        ruby->ModId = 4;
        ruby->ModDataId = "ruby";
        account.Mods.Edit().AllMods.push_back(ruby);
        ella.UnitDataID = "ella";
        ella.CurrentLevel = 10;
        ella.CurrentTier = 1;
        ella.Equipment[EquipmentSlotType::Head] = "hood";
        ella.Equipment[EquipmentSlotType::Body] = "robe";
        // No record has this id, and the stats expected below get nothing from it.
        ella.Equipment[EquipmentSlotType::Legs] = "lost";
        // 4 is the ModId of the ruby above, 0 an empty slot.
        ella.ModBoards["board"].EquippedMods = {4, 0};
        ella.AbilityUpgrades["mend"] = 2;
    }
    int WithGear(StatType stat, const std::vector<BuffData*>* buffs = nullptr) {
        return CharacterStats::GetStatValueWithEquipment(&ella, stat, 10, manager, buffs);
    }

    UserAccount account;
    Character ella;
};

TEST_F(CharacterStatsTest, GearThenBuffs) {
    std::vector<BuffData*> buffs{Get<BuffData>("vigor")};
    EXPECT_EQ(WithGear(StatType::HitPoints), 120);
    // Gear is cut to a whole number before the buffs: 100 + 20.9 becomes 120, and 1.5 times that
    // is 180. Without the cut it would be 181.
    EXPECT_EQ(WithGear(StatType::HitPoints, &buffs), 180);
    // The robe's 1.2 and 1.1 add their shares; multiplied together they would make 1.32.
    EXPECT_EQ(WithGear(StatType::HealPower), 131) << "1.3 times 100, and 1 for the class's special stat";
    // Cast speed and the damage rating come from the combat globals, not the class. ShieldPoints
    // is 0 although the class names a curve for it, and PhysicalPower is 0 as it names none.
    for (auto [stat, value] : {std::pair(StatType::ShieldPoints, 0),
                               {StatType::CastSpeed, 40},
                               {StatType::ClassSpecial, 100},
                               {StatType::AoEDamageRecieveMultiplierRating, 100},
                               {StatType::PhysicalPower, 0}})
        EXPECT_EQ(CharacterStats::GetBaseValueForStat(&ella, stat, 10), value) << int(stat);
}

TEST_F(CharacterStatsTest, OnlyCharactersHaveStatsToShow) {
    // wolf is a unit without a class, lost is no unit at all. Both throw, and lost also leaves the
    // error taken below.
    for (const char* unit : {"wolf", "lost"}) {
        ella.UnitDataID = unit;
        EXPECT_THROW(WithGear(StatType::HitPoints), std::invalid_argument) << unit;
        EXPECT_THROW(CharacterStats::GetBaseValueForStat(&ella, StatType::HitPoints, 1), std::invalid_argument) << unit;
    }
    EXPECT_TRUE(TookError("lost"));
}

TEST_F(CharacterStatsTest, TierAndPowerstonesAddToAValue) {
    // The result is the amount to add, not the sum. Tier 1 gets the first list of buffs without
    // the second, and tier 0 gets the same.
    EXPECT_EQ(CharacterStats::GetStatsFromTier(&ella, StatType::HitPoints, 120, manager), 7);
    // Unlike on gear, ClassSpecial in a tier buff isn't passed on to HealPower, so its 50 is left
    // out.
    EXPECT_EQ(CharacterStats::GetStatsFromTier(&ella, StatType::HealPower, 131, manager), 0);
    ella.CurrentTier = 0;
    EXPECT_EQ(CharacterStats::GetStatsFromTier(&ella, StatType::HitPoints, 120, manager), 7);
    EXPECT_EQ(CharacterStats::GetStatsFromMods(&ella, StatType::HitPoints, 120, manager, *account.Mods), 30);
}

TEST_F(CharacterStatsTest, ShardsRaiseTiers) {
    // 35 shards pay 10 for tier 2 and 20 for tier 3 and leave 5. Tiers 3 and 4 aren't in the curve
    // and cost 20 like tier 2, so 100 from tier 3 pays 40; the 0 at tier 5 ends the climb and 60
    // stay.
    for (auto [earned, from, tier, left] : {std::tuple(35, 1, 3, 5), {9, 1, 1, 9}, {0, 1, 1, 0}, {100, 3, 5, 60}}) {
        int rest = -1;
        EXPECT_EQ(CharacterStats::DetermineTierProgressFromShards(earned, from, rest), tier);
        EXPECT_EQ(rest, left);
    }
}

TEST_F(CharacterStatsTest, PowerRating) {
    // Percent: 10 by tier, 2 * 3 by the hood, 5 by the ruby. 20 by level, abilities 3 + 1 + 1 + 1.
    EXPECT_EQ(CharacterUtils::CalculatePowerLevel(&ella, account, manager), 31);
    // 25 times 1.21 is 30.25. The robe is of tier 3 like the hood, but Body has no multiplier, so
    // it adds nothing.
    EXPECT_EQ(CharacterUtils::CalculatePowerLevel(&ella, account, manager, true), 30) << "without the epic ability";
    EXPECT_EQ(CharacterUtils::CalculatePowerLevel(&ella, nullptr, manager), 30) << "1.16 times 26";
    EXPECT_EQ(CharacterUtils::CalcualtePowerLevel(10, 0, 0, nullptr, nullptr, manager), 20);
    EXPECT_EQ(CharacterUtils::CalcualtePowerLevel(10, 1, 0, nullptr, nullptr, manager), 22);
    // A locked character rates 0 unless it is an NPC.
    ella.IsUnlocked = false;
    EXPECT_EQ(CharacterUtils::CalculatePowerLevel(&ella, account, manager), 0);
    ella.IsNPC = true;
    EXPECT_EQ(CharacterUtils::CalculatePowerLevel(&ella, account, manager), 31);
    ella.UnitDataID = "nobody";
    EXPECT_THROW(CharacterUtils::CalculatePowerLevel(&ella, account, manager), std::invalid_argument);

    BattleData& cave = *Get<BattleData>("cave");
    // The rating is cut for one character before it is multiplied: 30.24 becomes 30 and gives 150,
    // not 151. Below, 27.84 becomes 27.
    EXPECT_EQ(CharacterUtils::CalculateReccomendedPowerLevel(&cave, manager), 150) << "1.26 times 24, for each of 5";
    cave._reccomendedModTier = 0;
    EXPECT_EQ(CharacterUtils::CalculateReccomendedPowerLevel(&cave, manager), 135) << "1.16 times 24";
}

TEST_F(CharacterStatsTest, TeamsWithoutTheirPowerstones) {
    BattleResult result;
    result.CharacterResults.resize(3);
    // The first two share one copy of ella, and the second has its mods listed beside it. The
    // third has no character and adds nothing, so the team has 30 without mods and 31 with them.
    result.CharacterResults[0].Character = result.CharacterResults[1].Character = std::make_shared<Character>(Cloned(ella));
    result.CharacterResults[1].EquippedMods = account.Mods->AllMods;
    EXPECT_EQ(CharacterStats::CalculateTeamPowerRating(result), 61);
    EXPECT_TRUE(TookError("missing mod data for PLAYER character in battle result"));
    // TookError removes what it finds, so this shows that the first character left the one error
    // of this kind.
    EXPECT_FALSE(TookError("missing mod data"));
    EXPECT_EQ(CharacterStats::CalculateEnemyTeamPowerRating(result), 0);
}
