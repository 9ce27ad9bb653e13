/*
 * Lists the fields of a push or pull and marks three that are not in JSON.
 */
#include "model/abilities/PushpullAnimationData.h"

FIELDS(PushpullAnimationData, _distance, _stopRadius, _speed, _moveCurve, _endTimeDelaySeconds, _useWorldSpacePushDirection,
       _pushDirection)
NOT_IN_JSON(PushpullAnimationData, _endTimeDelaySeconds, _useWorldSpacePushDirection, _pushDirection)
