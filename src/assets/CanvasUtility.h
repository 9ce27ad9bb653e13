#pragma once
#include "engine/canvas/Canvas.h"
#include "engine/render/Camera.h"

class Image;

namespace CanvasUtility {

/// Where a point of the world is on the canvas, in its units from the lower left corner. What is behind the camera is far
/// outside, on the side where one would turn to see it.
Vec2 WorldToCanvas(const Canvas& canvas, Vec3 worldPos, const Camera& camera);

/// Puts the middle of a widget's lower edge on such a point. The widget is `at="bottom"` of something as large as the canvas.
inline void StandOn(Widget& widget, const Canvas& canvas, Vec2 point) {
    widget.SetOffset(glm::round(Vec2(point.x - canvas.Place().Width / 2, point.y)));
}

/// Gives an image in a widget the shape of its texture: it keeps its width, less that share, and gets the height for it. Answers
/// its size.
Vec2 SizeToParent(Image& image, float padding);

/// The offset that brings the middle of `to` over the middle of `from`, as both were laid out last.
Vec2 SwitchToRectTransform(const Widget& from, const Widget& to);

/// Puts the middle of a placed widget on that pixel, whatever it stands in.
void MoveTo(Widget& widget, Vec2 pixel);

/// No finger finds it, or anything in it.
void LetTouchesThrough(const Object& object);

}  // namespace CanvasUtility
