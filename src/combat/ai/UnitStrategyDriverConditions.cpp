/*
 * Answers whether a unit's present circumstances allow an ability, by testing a list of conditions
 * that must all hold. CheckAbilityUsageConditions puts each one to Holds, which reads the unit's
 * form, stats and buffs, or asks the unit, hazard and encounter managers. When the caller wants a
 * reason, WhyNot puts the failed condition into words by measuring it again. Nothing is cached or
 * changed, so each answer fits the moment of the call.
 */
#include "battle/encounters/EncounterManager.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/Hazard.h"
#include "combat/abilities/HazardManager.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/units/UnitManager.h"
#include "engine/base/MemberName.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/HazardData.h"
#include "services/ServiceLocator.h"

// Without a kind in `_unitData`, every living unit of the affiliation within range counts. With
// one, a unit must also be of exactly that data and summoned by this unit, so another summoner's
// creatures of the same kind are left out.
static int CountInRange(const AbilityUsageCondition& condition, const Unit& unit) {
    const UnitData* summonedKind = condition._unitData;
    return int(std::ranges::count_if(ServiceLocator::Get<UnitManager>()->Units(), [&](const Unit* other) {
        return other->IsAlive() && UnitManager::MatchesAffiliation(*other, unit, condition._targetAffiliation) &&
               (!summonedKind || (other->UnitData == summonedKind && UnitOrRemains(other->SummonedBy) == &unit)) &&
               AbilityUtils::TargetInRange(unit, *other, condition._range);
    }));
}

// Range and being alive are not tested here: who counts is left wholly to the condition's target
// filters.
static int CountTargets(const AbilityUsageCondition& condition, const Unit& unit) {
    return int(std::ranges::count_if(ServiceLocator::Get<UnitManager>()->Units(), [&](const Unit* other) {
        return UnitManager::ValidTargetForUnitAbility(*other, unit, condition._targetFilters.list);
    }));
}

// Both the data and the bearer must match, so the same aura attached to a neighbour does not
// count.
static bool HasAura(const HazardData* aura, const Unit& unit) {
    return std::ranges::any_of(ServiceLocator::Get<HazardManager>()->ActiveHazards(),
                               [&](auto& hazard) { return hazard->Data() == aura && hazard->AttachToTarget() == &unit; });
}

static bool Holds(const AbilityUsageCondition& condition, const Unit& unit) {
    switch (condition._conditionType) {
    case AbilityUsageConditionType::UnitForm: return unit.UnitForm == condition._formName;
    case AbilityUsageConditionType::Stat:
        // The unit's percentage is the left operand and the condition's the right, which WhyNot
        // keeps when it writes the comparison out.
        return ConditionUtility::ConditionCheck(condition._condition, unit.Stats.Stat(condition._stat)->Percentage(),
                                                condition._percentage);
    case AbilityUsageConditionType::NoUnitsInRange: return CountInRange(condition, unit) == 0;
    case AbilityUsageConditionType::TargetCount:
        return ConditionUtility::ConditionCheck(condition._condition, CountTargets(condition, unit), condition._targetCount);
    case AbilityUsageConditionType::DoesNotHaveBuff:
        return !unit.Buffs->HasBuff(condition._buffData, condition._checkMatchingSource ? &unit : nullptr);
    case AbilityUsageConditionType::DoesNotHaveAura: return !HasAura(condition._hazardData, unit);
    case AbilityUsageConditionType::EncounterParameter:
        // Only equality will do here; the condition's comparison operator plays no part.
        return ServiceLocator::Get<EncounterManager>()->GetCurrentEncounterParameter(condition._encounterParameter) ==
               condition._encounterParameterValue;
    }
    // Every case returns, so this is reached only by a type without one. A new type needs a case
    // here and in WhyNot, or asking about it throws.
    throw NotImplemented(condition._conditionType);
}

// Meant for a condition that has just failed: it tests nothing itself and would word a fulfilled
// one as a failure too.
static std::string WhyNot(const AbilityUsageCondition& condition, const Unit& unit) {
    const std::string comparison = MemberName(condition._condition);
    switch (condition._conditionType) {
    case AbilityUsageConditionType::UnitForm: return "wrong form (" + condition._formName + ")";
    case AbilityUsageConditionType::Stat:
        return Format("stat {0} failed: {1} {2} {3}", MemberName(condition._stat), unit.Stats.Stat(condition._stat)->Percentage(),
                      comparison, condition._percentage);
    case AbilityUsageConditionType::NoUnitsInRange:
        return Format("{0} in range {1}", CountInRange(condition, unit), condition._range);
    case AbilityUsageConditionType::TargetCount:
        return Format("target count for filters failed: {0} {1} {2}", CountTargets(condition, unit), comparison,
                      condition._targetCount);
    case AbilityUsageConditionType::DoesNotHaveBuff: return "unit has buff " + condition._buffData->_guid;
    case AbilityUsageConditionType::DoesNotHaveAura: return "unit has aura " + condition._hazardData->_guid;
    case AbilityUsageConditionType::EncounterParameter:
        return Format("encounter parameter {0} does not match {1}", condition._encounterParameter,
                      condition._encounterParameterValue);
    }
    throw NotImplemented(condition._conditionType);
}

bool UnitStrategyDriver::CheckAbilityUsageConditions(const std::vector<AbilityUsageCondition>& conditions, const ::Unit& unit,
                                                     std::string* reason) {
    auto fails = [&](const AbilityUsageCondition& condition) { return !Holds(condition, unit); };
    // Without a reason to give, the search can stop at the first failure. An empty list passes on
    // either path.
    if (!reason)
        return std::ranges::none_of(conditions, fails);
    // Searching from the back finds the last failure: if the first and third of three conditions
    // fail, the reason speaks of the third. On success the reason is emptied, so no older text
    // stays in the caller's string.
    const auto last = std::find_if(conditions.rbegin(), conditions.rend(), fails);
    *reason = last == conditions.rend() ? "" : WhyNot(*last, unit);
    return last == conditions.rend();
}

bool UnitStrategyDriver::CheckAbilityUsageConditions(const Ability& ability, const ::Unit& unit) {
    return CheckAbilityUsageConditions(ability.Conditions(), unit);
}
