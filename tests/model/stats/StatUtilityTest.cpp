/*
 * Checks the arithmetic behind character stats: combining modifiers, rounding in stages, weighted
 * draws, damage tags, and the best damage of an ability and of a whole character. The later tests
 * build on the earlier rules, since a character's best damage runs from class curve through
 * equipment and buffs to the payloads of its abilities. The JSON world supplies all of these, and
 * the fixture adds helpers that build modifier lists and keep their contents alive.
 */
#include "model/stats/StatUtility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleResult.h"
#include "model/stats/StatCurveData.h"
#include "tests/model/RulesTest.h"

// Several entries lead back to themselves: "wound" applies "wound", "arrow" fires "arrow", and
// "leap" and "land" use each other. They prove that the damage search ends. Effects worth 50 or 99
// sit where the search must not count them, so that a wrong pick stands out in the result.
static const char* const WORLD = R"([
    {"GlobalsData": "globals", "_combatGlobals": "combat", "_characterTierBuffs": [["training"]]},
    {"CombatGlobalsData": "combat", "_critPowerDivider": 100, "_leechRatingDivider": 200, "_damageTypeRatingDefaultValue": 100,
     "_damageTypeRatingDivider": 100},
    {"StatCurveData": "ten", "_values": {"1": 10}}, {"StatCurveData": "thirty", "_values": {"1": 30}},
    {"StatCurveData": "steps", "_values": {"1": 100, "10": 200}},
    {"BuffData": "training", "_statModifiers": [{"StatType": "MagicalPower", "ModifierType": "Multiplicative", "Value": 2}]},
    {"BuffData": "hex", "_statModifiers": [{"StatType": "MagicalPower", "Value": -10}]},
    {"EquipmentData": "staff", "_statModifiers": [{"StatType": "MagicalPower", "Value": 5}]},

    {"AbilityData": "hit", "_abilityEndPayloads": [{"_abilityEffect": {"_effectValue": -2}}]},
    {"AbilityData": "fixed", "_abilityTickPayloads": [{"_abilityEffect": {"_calculationType": "FixedAmount", "_effectValue": -120}}]},
    {"AbilityData": "mana", "_abilityStartPayloads": [
        {"_abilityEffect": {"_statType": "ManaPoints", "_calculationType": "FixedAmount", "_effectValue": 500}}]},
    {"AbilityData": "heal", "_abilityStartPayloads": [{"_abilityEffect": {"_calculationType": "HealPower", "_effectValue": 3}}]},
    {"AbilityData": "poison", "_abilityStartPayloads": [{"_abilityEffect": {"_effectType": "Buff", "_buffs": {"list": ["venom"]}}}]},
    {"BuffData": "venom", "_overrideDamageTags": ["DoT"], "_startEffects": [{"_effectValue": 99}], "_tickEffects": [{"_effectValue": 1}]},
    {"AbilityData": "bleed", "_abilityStartPayloads": [{"_abilityEffect": {"_effectType": "Buff", "_buffs": {"list": ["wound"]}}}]},
    {"BuffData": "wound", "_tickEffects": [{"_effectType": "Buff", "_buffs": {"list": ["wound"]}}, {"_effectValue": 1}]},
    {"AbilityData": "shoot", "_abilityStartPayloads": [{"_abilityEffect": {"_effectType": "Projectile", "_projectiles": {"list": ["arrow"]}}}]},
    {"ProjectileData": "arrow", "_tickPayloads": [{"_abilityEffect": {"_effectValue": 50}}], "_payloads": [
        {"_abilityEffect": {"_effectType": "Projectile", "_projectiles": {"list": ["arrow"]}}}, {"_abilityEffect": {"_effectValue": 1}}]},
    {"AbilityData": "ignite", "_abilityStartPayloads": [{"_abilityEffect": {"_effectType": "Hazard", "_hazards": {"list": ["fire"]}}}]},
    {"HazardData": "fire", "_enterEffects": [{"_effectValue": 50}], "_endEffects": [{"_effectValue": 1}]},
    {"AbilityData": "leap", "_abilityStartPayloads": [{"_abilityEffect": {"_effectType": "MoveToAimingTarget", "_chainAbility": "land"}}]},
    {"AbilityData": "land", "_abilityStartPayloads": [{"_abilityEffect": {"_effectType": "UseAbility", "_chainAbility": "leap"}},
                                                      {"_abilityEffect": {"_effectValue": 1}}]},

    {"AbilityData": "bolt", "_targetRequirements": [{}, {"_type": "MatchesAfiiliation", "_targetAffiliation": "Enemy"}],
     "_abilityStartPayloads": [{"_abilityEffect": {"_calculationType": "MagicalDamage", "_effectValue": 1}}]},
    {"AbilityData": "storm", "_targetRequirements": [{"_type": "MatchesAfiiliation", "_targetAffiliation": "Enemy"}],
     "_abilityStartPayloads": [{"_abilityEffect": {"_calculationType": "MagicalDamage", "_effectValue": 10}}]},
    {"AbilityData": "bless", "_targetRequirements": [{"_type": "MatchesAfiiliation"}, {"_type": "MatchesAfiiliation", "_targetAffiliation": "Enemy"}],
     "_abilityStartPayloads": [{"_abilityEffect": {"_calculationType": "FixedAmount", "_effectValue": 9999}}]},
    {"CharacterClassData": "mage", "_physicalPower": "ten", "_magicPower": "thirty", "_hitPoints": "steps", "_classSpecialStat": "PhysicalPower",
     "_activeAbility": {"_ability": "bolt", "_levelData": [{"_statValueDelta": 1.5}, {"_statValueDelta": 2}]},
     "_epicAbility": {"_ability": "storm", "_minTier": 2}, "_unlockableAbilities": [{"_ability": "bless"}]}
])";

