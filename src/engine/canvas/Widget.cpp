/*
 * Holds the look of a canvas element, paints it and finds what a touch meets. The setters compare
 * before they store, then mark the widget and all above it, so that Collect and Paint can pass
 * over branches without a mark; Paint also goes in where the brush differs from the last one.
 * Collect must run before Paint and Hit, since both walk `_widgets` and not the object's children.
 * Painting goes from the front child to the back and stops at one that hides the screen, and
 * ListStrokes then lists what is left, back to front.
 */
#include "engine/canvas/Widget.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/SceneRunner.h"

FIELDS(Widget)

using LengthKind = LayoutRule::Length::Kind;

static const std::array<WidgetLook, size_t(WidgetState::Count)> PlainLooks;
// Shared by all widgets, so that each painting gets a number of its own and a changed PaintedAt
// means new strokes.
static uint64_t Paintings = 0;

// Without looks from a style sheet, all states share one plain look, with scale and alpha at 1.
const WidgetLook& Widget::Look() const { return _looks ? (*_looks)[size_t(_state)] : PlainLooks[0]; }

// Copies what describes the widget, and a new field of that kind must be added by hand. Place,
// children, strokes and marks stay those of a new widget, so the clone collects, arranges and
// paints for itself.
void Widget::OnCloned(const Component& original) {
    auto& from = static_cast<const Widget&>(original);
    _layout = from._layout;
    _looks = from._looks;
    _ink = from._ink;
    _alpha = from._alpha;
    _scale = from._scale;
    _stretch = from._stretch;
    _frame = from._frame;
    _adds = from._adds;
    _turn = from._turn;
    _grey = from._grey;
    _boost = from._boost;
    _dissolve = from._dissolve;
    _masks = from._masks;
    _state = from._state;
    _visible = from._visible;
    _hasInk = from._hasInk;
    _takesHits = from._takesHits;
}

Widget* Widget::ParentWidget() const { return Owner().Parent() ? Owner().Parent()->Get<Widget>() : nullptr; }

void Widget::ForgetLayout() {
    _measures = {};
    _mustArrange = _mustPaint = true;
}

// Both go all the way up: a widget that is hidden keeps its marks while those above it lose theirs.
void Widget::LayoutChanged() {
    for (Widget* widget = this; widget; widget = widget->ParentWidget())
        widget->ForgetLayout();
}
void Widget::PaintChanged() {
    for (Widget* widget = this; widget; widget = widget->ParentWidget())
        widget->_mustPaint = true;
}

void Widget::ForgetAll() {
    ForgetLayout();
    _mustCollect = true;
    for (Object* child : Owner().Children())
        if (Widget* widget = child->ActiveSelf() ? child->Get<Widget>() : nullptr)
            widget->ForgetAll();
}

// The object's whole branch forgets its results, while the parent only collects and arranges anew;
// its other children keep their marks as they are.
void Widget::TreeChanged(Object& object) {
    if (Widget* widget = object.Get<Widget>())
        widget->ForgetAll();
    if (Widget* parent = object.Parent() ? object.Parent()->Get<Widget>() : nullptr) {
        // Needs the call after it: Collect turns back at a widget that needn't be arranged and
        // would not get to this mark.
        parent->_mustCollect = true;
        parent->LayoutChanged();
    }
}

template <class T> static bool Change(T& value, const T& to) {
    if (value == to)
        return false;
    value = to;
    return true;
}

