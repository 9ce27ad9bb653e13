/*
 * Roots a tree of widgets and takes it through layout, painting and drawing. SetPixels, SetBorders
 * and SetMatchWidthOrHeight end in Fit, which derives the pixels per unit. Draw calls Send, Send
 * calls Update and Update calls LayoutNow, so a caller may start at any of these stages. Finding a
 * widget by pixel needs layout only. All canvases are listed in Canvases, over which LayoutAll
 * runs as a step of the frame.
 */
#include "engine/canvas/Canvas.h"
#include "engine/animation/Animator.h"
#include "engine/canvas/CanvasRenderer.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/GlyphSheet.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Pictures.h"
#include "engine/canvas/WidgetMaker.h"
#include "engine/render/Camera.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneRunner.h"

FIELDS(Canvas)

static std::shared_ptr<const StyleSheet> CurrentStyles;
static std::vector<Canvas*> Canvases;

void Canvas::SetStyles(std::shared_ptr<const StyleSheet> styles) {
    RegisterWidgets();
    CurrentStyles = std::move(styles);
    Templates::ForgetPatterns();
}
const StyleSheet* Canvas::Styles() { return CurrentStyles.get(); }

Canvas& Canvas::Screen() {
    // Held as a Ref, so that a canvas that is gone is made anew at the next call.
    static Ref<Canvas> screen;
    if (!screen) {
        Object* object = Object::Create("Canvas");
        object->KeepAcrossLoads();
        screen = object->Add<Canvas>();
    }
    return *screen;
}

void Canvas::OnCreated() {
    static bool stepsAdded = false;
    // The steps serve all canvases, so only the first one to be created adds them.
    if (!std::exchange(stepsAdded, true)) {
        Frame::AddStep(Frame::Stage::Input, Pointers::TakeInput);
        Frame::AddStep(Frame::Stage::Layout, LayoutAll);
        Frame::AddStep(Frame::Stage::End, [] { Pictures::MakeRoom(); });
        SceneRunner::WatchTree(TreeChanged);
    }
    SetTakesHits(false);
    Canvases.push_back(this);
}
void Canvas::OnDestroyed() { std::erase(Canvases, this); }

void Canvas::ArrangeContent(const Rect& inner) {
    using Kind = LayoutRule::Length::Kind;
    for (Widget* screen : Widgets()) {
        // Only a screen that still fits its content both ways is changed. Once it fills, the
        // condition no longer holds, and later layouts leave it alone.
        const LayoutRule& rule = std::as_const(*screen).Layout();
        if (!rule.Placed && rule.Size[0].Is == Kind::Fit && rule.Size[1].Is == Kind::Fit)
            screen->Layout().Size[0].Is = screen->Layout().Size[1].Is = Kind::Fill;
    }
    ArrangeFlow(inner, inner);
}

void Canvas::SetPixels(int width, int height) {
    if (this == &Screen())
        Camera::SetScreenSize(Vec2(width, height));
    if (_width == width && _height == height)
        return;
    _width = std::max(width, 1);
    _height = std::max(height, 1);
    Fit();
}

void Canvas::SetBorders(Vec4 pixels) {
    if (std::exchange(_borderPixels, pixels) != pixels)
        Fit();
}

void Canvas::SetMatchWidthOrHeight(float match) {
    _match = match;
    Fit();
}

void Canvas::Fit() {
    // What is left between the borders, and at least one pixel each way, so that the scale stays
    // above zero.
    Vec2 clear = glm::max(Vec2(_width, _height) - Vec2(_borderPixels) - Vec2(_borderPixels.z, _borderPixels.w), 1.f);
    // A match between 0 and 1 blends the two scales by their powers. For 2400 x 1000 pixels and
    // match 0 it is 2400 / 1920 = 1.25, but the line below lowers that to 1000 / 864, about 1.16,
    // which leaves the canvas 864 units high.
    float matched = std::pow(clear.x / WIDTH, 1 - _match) * std::pow(clear.y / HEIGHT, _match);
    _pixelsPerUnit = std::min(matched, clear.y / LEAST_HEIGHT);
    LayoutChanged();
}

