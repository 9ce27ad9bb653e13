#pragma once
#include "engine/canvas/Canvas.h"
#include "engine/render/Camera.h"

namespace CanvasUtility {

/// Where a point of the world is on the canvas, in its units from the lower left corner.
inline Vec2 WorldToCanvas(const Canvas& canvas, Vec3 worldPos, const Camera& camera) {
    return Vec2(camera.WorldToViewport(worldPos)) * Vec2(canvas.Place().Width, canvas.Place().Height);
}

/// Puts the middle of a widget's lower edge on such a point. The widget is `at="bottom"` of something as large as the canvas.
inline void StandOn(Widget& widget, const Canvas& canvas, Vec2 point) {
    widget.SetOffset(glm::round(Vec2(point.x - canvas.Place().Width / 2, point.y)));
}

}
