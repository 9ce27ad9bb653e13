#pragma once
#include "engine/canvas/Canvas.h"
#include "engine/render/Camera.h"

namespace CanvasUtility {

/// Where a point of the world is on the canvas, in its units from the lower left corner.
inline Vec2 WorldToCanvas(const Canvas& canvas, Vec3 worldPos, const Camera& camera) {
    return Vec2(camera.WorldToViewport(worldPos)) * Vec2(canvas.Place().Width, canvas.Place().Height);
}

}
