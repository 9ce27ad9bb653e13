#pragma once
#include "model/abilities/TargetingFilter.h"
#include "model/data/ConditionUtility.h"

ENUM(AbilityUsageConditionType, UnitForm, Stat, NoUnitsInRange, TargetCount, DoesNotHaveBuff, DoesNotHaveAura, EncounterParameter)

/// What must hold before an ability is used or an event runs. Each kind reads its own fields.
struct AbilityUsageCondition {
    RECORD(AbilityUsageCondition)
    AbilityUsageConditionType _conditionType = AbilityUsageConditionType::UnitForm;
    std::string _formName;
    TargetingFilterList _targetFilters;
    StatType _stat = StatType::HitPoints;
    Condition _condition = Condition::GreaterThan;
    float _percentage = 0;
    int _targetCount = 0;
    float _range = 0;
    TargetAffiliation _targetAffiliation = TargetAffiliation::Ally;
    UnitDataReference _unitData;
    BuffDataReference _buffData;
    HazardDataReference _hazardData;
    bool _checkMatchingSource = false;
    std::string _encounterParameter;
    int _encounterParameterValue = 0;
};

struct AbilityUsageConditionList {
    RECORD(AbilityUsageConditionList)
    std::vector<AbilityUsageCondition> list;
};
