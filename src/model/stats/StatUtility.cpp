/*
 * Holds the arithmetic of stats. GetStatCurve finds the curve a class gives a stat, and
 * ApplyModifiers is the one formula for factors and amounts, which Stat uses as well.
 * CalculateStat works without a battle: it takes a starting value and sends it through equipment,
 * tier and buff modifiers in turn, each sorted by GetStatModifiers. The last functions turn
 * ratings into multipliers by the dividers of the combat globals. Nothing is stored.
 */
#include "model/stats/StatUtility.h"
#include "model/characters/CharacterClassData.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/stats/StatCurveData.h"

// Null means that the stat has no curve, either because it isn't listed or because the class
// leaves it unset. Callers must check.
StatCurveData* StatUtility::GetStatCurve(const ClassData& classData, StatType stat) {
    switch (stat) {
    case StatType::HitPoints: return classData._hitPoints;
    case StatType::ManaPoints: return classData._manaPoints;
    case StatType::ManaPerSecond: return classData._manaPerSecond;
    case StatType::PhysicalPower: return classData._physicalPower;
    case StatType::MagicalPower: return classData._magicPower;
    case StatType::HealPower: return classData._healPower;
    case StatType::MoveSpeed: return classData._moveSpeed;
    case StatType::PhysicalDefense: return classData._physicalDefense;
    case StatType::MagicalDefense: return classData._magicDefense;
    case StatType::PierceRating: return classData._pierceRating;
    case StatType::BlockAmountRating: return classData._blockAmountRating;
    case StatType::BlockChanceRating: return classData._blockChanceRating;
    case StatType::CritChanceRating: return classData._critChanceRating;
    case StatType::CritDamageRating: return classData._critDamageRating;
    case StatType::AggroRating: return classData._aggroRating;
    case StatType::ShieldPoints: return classData._shieldPoints;
    case StatType::DebuffPowerRating: return classData._debuffPowerRating;
    case StatType::DebuffResistRating: return classData._debuffResistanceRating;
    case StatType::PhysicalAttackMultiplier: return classData._physicalAttackMultiplier;
    case StatType::MagicalAttackMultiplier: return classData._magicalAttackMultiplier;
    case StatType::PhysicalDefenseMultiplier: return classData._physicalDefenseMultiplier;
    case StatType::MagicalDefenseMultiplier: return classData._magicalDefenseMultiplier;
    default: return nullptr;
    }
}

float StatUtility::ApplyModifiers(int baseValue, const StatModifiers& multiplicativeModifiers,
                                  const StatModifiers& additiveModifiers) {
    // Factors are summed by their distance from 1, so their order doesn't matter: 1.5 and 0.8 give
    // 1 + 0.5 - 0.2 = 1.3.
    float factor = 1;
    for (const StatModifier* modifier : multiplicativeModifiers)
        factor += modifier->Value - 1;
    // Each amount loses its fraction before it is added, so two of 1.5 give 2 and not 3.
    int64_t sum = 0;
    for (const StatModifier* modifier : additiveModifiers)
        sum += ToInt(modifier->Value);
    // Amounts come after the factor and aren't multiplied: a base of 100 with a factor of 1.3 and
    // 20 on top gives 150. Only the factor is kept from going below 0; large negative amounts can
    // still make the result negative, and callers deal with that.
    return std::max(0.0f, factor) * float(baseValue) + float(sum);
}

int StatUtility::CalculateMaxWithModifiers(int baseValue, const StatModifiers& multiplicativeModifiers,
                                           const StatModifiers& additiveModifiers) {
    return std::max(0, ToInt(ApplyModifiers(baseValue, multiplicativeModifiers, additiveModifiers)));
}

void StatUtility::GetStatModifiers(StatType stat, const CharacterClassData* classData, const StatModifiers& allMods,
                                   StatModifiers& multiplier, StatModifiers& add) {
    // The lists are cleared, not appended to, so a caller can reuse them. Neither may be the same
    // object as allMods, which would be emptied before it is read.
    multiplier.clear();
    add.clear();
    for (const StatModifier* modifier : allMods) {
        // A modifier of the special stat counts for the stat that the class names. The class is
        // only needed when there is such a modifier.
        StatType changed = modifier->StatType == StatType::ClassSpecial ? classData->_classSpecialStat : modifier->StatType;
        if (changed == stat)
            (modifier->ModifierType == StatModifierType::Multiplicative ? multiplier : add).push_back(modifier);
    }
}

// Tells for which stats CalculateStat ignores the default value and reads the class's curve.
// Others with a curve, such as HitPoints, must be passed in by the caller as the default.
static bool StartsFromClass(StatType stat) {
    switch (stat) {
    case StatType::PhysicalPower:
    case StatType::MagicalPower:
    case StatType::HealPower:
    case StatType::CritChanceRating:
    case StatType::CritDamageRating:
    case StatType::PhysicalAttackMultiplier:
    case StatType::MagicalAttackMultiplier: return true;
    default: return false;
    }
}

int StatUtility::CalculateStat(StatType stat, const CharacterClassData* classData, int level, const StatModifiers& equipMod,
                               const StatModifiers& tierMods, const StatModifiers& buffMods, int defaultValue) {
    int value = defaultValue;
    if (StartsFromClass(stat)) {
        const StatCurveData* curve = GetStatCurve(*classData, stat);
        // A class without this curve starts from 0, not from the default value.
        value = curve ? curve->Evaluate(level) : 0;
    }
    StatModifiers multiplier, add;
    // Each stage works on the whole-number result of the one before, never below 0, so factors
    // multiply across stages but add up within one. From 100, a factor of 1.5 from equipment and
    // another from tiers give 150, then 225; in one list they would give 200.
    for (const StatModifiers* stage : {&equipMod, &tierMods, &buffMods}) {
        GetStatModifiers(stat, classData, *stage, multiplier, add);
        value = CalculateMaxWithModifiers(value, multiplier, add);
    }
    return value;
}

float StatUtility::CalculateCritMultiplier(int critPower, const GlobalsData& globals) {
    // The 1 makes the rating a bonus on top of normal damage: with a divider of 1000, a crit power
    // of 500 gives 1.5, and 0 gives 1.
    return float(critPower) / globals._combatGlobals->_critPowerDivider + 1;
}

float StatUtility::CalculatePhysicalStatMultiplier(int physStat, const GlobalsData& globals) {
    // No 1 is added, unlike for crits: a stat equal to the divider gives 1, and a stat of 0 gives
    // 0.
    return float(physStat) / globals._combatGlobals->_damageTypeRatingDivider;
}

float StatUtility::CalculateMagicStatMultiplier(int magStat, const GlobalsData& globals) {
    return float(magStat) / globals._combatGlobals->_damageTypeRatingDivider;
}

float StatUtility::CalculateLeechMultiplier(int leechRating, const GlobalsData& globals) {
    // Gives a plain share: with a divider of 1000, a rating of 100 is 0.1, and without any rating
    // it is 0.
    return float(leechRating) / globals._combatGlobals->_leechRatingDivider;
}
