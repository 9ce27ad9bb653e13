/*
 * Builds the set of stats a unit fights with. Init fills it from three sources: the curves of the
 * unit's class at the given level, the defaults of the combat globals, and the unit's own scale.
 * Both PopulateStat overloads end in the same map, which owns the stats. Stat() reads from it and
 * adds what is missing, but only once Init has run.
 */
#include "model/stats/StatSimulation.h"
#include "engine/base/MemberName.h"
#include "model/data/Records.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/stats/StatCurveData.h"
#include "model/units/ClassData.h"
#include "model/units/UnitData.h"
#include <stdexcept>

using enum StatType;

// These are the stats for which StatUtility::GetStatCurve has a case. One added here without a
// case there would get no curve and normally start at 0.
static constexpr StatType FROM_CLASS[] = {
    HitPoints,
    ManaPerSecond,
    ManaPoints,
    MoveSpeed,
    AggroRating,
    MagicalDefense,
    MagicalPower,
    PhysicalDefense,
    PhysicalPower,
    HealPower,
    CritChanceRating,
    CritDamageRating,
    BlockAmountRating,
    BlockChanceRating,
    PierceRating,
    ShieldPoints,
    DebuffPowerRating,
    DebuffResistRating,
    MagicalAttackMultiplier,
    MagicalDefenseMultiplier,
    PhysicalAttackMultiplier,
    PhysicalDefenseMultiplier,
};
// All of these start from the same default. Hazard damage has an entry for dealing but none for
// receiving, as StatType has no such value.
static constexpr StatType DAMAGE_TYPES[] = {
    BuffDamageMultiplierRating,
    CastDamageMultiplierRating,
    HazardDamageMultiplierRating,
    SummonDamageMultiplierRating,
    ProjectileDamageMultiplierRating,
    MeleeDamageMultiplierRating,
    AoEDamageMultiplierRating,
    BuffDamageRecieveMultiplierRating,
    CastDamageRecieveMultiplierRating,
    SummonDamageRecieveMultiplierRating,
    ProjectileDamageRecieveMultiplierRating,
    MeleeDamageRecieveMultiplierRating,
    AoEDamageRecieveMultiplierRating,
};

// Nothing is checked on the way, so the records and their globals must be loaded before Init.
static const CombatGlobalsData& CombatGlobals() { return *Records().Globals()->_combatGlobals; }

void StatSimulation::Init(const UnitData& unit, int level, bool isPlayerControlled) {
    // Lets Init run again: without it, the first stat from the class would already exist and
    // PopulateStat would throw. Pointers handed out earlier are invalid from here on.
    _stats.clear();
    if (const ClassData* unitClass = unit._class)
        for (StatType stat : FROM_CLASS)
            PopulateStat(stat, StatUtility::GetStatCurve(*unitClass, stat), level, isPlayerControlled);
    else
        Log::Error("unit {0} is missing class data, some stats will not be initiazlied", unit._name);

    const CombatGlobalsData& globals = CombatGlobals();
    // Goes to the overload that takes a number, which replaces an existing stat instead of
    // throwing.
    auto populate = [&](StatType stat, int amount) { PopulateStat(stat, amount, isPlayerControlled); };
    populate(AccuracyRating, globals._defaultAccuracyRating);
    populate(CastSpeed, globals._defaultCastSpeed);
    populate(StartingCooldownSpeed, globals._defaultStartingCooldownSpeedMultiplier);
    populate(SkillSpeed, globals._defaultSkillSpeed);
    populate(CooldownSpeed, globals._defaultCooldownSpeed);
    populate(ActiveAbilityCooldownSpeed, globals._defaultActiveAbilityCooldownSpeed);
    populate(HealRecieveRating, globals._defaultHealReceiveRating);
    populate(DamageRecievedRating, globals._defaultHealReceiveRating);
    populate(GlobalCoolDown, globals._defaultGlobalCooldownRating);
    populate(LeechRating, globals._defaultLeechRating);
    for (StatType stat : DAMAGE_TYPES)
        populate(stat, globals._damageTypeRatingDefaultValue);
    // Stats are whole numbers, so the scale is stored multiplied: with a divider of 100, a scale
    // of 1.5 becomes 150.
    populate(Scale, ToInt(unit._scale * globals._scaleStatDivider));

    // The enumeration has to be named, since a bare HitPoints would mean the member function.
    auto* hitPoints = _stats.Find(::StatType::HitPoints);
    // Without a class this stays null, even if Stat() later makes a HitPoints stat on request.
    _hitPoints = hitPoints ? hitPoints->get() : nullptr;
}

void StatSimulation::PopulateStat(StatType type, const StatCurveData* data, int level, bool isPlayerControlled) {
    if (_stats.Contains(type))
        throw std::invalid_argument("stat " + MemberName(type) + " already exists");
    // Without a curve a stat starts at 0, except the two defense multipliers, which take the
    // default rating of the damage types.
    int value = 0;
    if (data)
        value = data->Evaluate(level);
    else if (type == StatType::PhysicalDefenseMultiplier || type == StatType::MagicalDefenseMultiplier)
        value = CombatGlobals()._damageTypeRatingDefaultValue;
    PopulateStat(type, value, isPlayerControlled);
}

void StatSimulation::PopulateStat(StatType type, int defaultAmount, bool isPlayerControlled) {
    // The map holds pointers, so a Stat keeps its address while others are added. Replacing one
    // destroys the old object.
    _stats[type] = std::make_unique<::Stat>(type, defaultAmount, isPlayerControlled);
}

Stat* StatSimulation::Stat(StatType stat) {
    // After Init the map is never empty, as the defaults go in even for a unit without a class.
    // Current() and Max() use the result unchecked, so they need Init first.
    if (_stats.empty()) {
        Log::Error("Trying to get stat for uninitialized stat simulation");
        return nullptr;
    }
    // Covers stats that Init doesn't set, such as ClassSpecial. One made this way isn't marked as
    // player controlled.
    if (!_stats.Contains(stat))
        PopulateStat(stat, 0, false);
    return _stats.Find(stat)->get();
}