void Widget::SetSize(float width, float height) {
    LayoutRule::Length* size = _layout.Size;
    if (size[0].Is == LengthKind::Fixed && size[1].Is == LengthKind::Fixed && size[0].Value == width && size[1].Value == height)
        return;
    size[0] = {LengthKind::Fixed, width};
    size[1] = {LengthKind::Fixed, height};
    LayoutChanged();
}
void Widget::SetOffset(Vec2 offset) {
    if (Change(_layout.Offset, offset))
        LayoutChanged();
}
void Widget::SetVisible(bool visible) {
    if (Change(_visible, visible))
        PaintChanged();
}
void Widget::SetAlpha(float alpha) {
    if (Change(_alpha, alpha))
        PaintChanged();
}
void Widget::SetScale(float scale) {
    if (Change(_scale, scale))
        PaintChanged();
}
void Widget::SetStretch(Vec2 stretch) {
    if (Change(_stretch, stretch))
        PaintChanged();
}
void Widget::SetFrame(std::string_view name) {
    const FrameLook& frame = Canvas::Styles()->FrameNamed(name);
    // Without a frame of its own it stores one even if the style's has the same Row, because from
    // then on it holds in all states.
    if (_frame && _frame->Row == frame.Row)
        return;
    _frame = frame;
    PaintChanged();
}
void Widget::SetTurn(float degrees) {
    if (Change(_turn, degrees))
        PaintChanged();
}
void Widget::SetGrey(float share) {
    if (Change(_grey, share))
        PaintChanged();
}
void Widget::SetBoost(const Color& color) {
    if (Change(_boost, color))
        PaintChanged();
}
void Widget::SetDissolve(float share) {
    if (Change(_dissolve, share))
        PaintChanged();
}
void Widget::SetShine(float share) {
    if (Change(_shine, share))
        PaintChanged();
}
void Widget::SetMotion(float alpha, float scale, Vec2 move) {
    if (_motionAlpha == alpha && _motionScale == scale && _move == move)
        return;
    _motionAlpha = alpha;
    _motionScale = scale;
    _move = move;
    PaintChanged();
}
void Widget::SetInk(const Ink& ink) {
    // After ResetInk the old ink is still stored, so `_hasInk` is asked too; otherwise setting the
    // same ink again would do nothing.
    if (_hasInk && _ink == ink)
        return;
    _ink = ink;
    _hasInk = true;
    PaintChanged();
}
void Widget::ResetInk() {
    if (Change(_hasInk, false))
        PaintChanged();
}

// Own ink gives way only to a disabled look that differs from the normal one in colour or frame.
// Where both are alike the style doesn't show the state, and the ink stays.
bool Widget::ShowsOwnInk() const {
    if (!_hasInk || _state != WidgetState::Disabled || !_looks)
        return _hasInk;
    const WidgetLook& normal = (*_looks)[size_t(WidgetState::Normal)];
    return Look().Color == normal.Color && Look().Frame.Row == normal.Frame.Row;
}

void Widget::SetState(WidgetState state) {
    if (!Change(_state, state))
        return;
    PaintChanged();
    // Walks the object's children and not `_widgets`, so that inactive ones and those not yet
    // collected get the state too.
    for (Object* child : Owner().Children())
        if (Widget* widget = child->Get<Widget>(); widget && !widget->HasOwnStates())
            widget->SetState(state);
}

void Widget::Collect() {
    if (!_mustArrange)
        return;
    if (std::exchange(_mustCollect, false)) {
        _widgets.clear();
        for (Object* child : Owner().Children())
            if (Widget* widget = child->ActiveInHierarchy() ? child->Get<Widget>() : nullptr)
                _widgets.push_back(widget);
        // The old index could lie beyond the new list. At its end no child counts as shown until
        // the next painting.
        _firstShown = _widgets.size();
    }
    for (Widget* widget : _widgets)
        widget->Collect();
}

// Painting and touches both use this, so a scaled, turned or moved widget is hit where it is seen.
// The scales multiply: 2 of its own, 0.5 of a motion and 0.9 of the look make 0.9.
Placing Widget::PlacingIn(const Placing& parent) const {
    float scale = _scale * _motionScale * Look().Scale;
    if (scale == 1 && _turn == 0 && _move == Vec2(0, 0))
        return parent;
    return parent.Around(_place.Center(), scale, _turn, _move);
}

// What it sets holds for the children as well. Alpha multiplies, so 0.5 within 0.5 gives 0.25; of
// grey and dissolve the greater counts; a boost or shine of its own replaces the one from above.
void Widget::PrepareBrush(Painter& painter) const {
    painter.Place = PlacingIn(painter.Place);
    painter.Alpha *= _alpha * _motionAlpha * Look().Alpha;
    painter.Grey = std::max(painter.Grey, _grey);
    painter.Dissolve = std::max(painter.Dissolve, _dissolve);
    painter.Moving |= _motionScale != 1 || _turn != 0;
    painter.Adds |= _adds;
    if (_stretch != Vec2(1, 1))
        painter.StretchAround(_place.Center(), _stretch);
    if (_boost.a > 0)
        painter.Boost = _boost;
    if (_shine > 0 && _shine < 1) {
        const float SLANT = 0.5f, BAND = 50;  // as the shader draws it
        // Wider by the band on both sides, so that the light comes in and leaves outside the
        // widget. For an area at 100, 0 of 400 by 200, a share of 0.5 gives 100 + (400 + 100) *
        // 0.5 = 350.
        Rect covered = painter.Covered(_place.Inside(-BAND, 0, -BAND, 0));
        painter.Shine = covered.X + covered.Y * SLANT + (covered.Width + covered.Height * SLANT) * _shine;
    }
}

