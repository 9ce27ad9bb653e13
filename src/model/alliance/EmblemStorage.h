#pragma once
#include "engine/base/Fields.h"

/// One layer of an emblem. The colour is opaque and stored without an alpha.
struct Shape {
    RECORD(Shape)
    std::string Name;
    Vec3 Color{0};
    Vec3 Position{0};
    Vec3 Scale{0};
    float RotationZ = 0;
};

struct EmblemStorage {
    RECORD(EmblemStorage)
    std::string Id;
    std::vector<Shape> Layers;
};
