#pragma once
#include "engine/base/Fields.h"

ENUM(MeshFXType, None, Color, MaterialOverride, OutlineColor)

/// How a buff changes a unit's surface.
struct MeshFx {
    RECORD(MeshFx)
    MeshFXType MeshFX = MeshFXType::None;
    ::Color Color{0, 0, 0, 0};
    AssetReference MaterialOverride;
};
