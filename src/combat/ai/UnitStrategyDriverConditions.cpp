#include "battle/encounters/EncounterManager.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/Hazard.h"
#include "combat/abilities/HazardManager.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/units/UnitManager.h"
#include "core/services/ServiceLocator.h"
#include "engine/base/MemberName.h"

static bool NoUnitsInRange(const AbilityUsageCondition& condition, const Unit& unit) {
    const UnitData* summonedKind = condition._unitData;
    return !ServiceLocator::Get<UnitManager>()->Units().FirstOrDefault([&](const Unit* other) {
        return other->IsAlive() && UnitManager::MatchesAffiliation(*other, unit, condition._targetAffiliation) &&
               (!summonedKind || (other->UnitData == summonedKind && UnitOrRemains(other->SummonedBy) == &unit)) &&
               AbilityUtils::TargetInRange(unit, *other, condition._range);
    });
}

static int CountTargets(const AbilityUsageCondition& condition, const Unit& unit) {
    return int(std::ranges::count_if(ServiceLocator::Get<UnitManager>()->Units(), [&](const Unit* other) {
        return UnitManager::ValidTargetForUnitAbility(*other, unit, condition._targetFilters.list);
    }));
}

static bool HasAura(const HazardData* aura, const Unit& unit) {
    return std::ranges::any_of(ServiceLocator::Get<HazardManager>()->ActiveHazards(),
                               [&](auto& hazard) { return hazard->Data() == aura && hazard->AttachToTarget() == &unit; });
}

static bool Holds(const AbilityUsageCondition& condition, const Unit& unit) {
    switch (condition._conditionType) {
    case AbilityUsageConditionType::UnitForm: return unit.UnitForm == condition._formName;
    case AbilityUsageConditionType::Stat:
        return ConditionUtility::ConditionCheck(condition._condition, unit.Stats.Stat(condition._stat)->Percentage(),
                                                condition._percentage);
    case AbilityUsageConditionType::NoUnitsInRange: return NoUnitsInRange(condition, unit);
    case AbilityUsageConditionType::TargetCount:
        return ConditionUtility::ConditionCheck(condition._condition, CountTargets(condition, unit), condition._targetCount);
    case AbilityUsageConditionType::DoesNotHaveBuff:
        return !unit.Buffs->HasBuff(condition._buffData, condition._checkMatchingSource ? &unit : nullptr);
    case AbilityUsageConditionType::DoesNotHaveAura: return !HasAura(condition._hazardData, unit);
    case AbilityUsageConditionType::EncounterParameter:
        return ServiceLocator::Get<EncounterManager>()->GetCurrentEncounterParameter(condition._encounterParameter) ==
               condition._encounterParameterValue;
    }
    throw NotImplemented(condition._conditionType);
}

bool UnitStrategyDriver::CheckAbilityUsageConditions(const std::vector<AbilityUsageCondition>& conditions, const ::Unit& unit) {
    return std::ranges::all_of(conditions, [&](const AbilityUsageCondition& condition) { return Holds(condition, unit); });
}

bool UnitStrategyDriver::CheckAbilityUsageConditions(const Ability& ability, const ::Unit& unit) {
    return CheckAbilityUsageConditions(ability.Conditions(), unit);
}
