/*
 * Converts between world, canvas and pixel positions and fits images to their textures. The
 * methods keep no state, but they read the last layout; only MoveTo brings it up to date first.
 */
#include "assets/CanvasUtility.h"
#include "engine/canvas/Image.h"

/// A fixed length counts even before the widget is laid out.
static Vec2 SizeOf(const Widget& widget) {
    Vec2 size(widget.Place().Width, widget.Place().Height);
    for (int axis : {0, 1})
        if (const LayoutRule::Length& length = widget.Layout().Size[axis]; length.Is == LayoutRule::Length::Kind::Fixed)
            size[axis] = length.Value;
    return size;
}

Vec2 CanvasUtility::WorldToCanvas(const Canvas& canvas, Vec3 worldPos, const Camera& camera) {
    const float FAR_OUTSIDE = 4;
    const Vec2 middle(0.5f);
    const Vec3 seen = camera.WorldToViewport(worldPos);
    Vec2 share(seen);
    if (seen.z <= 0) {
        // A point seen at (0.75, 0.5) from behind gives the side (-1, 0) and the share (-3.5,
        // 0.5), far to the left. One exactly in the middle has no side and goes below.
        const Vec2 side = Normalized(middle - share);  // behind the camera, all is mirrored
        share = middle + (side == Vec2(0) ? Vec2(0, -1) : side) * FAR_OUTSIDE;
    }
    return share * Vec2(canvas.Place().Width, canvas.Place().Height);
}

Vec2 CanvasUtility::SizeToParent(Image& image, float padding) {
    Vec2 size = SizeOf(image);
    Object* parent = image.Owner().Parent();
    if (!parent || !parent->Get<Widget>() || !image.Texture())
        return size;
    // At 90, -90 or 270 degrees the sides are swapped, so the height serves as width.
    bool liesOnItsSide = std::abs(RoundToInt(image.Turn())) % 180 == 90;
    float width = (1 - padding) * (liesOnItsSide ? size.y : size.x);
    // A width of 100 with a padding of 0.1 becomes 90; a texture of 200 by 100 then gives a height
    // of 45.
    float height = width / (float(image.Texture()->Width()) / float(image.Texture()->Height()));
    image.SetSize(width, height);
    return {width, height};
}

Vec2 CanvasUtility::SwitchToRectTransform(const Widget& from, const Widget& to) {
    return to.Offset() + (from.Place().Center() - to.Place().Center()) * to.Layout().Inwards();
}

void CanvasUtility::MoveTo(Widget& widget, Vec2 pixel) {
    Canvas& canvas = Canvas::Screen();
    canvas.LayoutNow();
    // Pixels for one unit of offset, through the scales of all holders. With 2 pixels per unit in
    // a holder scaled by 0.5, 30 pixels are 30 units. A scale of 0 would divide by zero, so the
    // widget then stays where it is.
    float scale = canvas.PixelsPerUnit();
    for (const Object* above = widget.Owner().Parent(); above; above = above->Parent())
        if (const Widget* holder = above->Get<Widget>())
            scale *= holder->Scale();
    if (scale != 0)
        widget.SetOffset(widget.Offset() + (pixel - canvas.PixelOf(widget)) / scale * std::as_const(widget).Layout().Inwards());
}

void CanvasUtility::LetTouchesThrough(const Object& object) {
    for (Widget* widget : object.GetAllInChildren<Widget>(true))
        widget->SetTakesHits(false);
}