void Canvas::LayoutNow() {
    Collect();
    // Layout counts in units, so size and borders are both divided by the scale.
    Arrange({0, 0, float(_width) / PixelsPerUnit(), float(_height) / PixelsPerUnit()}, _borderPixels / PixelsPerUnit());
}

bool Canvas::Update() {
    LayoutNow();
    // Read after layout and before painting, so that the comparison at the end tells whether Paint
    // did anything.
    const uint64_t before = PaintedAt();
    for (int round = 0; round < 2; round++) {  // a full sheet begins anew: then all cells are other ones
        const int sheet = GlyphSheet::Shared().Generation();
        _painter.Begin(PixelsPerUnit(), _width, _height);
        Paint(_painter);
        if (sheet == GlyphSheet::Shared().Generation())
            break;
    }
    return PaintedAt() != before;
}

const Strokes& Canvas::Painted() {
    Update();
    std::vector<const Strokes*> list;
    ListStrokes(list);
    _painted = {};
    for (const Strokes* strokes : list)
        _painted.Append(*strokes);
    return _painted;
}

bool Canvas::HidesWorld() {
    Update();
    return _hidesScreen;
}

void Canvas::Send() {
    Update();
    if (!_renderer)
        _renderer = std::make_unique<CanvasRenderer>();
    _renderer->Send(ShownWidgets(), _width, _height);
}

void Canvas::Draw() {
    Send();
    _renderer->Draw();
}

int Canvas::DrawCalls() const { return _renderer ? _renderer->DrawCalls() : 0; }

std::vector<Widget*> Canvas::WidgetsAt(Vec2 pixel, float touch) {
    LayoutNow();
    std::vector<Widget*> hits;
    if (Rect{0, 0, float(_width), float(_height)}.Contains(pixel))
        Hit(pixel, {{PixelsPerUnit(), 0}, {0, 0}}, touch, hits);
    return hits;
}

Widget* Canvas::WidgetAt(Vec2 pixel) {
    std::vector<Widget*> hits = WidgetsAt(pixel);
    auto isControl = [](const Object& hit) {
        return hit.GetInParents<Selectable>() || hit.Get<Slider>() || hit.Get<InputField>();
    };
    // What lies exactly under the finger wins if it is a control. Otherwise the search is repeated
    // with the larger touch size, and its result replaces the first one entirely.
    if (hits.empty() || !isControl(hits.front()->Owner()))
        hits = WidgetsAt(pixel, LEAST_TOUCH);
    return hits.empty() ? nullptr : hits.front();
}

bool Canvas::CanReach(const Widget& widget) {
    // The topmost hit may be a part of the widget, such as a label on it, but nothing from
    // elsewhere may cover its middle.
    const Widget* hit = WidgetAt(PixelOf(widget));
    return hit && hit->Owner().IsInside(widget.Owner()) && !Animator::IsClosing(widget.Owner());
}

Vec2 Canvas::PixelOf(const Widget& widget) const {
    std::vector<const Widget*> path;
    for (const Object* at = &widget.Owner(); at; at = at->Parent())
        if (auto* above = at->Get<Widget>())
            path.push_back(above);
    Placing placing{{PixelsPerUnit(), 0}, {0, 0}};
    // The path was gathered from the widget up to the root, but placings build on one another from
    // the root down, so it is walked backwards.
    for (size_t i = path.size(); i-- > 0;)
        placing = path[i]->PlacingIn(placing);
    return placing(widget.Place().Center());
}

void Canvas::LayoutAll() {
    const int MOST_ROUNDS = 4;  // sizes that keep changing one another go on in the next frame
    int round = 0;
    do {
        for (Canvas* canvas : Canvases)
            canvas->LayoutNow();
    } while (++round < MOST_ROUNDS && TellSizes());
}
