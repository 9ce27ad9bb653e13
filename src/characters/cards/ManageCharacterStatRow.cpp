/*
 * Shows one stat as a total and its parts, with a name coloured by category. Init gathers the
 * numbers as integers, adds them up and sends each through FormatValue, which asks ShareOf whether
 * the stat is a rating to print as a percentage or a plain number. The first stat of the row
 * decides name, colour and format, also where two stats share the row. Whole values and bonuses
 * are formatted differently, so that the printed parts still add up to the printed total.
 */
#include "characters/cards/ManageCharacterStatRow.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterStats.h"
#include "model/data/StaticDataManager.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/stats/StatTypeUtility.h"
#include "ui/IfThere.h"

FIELDS(ManageCharacterStatRow, _statName, _totalValue, _baseValue, _equipBonus, _tierBonus, _modsBonus, _offensiveColor,
       _defensiveColor, _otherColor)

using enum StatType;

// The table is built on the first call and then shared, so callers may hold on to the reference.
// No row may be empty, since Init reads the first entry of the one it is given.
const std::vector<ManageCharacterStatRow::Stats>& ManageCharacterStatRow::StatsByRow() {
    // clang-format off
    static const std::vector<Stats> ROWS{
        {PhysicalPower, MagicalPower}, {HealPower}, {CritChanceRating}, {CritDamageRating}, {DebuffPowerRating}, {HitPoints},
        {MagicalDefense, PhysicalDefense}, {HealRecieveRating}, {DebuffResistRating}, {CooldownSpeed, ActiveAbilityCooldownSpeed},
        {GlobalCoolDown}, {CastSpeed}, {SkillSpeed}, {MoveSpeed}, {AggroRating}, {BlockChanceRating}, {BlockAmountRating},
        {AoEDamageMultiplierRating}, {MeleeDamageMultiplierRating}, {ProjectileDamageMultiplierRating},
        {CastDamageMultiplierRating}, {BuffDamageMultiplierRating}, {SummonDamageMultiplierRating},
        {AoEDamageRecieveMultiplierRating}, {MeleeDamageRecieveMultiplierRating}, {ProjectileDamageRecieveMultiplierRating},
        {CastDamageRecieveMultiplierRating}, {BuffDamageRecieveMultiplierRating}, {SummonDamageRecieveMultiplierRating},
        {PhysicalDefenseMultiplier}, {MagicalDefenseMultiplier}};
    // clang-format on
    return ROWS;
}

void ManageCharacterStatRow::Init(StaticDataManager& staticDataManager, const ModInventory& modInventory,
                                  const Character* character, const Stats& stats) {
    const StatType type = stats.front();
    // Starting from the lowest integer lets the first stat win the comparison even if its value is
    // negative.
    int value = std::numeric_limits<int>::min(), base = value;
    for (StatType stat : stats) {
        // For a row of two stats with 100 and 40 as base, and 120 and 45 with gear, value becomes
        // 120 and base 100, which leaves 20 as the gear bonus.
        value = std::max(value,
                         CharacterStats::GetStatValueWithEquipment(character, stat, character->CurrentLevel, staticDataManager));
        base = std::max(base, CharacterStats::GetBaseValueForStat(character, stat, character->CurrentLevel));
    }
    // Tier and mods are both worked out from the value with gear, and neither sees the other's
    // result, so their order doesn't matter.
    const int tier = CharacterStats::GetStatsFromTier(character, type, value, staticDataManager);
    const int mods = CharacterStats::GetStatsFromMods(character, type, value, staticDataManager, modInventory);
    auto text = [&](int number, bool isBase) { return FormatValue(staticDataManager, float(number), type, isBase); };
    ShowName(type);
    // If value is 120, tier 12 and mods 8, the total is 140, and the parts below it are 100, 20,
    // 12 and 8. Total and base are whole values and pass true; the bonuses pass false so that a
    // fixed offset isn't counted again in each of them.
    _totalValue->SetText(text(value + tier + mods, true));
    _baseValue->SetText(text(base, true));
    IfThere::SetText(_equipBonus, text(value - base, false));
    IfThere::SetText(_tierBonus, text(tier, false));
    IfThere::SetText(_modsBonus, text(mods, false));
}

