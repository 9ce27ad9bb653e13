/*
 * Names the fields that describe how a payload finds its targets; the scaling of lengths is
 * elsewhere.
 */
#include "model/abilities/AbilityTargeting.h"

JSON_NAMESPACE("QLV.Units")
FIELDS(AbilityTargeting, _abilityRange, _abilityStartDistance, _targetType, _tellRenderType, _mapLocatorTag, _shape, _offset,
       _restrictToPlayableArea, _offsetType, _targetCount, _enforceMaxTargetCount, _coneAngle, _forwardAngleOffset, _width,
       _targetRequirements)
