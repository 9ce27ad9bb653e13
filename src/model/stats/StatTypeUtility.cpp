/*
 * Turns stats and their modifiers into text for the player. One table, SHOWN, holds the names,
 * short forms and percentage dividers, and the lookups go through Find.
 * GetStatModifierDisplayString puts the parts together: it picks the stat to name, gets its long
 * or short name, then formats the number according to the kind of modifier and stat. The dividers
 * are read from the combat globals at the time of the call, so the table itself holds no balance
 * numbers.
 */
#include "model/stats/StatTypeUtility.h"
#include "engine/base/MemberName.h"
#include "model/characters/CharacterClassData.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/stats/StatModifier.h"
#include <stdexcept>

namespace {

using Globals = CombatGlobalsData;

// One row of the table. Empty strings and a null divider are meaningful: each makes a lookup fall
// back or, for a missing short form, throw.
struct Shown {
    StatType stat;
    std::string_view name;        // empty: as the enumeration calls it
    std::string_view shorthand;   // empty: has none
    std::string_view aggregated;  // empty: the shorthand
    // A pointer to a member, so the table can be constant while the number comes from whichever
    // globals the caller passes.
    float Globals::* divider;     // none: no percentage
};

// Every value of StatType has a row. A new stat without one would show its enumeration name, count
// as no percentage and throw when its short form is asked for.
constexpr Shown SHOWN[] = {
    {StatType::HitPoints, "Hit Points", "HP", "", nullptr},
    {StatType::ManaPoints, "", "", "", nullptr},
    {StatType::PhysicalPower, "Attack", "PATK", "ATK", nullptr},
    {StatType::AggroRating, "Threat Generation", "AGG", "", nullptr},
    {StatType::ManaPerSecond, "", "", "", nullptr},
    {StatType::MoveSpeed, "Move Speed", "MOVE SPD", "", nullptr},
    {StatType::CooldownSpeed, "Cooldown Speed", "CD", "", &Globals::_cooldownSpeedDivider},
    {StatType::PhysicalDefense, "Defense", "PDEF", "DEF", nullptr},
    {StatType::MagicalPower, "Attack", "MATK", "ATK", nullptr},
    {StatType::HealPower, "Heal Power", "HEAL", "", nullptr},
    {StatType::CastSpeed, "Cast Speed", "CAST SPD", "", &Globals::_castSpeedDivider},
    {StatType::MagicalDefense, "Defense", "MDEF", "DEF", nullptr},
    {StatType::PierceRating, "", "PRC", "", nullptr},
    {StatType::AccuracyRating, "Accuracy", "ACC", "", &Globals::_accuracyRatingDivider},
    {StatType::BlockAmountRating, "Block Power", "BLK POW", "", &Globals::_blockAmountRatingDivider},
    {StatType::BlockChanceRating, "Block Chance", "BLK CHN", "", &Globals::_blockChanceRatingDivider},
    {StatType::CritChanceRating, "Crit Rating", "CRT RT", "", &Globals::_critRatingDivider},
    {StatType::CritDamageRating, "Crit Damage", "CRT POW", "", &Globals::_critPowerDivider},
    {StatType::HealRecieveRating, "Recovery Rating", "RCV", "", &Globals::_healReceiveDivider},
    {StatType::ShieldPoints, "Shields", "SHIELD", "", nullptr},
    {StatType::SkillSpeed, "Skill Speed", "SKILL SPD", "", &Globals::_castSpeedDivider},
    {StatType::ActiveAbilityCooldownSpeed, "Cooldown Speed", "CD", "", &Globals::_cooldownSpeedDivider},
    {StatType::ClassSpecial, "", "SPCL", "", nullptr},
    {StatType::DamageRecievedRating, "Vulnerability Rating", "", "", &Globals::_damageReceiveDivider},
    {StatType::LeechRating, "Leech", "LEECH", "", &Globals::_leechRatingDivider},
    {StatType::Scale, "", "", "", nullptr},
    {StatType::GlobalCoolDown, "GCD Speed", "GCD", "", &Globals::_globalCooldownRatingDivider},
    {StatType::CastDamageMultiplierRating, "Cast Damage", "CAST DMG", "", &Globals::_damageTypeRatingDivider},
    {StatType::BuffDamageMultiplierRating, "DoT Damage", "DOT DMG", "", &Globals::_damageTypeRatingDivider},
    {StatType::SummonDamageMultiplierRating, "Summon Damage", "SMN DMG", "", &Globals::_damageTypeRatingDivider},
    {StatType::ProjectileDamageMultiplierRating, "Projectile Damage", "RNG DMG", "", &Globals::_damageTypeRatingDivider},
    {StatType::HazardDamageMultiplierRating, "", "HAZ DMG", "", &Globals::_damageTypeRatingDivider},
    {StatType::MeleeDamageMultiplierRating, "Melee Damage", "MLE DMG", "", &Globals::_damageTypeRatingDivider},
    {StatType::AoEDamageMultiplierRating, "AoE Damage", "AOE DMG", "", &Globals::_damageTypeRatingDivider},
    {StatType::CastDamageRecieveMultiplierRating, "Cast DMG DEF", "CAST RES", "", &Globals::_damageTypeRatingDivider},
    {StatType::BuffDamageRecieveMultiplierRating, "DoT DMG DEF", "DOT RES", "", &Globals::_damageTypeRatingDivider},
    {StatType::SummonDamageRecieveMultiplierRating, "Summon DMG DEF", "SMN RES", "", &Globals::_damageTypeRatingDivider},
    {StatType::ProjectileDamageRecieveMultiplierRating, "Projectile DMG DEF", "RNG RES", "", &Globals::_damageTypeRatingDivider},
    {StatType::MeleeDamageRecieveMultiplierRating, "Melee DMG DEF", "MLE RES", "", &Globals::_damageTypeRatingDivider},
    {StatType::DebuffPowerRating, "Debuff Accuracy", "DEBUFF POW", "", &Globals::_debuffResistanceRatingDivider},
    {StatType::DebuffResistRating, "Debuff Resist", "RESIST", "", &Globals::_debuffResistanceRatingDivider},
    {StatType::StartingCooldownSpeed, "Starting Cooldown Speed", "", "", &Globals::_cooldownSpeedDivider},
    {StatType::AoEDamageRecieveMultiplierRating, "AoE DMG DEF", "AOE RES", "", &Globals::_damageTypeRatingDivider},
    {StatType::PhysicalAttackMultiplier, "Physical Power", "PHYS POW", "", nullptr},
    {StatType::PhysicalDefenseMultiplier, "Physical Armor", "PHYS AMR", "", nullptr},
    {StatType::MagicalAttackMultiplier, "Magical Power", "MAG POW", "", nullptr},
    {StatType::MagicalDefenseMultiplier, "Magical Armor", "MAG AMR", "", nullptr},
};

// Compares the stat instead of using it as an index: the enumeration skips 38, so rows after the
// gap don't sit at their own number.
const Shown* Find(StatType stat) {
    for (const Shown& shown : SHOWN)
        if (shown.stat == stat)
            return &shown;
    return nullptr;
}

bool IsDamageDealt(StatType stat) {
    // Relies on the numbering: the seven kinds of damage dealt run from 27 to 33 without a gap. A
    // new kind with a number elsewhere needs its own test.
    return stat >= StatType::CastDamageMultiplierRating && stat <= StatType::AoEDamageMultiplierRating;
}

bool IsDamageReceived(StatType stat) {
    // The range covers 34 to 39, where 38 is unused. Area damage is 43 and tested apart, because
    // 40 to 42 belong to the debuff ratings and the starting cooldown speed.
    return (stat >= StatType::CastDamageRecieveMultiplierRating && stat <= StatType::MeleeDamageRecieveMultiplierRating) ||
           stat == StatType::AoEDamageRecieveMultiplierRating;
}

}  // namespace

