#pragma once
#include "engine/render/World.h"

/// How an area is laid on the ground: thin where it begins, dense where it ends, and a bright rim that says exactly where. The
/// colour's alpha is the densest that the fill gets.
namespace GroundShapes {

/// A disc, a ring or a wedge. Angles in radians, from the x axis towards z.
void Arc(World::Shapes& shapes, Vec3 origin, float from, float to, float inner, float outer, const Color& color);
/// From `origin` along `forward`, which is flat and 1 long.
void Rectangle(World::Shapes& shapes, Vec3 origin, Vec3 forward, float width, float length, const Color& color);

}  // namespace GroundShapes
