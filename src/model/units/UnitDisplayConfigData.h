#pragma once
#include "engine/base/Fields.h"

/// How the preview of a unit is framed, if its figure is unusual.
struct UnitDisplayConfigData {
    RECORD(UnitDisplayConfigData)
    Vec3 CameraBottomOffset{0};
    Vec3 CameraTopOffset{0};
    Vec3 PositionOffset{0};
    Vec3 Scale{0};  // 0 leaves the figure's own
    Vec3 RotationOffsetEulers{0};
};