struct StatUtilityTest : RulesTest {
    StatUtilityTest()
        : RulesTest(WORLD) {}
    // The returned list holds plain pointers; the modifiers themselves belong to the fixture and
    // live until the test ends.
    StatModifiers Make(StatType stat, StatModifierType type, std::initializer_list<float> values) {
        StatModifiers list;
        for (float value : values)
            list.push_back(made.emplace_back(std::make_unique<StatModifier>(stat, type, value)).get());
        return list;
    }
    StatModifiers Factors(StatType stat, std::initializer_list<float> values) {
        return Make(stat, StatModifierType::Multiplicative, values);
    }

    // Holding each modifier by unique_ptr keeps its address fixed when the vector grows, so lists
    // handed out earlier stay valid.
    std::vector<std::unique_ptr<StatModifier>> made;
    // Members are set up after the RulesTest base, so the world is already loaded when these look
    // into it.
    const CombatGlobalsData& combat = *Get<CombatGlobalsData>("combat");
    const CharacterClassData* mage = Get<CharacterClassData>("mage");
};

TEST_F(StatUtilityTest, FactorsAddUpAndFractionsDrop) {
    // Factors add their distances from 1: two of 1.5 make 2, not 2.25. Their sum stops at 0 before
    // amounts are added, so 0.5 and 0.4 on 100 leave 0, and + 30 gives 30 rather than 20.
    // Fractions are dropped, 10.5 giving 10, and the result is kept between 0 and the largest int.
    struct {
        int base;
        std::initializer_list<float> factors, amounts;
        int value;
    } table[] = {
        {7, {1.5f}, {}, 10}, {100, {1.5f, 1.5f}, {}, 200},      {100, {0.5f, 0.4f}, {30}, 30},       {0, {}, {2.9f, -1.9f}, 1},
        {20, {}, {-50}, 0},  {2147483647, {2}, {}, 2147483647}, {100, {}, {3e9f, 3e9f}, 2147483647},
    };
    for (auto& row : table)
        EXPECT_EQ(StatUtility::CalculateMaxWithModifiers(row.base, Factors(StatType::HitPoints, row.factors),
                                                         Make(StatType::HitPoints, StatModifierType::Additive, row.amounts)),
                  row.value);
}

TEST_F(StatUtilityTest, EachStageRoundsDown) {
    StatModifiers once = Factors(StatType::PhysicalPower, {1.15f}), twice = Factors(StatType::PhysicalPower, {1.15f, 1.15f});
    // Each list is a stage with its own rounding: 10 * 1.15 gives 11, and 11 * 1.15 gives 12. Both
    // factors in one stage make 1.3 and give 13.
    EXPECT_EQ(StatUtility::CalculateStat(StatType::PhysicalPower, mage, 5, once, once, {}, 999), 12);
    EXPECT_EQ(StatUtility::CalculateStat(StatType::PhysicalPower, mage, 5, twice, {}, {}, 999), 13);
    StatModifiers special = Factors(StatType::ClassSpecial, {2});
    // ClassSpecial modifiers act on the stat the class names as special, PhysicalPower for the
    // mage, and leave MagicalPower alone.
    EXPECT_EQ(StatUtility::CalculateStat(StatType::PhysicalPower, mage, 5, {}, {}, special, 0), 20);
    EXPECT_EQ(StatUtility::CalculateStat(StatType::MagicalPower, mage, 5, {}, {}, special, 0), 30);
    EXPECT_EQ(StatUtility::CalculateStat(StatType::HealPower, mage, 5, {}, {}, {}, 999), 0) << "the class has no curve for it";
    // For hit points the last argument is the base, although the class has a curve; for the other
    // stats that argument is ignored.
    EXPECT_EQ(StatUtility::CalculateStat(StatType::HitPoints, mage, 5, {}, {}, {}, 999), 999) << "not from the class here";
    // Crit adds its share to a full hit, 1 + 50 / 100, whereas leech is the bare share, 50 / 200.
    EXPECT_EQ(StatUtility::CalculateCritMultiplier(50, *manager.Globals()), 1.5f);
    EXPECT_EQ(StatUtility::CalculateLeechMultiplier(50, *manager.Globals()), 0.25f);
}

