#include "model/units/UnitDisplayConfigData.h"

FIELDS(UnitDisplayConfigData, CameraBottomOffset, CameraTopOffset, PositionOffset, Scale, RotationOffsetEulers)
