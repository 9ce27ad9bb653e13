/*
 * Lists the fields of a usage condition and of the list that holds several of them.
 */
#include "model/abilities/AbilityUsageCondition.h"

FIELDS(AbilityUsageCondition, _conditionType, _formName, _targetFilters, _stat, _condition, _percentage, _targetCount, _range,
       _targetAffiliation, _unitData, _buffData, _hazardData, _checkMatchingSource, _encounterParameter, _encounterParameterValue)
FIELDS(AbilityUsageConditionList, list)
