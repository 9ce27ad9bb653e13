#pragma once
#include "model/abilities/TargetingFilter.h"
#include "model/data/ConditionUtility.h"

ENUM(AbilityUsageConditionType, UnitForm, Stat, NoUnitsInRange, TargetCount, DoesNotHaveBuff, DoesNotHaveAura, EncounterParameter)

/// What must hold before an ability is used or an event runs. Each kind reads its own fields.
struct AbilityUsageCondition {
    RECORD(AbilityUsageCondition)
    AbilityUsageConditionType _conditionType = AbilityUsageConditionType::UnitForm;
    std::string _formName;                                           // UnitForm
    TargetingFilterList _targetFilters;                              // TargetCount
    StatType _stat = StatType::HitPoints;                            // Stat
    Condition _condition = Condition::GreaterThan;                   // Stat, TargetCount
    float _percentage = 0;                                           // Stat: 1 is its maximum
    int _targetCount = 0;                                            // TargetCount
    float _range = 0;                                                // NoUnitsInRange: metres to their edges
    TargetAffiliation _targetAffiliation = TargetAffiliation::Ally;  // NoUnitsInRange: but Ally counts the unit itself
    UnitDataReference _unitData;        // NoUnitsInRange: only those of this kind that it has summoned; none: anybody
    BuffDataReference _buffData;        // DoesNotHaveBuff
    HazardDataReference _hazardData;    // DoesNotHaveAura
    bool _checkMatchingSource = false;  // DoesNotHaveBuff: one from anybody else doesn't count
    std::string _encounterParameter;    // EncounterParameter
    int _encounterParameterValue = 0;   // EncounterParameter: exactly this
};

struct AbilityUsageConditionList {
    RECORD(AbilityUsageConditionList)
    std::vector<AbilityUsageCondition> list;
};