void ManageCharacterStatRow::ShowName(StatType type) {
    _statName->SetText(StatTypeUtility::GetDisplayName(type));
    _statName->SetColor(GetTextColor(type));
}

// The test depends on the order of the enumerators in StatType: moving one, or adding one in
// between, changes which stats count as damage multipliers.
static bool MultipliesDamage(StatType type) { return type >= CastDamageMultiplierRating && type <= AoEDamageMultiplierRating; }

static bool MultipliesDamageReceived(StatType type) {
    // This range depends on the enumerator order too; the AoE stat is tested by itself beside it.
    return (type >= CastDamageRecieveMultiplierRating && type <= MeleeDamageRecieveMultiplierRating) ||
           type == AoEDamageRecieveMultiplierRating;
}

Color ManageCharacterStatRow::GetTextColor(StatType type) const {
    static const StatType OFFENSIVE[] = {PhysicalPower,
                                         MagicalPower,
                                         HealPower,
                                         CritChanceRating,
                                         CritDamageRating,
                                         DebuffPowerRating,
                                         PhysicalAttackMultiplier,
                                         MagicalAttackMultiplier};
    static const StatType OTHER[] = {AggroRating,
                                     MoveSpeed,
                                     CooldownSpeed,
                                     CastSpeed,
                                     AccuracyRating,
                                     SkillSpeed,
                                     ActiveAbilityCooldownSpeed,
                                     GlobalCoolDown,
                                     StartingCooldownSpeed};
    // Damage multipliers count as offensive without being listed. A stat found in neither list,
    // such as HitPoints, falls through to the defensive colour, and so would a newly added one.
    if (MultipliesDamage(type) || std::ranges::count(OFFENSIVE, type))
        return _offensiveColor;
    return std::ranges::count(OTHER, type) ? _otherColor : _defensiveColor;
}

/// Nothing for a stat that is no rating.
static std::optional<float> ShareOf(const CombatGlobalsData& globals, float number, StatType type, bool isBase) {
    if (MultipliesDamage(type))
        return number / globals._damageReceiveDivider;
    // A higher rating means less damage taken, hence the subtraction. If default and divider were
    // both 100, a base of 10 would give 0.9, a bonus of 20 would give -0.2 and a total of 30 would
    // give 0.7, so the parts still add up.
    if (MultipliesDamageReceived(type))
        return ((isBase ? float(globals._damageTypeRatingDefaultValue) : 0) - number) / globals._damageTypeRatingDivider;
    switch (type) {
    case CooldownSpeed:
    case ActiveAbilityCooldownSpeed:
    case StartingCooldownSpeed: return number / globals._cooldownSpeedDivider;
    case CastSpeed:
    case SkillSpeed: return number / globals._castSpeedDivider;
    case AccuracyRating: return number / globals._accuracyRatingDivider;
    case BlockAmountRating: return number / globals._blockAmountRatingDivider;
    case BlockChanceRating: return number / globals._blockChanceRatingDivider;
    case CritChanceRating: return number / globals._critRatingDivider;
    // Critical damage comes on top of the normal hit, so a whole value starts at 1. With a divider
    // of 100, a total of 50 gives 1.5, while a bonus of 50 gives 0.5.
    case CritDamageRating: return (isBase ? 1.f : 0.f) + number / globals._critPowerDivider;
    case HealRecieveRating: return number / globals._healReceiveDivider;
    case DamageRecievedRating: return number / globals._damageReceiveDivider;
    case LeechRating: return number / globals._leechRatingDivider;
    case GlobalCoolDown: return number / globals._globalCooldownRatingDivider;
    case DebuffPowerRating:
    case DebuffResistRating: return number / globals._debuffResistanceRatingDivider;
    // Stats such as HitPoints or MoveSpeed have no divider here; the empty result makes
    // FormatValue print the number itself.
    default: return {};
    }
}

std::string ManageCharacterStatRow::FormatValue(StaticDataManager& staticDataManager, float number, StatType type, bool isBase) {
    std::optional<float> share = ShareOf(*staticDataManager.Globals()->_combatGlobals, number, type, isBase);
    // A share is a fraction, so 0.25 is printed as 25 percent. Both formats leave out decimals.
    return share ? NumberText(*share, "P0") : NumberText(number, "N0");
}