TEST_F(StatUtilityTest, ModifiersAreDrawnByWeight) {
    StatModifierWeightedList list;
    for (int weight : {1, 0, 3})
        list.List.emplace_back()._weight = weight;
    // Of a total weight of 4 the first entry owns the draws below 0.25, so 0.24 still hits it. The
    // entry of weight 0 is passed over.
    Random::Default() = Random(1);  // draws 0.24, 0.11, 0.46, 0.77, 0.65
    for (int index : {0, 0, 2, 2, 2})
        EXPECT_EQ(list.RollWeightedModifier(), index);
    // An empty list also answers 0, so the result is no proof that such an entry exists.
    EXPECT_EQ(StatModifierWeightedList().RollWeightedModifier(), 0);
}

TEST_F(StatUtilityTest, DamageTagsAddTheirRatings) {
    std::vector<DamageTags> tags{DamageTags::Melee, DamageTags::AoE};
    StatTypeIntDictionary stats{{StatType::MeleeDamageMultiplierRating, 120}};
    // AoE has no rating in the stats yet and changes nothing, rather than counting as 0.
    EXPECT_EQ(StatUtility::GetDamageTypeMultiplier(tags, combat, stats), 1.2f);
    stats[StatType::AoEDamageMultiplierRating] = 150;
    // Bonuses over the default of 100 are added, 0.2 + 0.5, not multiplied, which would give 1.8.
    EXPECT_EQ(StatUtility::GetDamageTypeMultiplier(tags, combat, stats), 1.7f);
    EXPECT_EQ(StatUtility::GetDamageTypeMultiplier({}, combat, stats), 1);
}

TEST_F(StatUtilityTest, BestHitOfAnAbility) {
    StatTypeIntDictionary stats{{StatType::PhysicalPower, 100},
                                {StatType::HealPower, 10},
                                {StatType::MeleeDamageMultiplierRating, 200},
                                {StatType::BuffDamageMultiplierRating, 300}};
    // Of melee abilities, so twice as much, unless something has tags of its own.
    for (auto [ability, damage] : {std::pair("hit", 400),
                                   {"fixed", 120},
                                   {"mana", 0},
                                   {"heal", 30},
                                   {"poison", 300},
                                   {"bleed", 200},
                                   {"shoot", 200},
                                   {"ignite", 200},
                                   {"leap", 200}})
        EXPECT_EQ(StatUtility::GetTheoreticalDamageForAbility(*Get<AbilityData>(ability), 1, stats, 0, 0, 1, {DamageTags::Melee},
                                                              combat),
                  float(damage))
            << ability;
    const AbilityData& hit = *Get<AbilityData>("hit");
    const EffectData& effect = *hit._abilityEndPayloads[0]._abilityEffect;
    // The level factor multiplies the effect value before the bonus is added: (2 * 1.5 + 0.5) *
    // 100 * 1.5 = 525.
    EXPECT_EQ(StatUtility::GetTheoreticalDamageForPayload(hit, effect, 1.5f, stats, 0.5f, 0, 1.5f, {}, combat), 525);
    const EffectData& chained = *Get<AbilityData>("land")->_abilityStartPayloads[0]._abilityEffect;
    EXPECT_EQ(StatUtility::GetTheoreticalDamageForPayload(*Get<AbilityData>("leap"), chained, 1, stats, 0, 0, 1, {}, combat), 0)
        << "it leads back to itself";
}

TEST_F(StatUtilityTest, BestHitOfACharacter) {
    Character anna;
    // At tier 1 "storm" is out of reach because of its _minTier, though it would hit far harder
    // than "bolt". "bless" with 9999 must stay out as well; its first affiliation requirement does
    // not name the enemy, as that of "bolt" does.
    anna.CurrentTier = 1;
    anna.AbilityUpgrades["bolt"] = 2;
    anna.Equipment[EquipmentSlotType::Weapon] = "staff";
    // An id without data is reported and skipped; the other equipment still counts.
    anna.Equipment[EquipmentSlotType::Head] = "lost";
    std::vector<BuffUsageInfo> received(1);
    received[0].BuffId = "hex";
    // (30 + 5) * 2 of power, twice by the ability's level
    EXPECT_EQ(StatUtility::GetBestDamageForCharacter(anna, *mage, nullptr, &received, manager), 140);
    EXPECT_TRUE(TookError("No data for guid lost"));
    // The override replaces the buff's own value, and received buffs come after the factor: 35 * 2
    // + 5 = 75, doubled by the ability level.
    received[0].OverrideVal = 5;
    EXPECT_EQ(StatUtility::GetBestDamageForCharacter(anna, *mage, nullptr, &received, manager), 150);
    EXPECT_TRUE(TookError("No data for guid lost"));
    // Tiers count from 1, so tier 0 has no entry in _characterTierBuffs.
    anna.CurrentTier = 0;
    EXPECT_THROW(StatUtility::GetBestDamageForCharacter(anna, *mage, nullptr, nullptr, manager), std::out_of_range);
    // The missing equipment is reported even though the call throws, so equipment is read before
    // the tier buffs.
    EXPECT_TRUE(TookError("No data for guid lost"));
}
