#pragma once
#include "engine/scene/Object.h"

namespace TransformUtility {

/// Brothers and sisters stay together: all children of an object come before the first one's own.
std::vector<Object*> GetAllChildrenRecursively(Object& object, bool includeSelf);
/// Turns its z along a direction in the world, upright. Zero leaves it as it is.
void LookAlong(Object& object, Vec3 forward);

}  // namespace TransformUtility
