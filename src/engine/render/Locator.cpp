#include "engine/render/Locator.h"

FIELDS(Locator, _tag)

Vec3 Locator::Position() const { return Owner().Position(); }
Quat Locator::Rotation() const { return Owner().Rotation(); }