std::string StatTypeUtility::GetDisplayName(StatType type) {
    const Shown* shown = Find(type);
    return shown && !shown->name.empty() ? std::string(shown->name) : MemberName(type);
}

std::string StatTypeUtility::GetStatShorthand(StatType stat, bool aggregateDefPow) {
    const Shown* shown = Find(stat);
    // Mana points, mana per second, the vulnerability rating, scale and the starting cooldown
    // speed end up here. Callers that use short forms must keep these out or catch the exception.
    if (!shown || shown->shorthand.empty())
        throw std::logic_error(MemberName(stat));
    // Physical power gives "PATK", or "ATK" when aggregated, the same as magical power. A stat
    // without an aggregated form, such as "HP", keeps its short form either way.
    return std::string(aggregateDefPow && !shown->aggregated.empty() ? shown->aggregated : shown->shorthand);
}

bool StatTypeUtility::DisplayPercent(StatType stat, const CombatGlobalsData* globals, float* divider) {
    const Shown* shown = Find(stat);
    // The divider becomes 1 for a plain number, so a caller may divide without looking at the
    // result. The globals are only read for a percentage; the divider pointer must always be
    // valid.
    bool isPercent = shown && shown->divider;
    *divider = isPercent ? globals->*shown->divider : 1;
    return isPercent;
}

std::string StatTypeUtility::GetStatModifierDisplayString(const StatModifier* stat, const CombatGlobalsData* globals,
                                                          bool useShortHand, const CharacterClassData* classData) {
    if (!stat)
        return "";
    // Without a class, a modifier of the special stat keeps that stat's own name, which is "SPCL"
    // in short form.
    StatType named = stat->StatType == StatType::ClassSpecial && classData ? classData->_classSpecialStat : stat->StatType;
    // Short names are always aggregated here, so a bonus to physical and one to magical power both
    // read "ATK". A stat without a short form throws.
    std::string name = useShortHand ? GetStatShorthand(named, true) : GetDisplayName(named);
    float value = stat->Value;
    if (stat->ModifierType == StatModifierType::Multiplicative) {
        // A factor of 1.2 is a gain of 20 percent. Rounding is needed because 1.2 has no exact
        // float value, and the product lands just beside 20.
        int64_t percent = RoundToLong((value - 1) * 100);
        return Format("+{0}% {1}", value < 1 ? -percent : percent, name);
    }
    float divider;
    std::string amount;
    // The order matters: the damage stats have a divider in SHOWN too, so DisplayPercent would
    // accept them and their own branches would never be reached. Whatever has no divider is shown
    // as a plain number.
    if (IsDamageDealt(stat->StatType))
        amount = NumberText(value / globals->_damageReceiveDivider, "P0");
    else if (IsDamageReceived(stat->StatType))
        amount = NumberText(-value / globals->_damageTypeRatingDivider, "P0");
    else if (DisplayPercent(stat->StatType, globals, &divider))
        amount = NumberText(value / divider, "P0");
    else
        amount = NumberText(value, "N0");
    // A flat 25 on physical power reads "+25 Attack". Zero gets no plus.
    return (value > 0 ? "+" : "") + amount + " " + name;
}
