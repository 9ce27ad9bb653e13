#include "combat/rules/UnitDisplayConfigData.h"

FIELDS(UnitDisplayConfigData, CameraBottomOffset, CameraTopOffset, PositionOffset, Scale, RotationOffsetEulers)
