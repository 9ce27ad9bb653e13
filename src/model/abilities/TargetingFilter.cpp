/*
 * Lists the fields of a target filter and of the list that holds several of them.
 */
#include "model/abilities/TargetingFilter.h"

JSON_NAMESPACE("QLV.Units")
FIELDS(TargetingFilter, _type, _invertSelection, _ignoreCanBeTargeted, _targetAffiliation, _thresholdStat, _percentage, _amount,
       _range, _buffData, _role, _tag, _buffTag, _targetChainLimit)
NOT_IN_JSON(TargetingFilter, _ignoreCanBeTargeted)
FIELDS(TargetingFilterList, list)