bool Widget::IsOutOfSight(const Painter& painter) const {
    const float SPILL = 160;  // shadows, glows and the motions of what is in it
    // Turned or mirrored, it counts as in sight: that may cost a needless painting, but nothing
    // goes missing.
    if (painter.Place.Axis.y != 0 || painter.Place.Axis.x <= 0)
        return false;
    Rect seen = Overlap(painter.Clip, painter.Covered(_extent.Inside(-SPILL, -SPILL, -SPILL, -SPILL)));
    return seen.Width <= 0 || seen.Height <= 0;
}

void Widget::Paint(Painter& painter) {
    if (!std::exchange(_mustPaint, false) && _brush == painter)
        return;
    // The brush as it came, before PrepareBrush changes it: the next call compares with it, and
    // the end of this one gives it back, so that siblings don't inherit this widget's changes.
    _brush = painter;
    _paintedAt = ++Paintings;
    // Until PaintAll says otherwise no child is shown, so an invisible widget lists none of its
    // children.
    _firstShown = _widgets.size();
    _isHiddenByChild = false;
    PrepareBrush(painter);
    if (_visible && painter.Alpha > 0 && !IsOutOfSight(painter))
        PaintAll(painter);
    else
        _hidesScreen = painter.Finish(_strokes);
    static_cast<Brush&>(painter) = _brush;
}

void Widget::ListStrokes(std::vector<const Strokes*>& list) const {
    // Its own strokes lie behind its children: they come first, and drop out when a child hides
    // the screen.
    if (!_isHiddenByChild && !_strokes.Quads().empty())
        list.push_back(&_strokes);
    for (const Widget* widget : ShownWidgets())
        widget->ListStrokes(list);
}

void Widget::PaintFrame(Painter& painter) { painter.Frame(_place, CurrentFrame(), OwnInk()); }

void Widget::PaintAll(Painter& painter) {
    const Rect clip = painter.Clip;
    if (Enabled()) {
        const Brush brush = painter;
        try {
            PaintFrame(painter);
            PaintContent(painter);
        } catch (const std::exception&) {  // or it would take with it all that lies behind it
            Log::Unhandled(Path());
            static_cast<Brush&>(painter) = brush;
        }
    }
    _hidesScreen = painter.Finish(_strokes);
    // Only now, with its own strokes finished, are clip and mask narrowed, so they bind the
    // children and not its own frame.
    if (ClipsContent())
        painter.Clip = Overlap(clip, painter.Covered(_place));
    if (_masks) {
        painter.Mask = painter.Covered(Inner(_place));
        painter.MaskCorner = CurrentFrame().Corner * painter.Place.Scale();
    }
    if (painter.Clip.Width <= 0 || painter.Clip.Height <= 0)
        return;
    // If the second of three children hides the screen, the third and second are painted,
    // `_firstShown` ends at 1 and the first keeps its mark for a later painting.
    while (_firstShown > 0 && !_isHiddenByChild) {  // from the front, so that what is hidden costs nothing
        Widget& widget = *_widgets[--_firstShown];
        widget.Paint(painter);
        _isHiddenByChild = widget._hidesScreen;
    }
    _hidesScreen |= _isHiddenByChild;
}

// Children are asked from last to first and before the widget itself, which puts the topmost hit
// first. A widget that has begun to dissolve is passed over with all in it.
void Widget::Hit(Vec2 pixel, const Placing& parent, float touch, std::vector<Widget*>& hits) {
    if (!_visible || _alpha * _motionAlpha <= 0 || _dissolve > 0)
        return;
    Placing placing = PlacingIn(parent);
    Vec2 point = placing.Back(pixel);
    if (ClipsContent() && !_place.Contains(point))
        return;
    for (size_t i = _widgets.size(); i-- > 0;)
        _widgets[i]->Hit(pixel, placing, touch, hits);
    const Rect reach = Reach();
    // With `touch` at 48, a reach of 30 by 60 grows by 9 to the left and right and not in height.
    // Only widgets with states of their own get this margin.
    Vec2 more = glm::max(touch - Vec2(reach.Width, reach.Height), 0.f) / 2.f;
    bool found = reach.Contains(point) || (reach.Inside(-more.x, -more.y, -more.x, -more.y).Contains(point) && HasOwnStates());
    if (found && _takesHits && Enabled() && Draws())
        hits.push_back(this);
}
