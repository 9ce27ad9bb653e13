#include "engine/canvas/Widget.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/SceneRunner.h"

FIELDS(Widget)

using Flow = LayoutRule::Flow;
using Align = LayoutRule::Align;
using LengthKind = LayoutRule::Length::Kind;

static const std::array<WidgetLook, size_t(WidgetState::Count)> PlainLooks;
static uint64_t Paintings = 0;
static std::vector<Ref<Widget>> Resized;

const WidgetLook& Widget::Look() const { return _looks ? (*_looks)[size_t(_state)] : PlainLooks[0]; }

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

void Widget::TreeChanged(Object& object) {
    if (Widget* widget = object.Get<Widget>())
        widget->ForgetAll();
    if (Widget* parent = object.Parent() ? object.Parent()->Get<Widget>() : nullptr) {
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
    StateChanged();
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
        _firstShown = _widgets.size();
    }
    for (Widget* widget : _widgets)
        widget->Collect();
}

Vec2 Widget::Limited(Vec2 size) const {
    for (int i = 0; i < 2; i++)
        if (_layout.Max[i] > 0)
            size[i] = std::min(size[i], _layout.Max[i]);
    return glm::max(size, _layout.Min);
}

Vec2 Widget::Measure(float width) {
    for (const Measured& known : _measures)
        if (known.Width == width && width >= 0)
            return known.Size;
    const auto& [across, down] = _layout.Size;
    float limit = across.Is == LengthKind::Fixed ? across.Value : width;
    float padX = _layout.Left + _layout.Right, padY = _layout.Top + _layout.Bottom;
    Vec2 size(across.Value, down.Value);
    if (across.Is != LengthKind::Fixed || down.Is != LengthKind::Fixed) {
        Vec2 content = MeasureContent(limit > 0 ? std::max(limit - padX, 1.f) : 0);
        if (across.Is != LengthKind::Fixed)
            size.x = content.x + padX;
        if (down.Is != LengthKind::Fixed)
            size.y = content.y + padY;
    }
    size = Limited(size);
    if (_layout.Ratio > 0) {
        if (width > 0 && (across.Is == LengthKind::Fill || across.Is == LengthKind::Percent || _layout.Grow > 0))
            size.x = Limited({width, 0}).x;
        if (down.Is != LengthKind::Fixed)
            size.y = size.x / _layout.Ratio;
        else if (across.Is != LengthKind::Fixed)
            size.x = size.y * _layout.Ratio;
    }
    std::shift_right(_measures.begin(), _measures.end(), 1);
    _measures[0] = {width, size};
    return size;
}

Vec2 Widget::MeasureContent(float width) { return MeasureFlow(width); }
void Widget::ArrangeContent(const Rect& inner) { ArrangeFlow(inner, _place); }

/// What a row's children get that grow or fill, when it is `width` wide.
struct RowShares {
    float growing = 0, left = 0;
    template <class Widgets> RowShares(const Widgets& widgets, float width, float gap) {
        float used = 0;
        int count = 0;
        for (Widget* widget : widgets) {
            const LayoutRule& rule = std::as_const(*widget).Layout();
            if (rule.Placed)
                continue;
            count++;
            float grow = GrowthOf(rule, 0);
            growing += grow;
            if (grow == 0)
                used += rule.Size[0].Is == LengthKind::Percent ? width * rule.Size[0].Value / 100 : widget->Measure(0).x;
        }
        left = std::max(0.f, width - used - gap * float(std::max(0, count - 1)));
    }
    static float GrowthOf(const LayoutRule& rule, int axis) {
        return rule.Grow > 0 ? rule.Grow : rule.Size[axis].Is == LengthKind::Fill ? 1 : 0;
    }
    float Of(Widget& widget, float width) const {
        const LayoutRule& rule = std::as_const(widget).Layout();
        float grow = GrowthOf(rule, 0);
        return grow > 0                                 ? left * grow / growing
               : rule.Size[0].Is == LengthKind::Percent ? width * rule.Size[0].Value / 100
                                                        : widget.Measure(0).x;
    }
};

int Widget::GridColumns(float width, int count) {
    if (_layout.Rows > 0)
        return (count + _layout.Rows - 1) / _layout.Rows;
    if (_layout.Columns > 0)
        return _layout.Columns;
    if (width <= 0)
        return count;
    float widest = 0;
    for (Widget* widget : _widgets)
        if (!widget->_layout.Placed)
            widest = std::max(widest, widget->Measure(0).x);
    return std::clamp(ToInt((width + _layout.Gap + 0.5f) / std::max(widest + _layout.Gap, 1.f)), 1, 100);
}

static bool WidthFollowsHeight(const LayoutRule& rule) {
    return rule.Ratio > 0 && rule.Size[0].Is == LengthKind::Fit &&
           (rule.Size[1].Is == LengthKind::Fill || rule.Size[1].Is == LengthKind::Percent);
}

Vec2 Widget::MeasureFlow(float width) {
    Vec2 size(0, 0);
    int count = 0;
    for (Widget* widget : _widgets)
        count += !widget->_layout.Placed;
    if (count == 0)
        return size;
    switch (_layout.Children) {
    case Flow::Free:
        for (Widget* widget : _widgets)
            if (!widget->_layout.Placed)
                size = glm::max(size, widget->Measure(width));
        return size;
    case Flow::Column:
        for (Widget* widget : _widgets)
            if (!widget->_layout.Placed) {
                Vec2 one = widget->Measure(width);
                size = {std::max(size.x, one.x), size.y + one.y};
            }
        size.y += _layout.Gap * float(count - 1);
        return size;
    case Flow::Row: {
        bool grows = false;
        const auto& down = _layout.Size[1];
        const float height = down.Is == LengthKind::Fixed ? down.Value - _layout.Top - _layout.Bottom : 0;
        auto measure = [&](Widget& widget, float share) {
            Vec2 one = widget.Measure(share);
            if (height > 0 && WidthFollowsHeight(widget._layout)) {
                const auto& part = widget._layout.Size[1];
                one.y = part.Is == LengthKind::Percent ? height * part.Value / 100 : height;
                one.x = one.y * widget._layout.Ratio;
            }
            size = {size.x + one.x, std::max(size.y, one.y)};
        };
        for (Widget* widget : _widgets)
            grows |= !widget->_layout.Placed && RowShares::GrowthOf(widget->_layout, 0) > 0;
        if (width > 0 && (grows || count == 1)) {  // texts in them break where the row ends
            RowShares shares(_widgets, width, _layout.Gap);
            for (Widget* widget : _widgets)
                if (!widget->_layout.Placed)
                    measure(*widget, count == 1 && !grows ? width : shares.Of(*widget, width));
        } else
            for (Widget* widget : _widgets)
                if (!widget->_layout.Placed)
                    measure(*widget, 0);
        size.x += _layout.Gap * float(count - 1);
        return size;
    }
    case Flow::Grid: {
        const int inRow = GridColumns(width, count);
        float columns = float(inRow), cell = width > 0 ? (width - _layout.Gap * (columns - 1)) / columns : 0, rowHeight = 0,
              widest = 0;
        int i = 0;
        for (Widget* widget : _widgets) {
            if (widget->_layout.Placed)
                continue;
            Vec2 one = widget->Measure(cell);
            widest = std::max(widest, one.x);
            rowHeight = std::max(rowHeight, one.y);
            if (++i % inRow == 0 || i == count) {
                size.y += rowHeight + (i > inRow ? _layout.Gap : 0);
                rowHeight = 0;
            }
        }
        if (_layout.Columns == 0 && _layout.Rows == 0)
            columns = float(std::min(inRow, count));
        size.x = widest * columns + _layout.Gap * (columns - 1);
        return size;
    }
    }
    return size;
}

static float Capped(float length, const LayoutRule& rule, int axis) {
    return rule.Max[axis] > 0 ? std::min(length, std::max(rule.Max[axis], rule.Min[axis])) : length;
}

/// Of a length in percent.
static float ShareOf(float room, const LayoutRule& rule, int axis) {
    return std::max(room * rule.Size[axis].Value / 100, rule.Min[axis]);
}

/// As large as the child wants to be, and as `width` and `height` let it.
Vec2 Widget::Resolve(Widget& child, float width, float height) {
    const auto& [across, down] = child._layout.Size;
    Vec2 size = child.Measure(across.Is == LengthKind::Percent ? ShareOf(width, child._layout, 0) : width);
    if (across.Is == LengthKind::Fill)
        size.x = width;
    else if (across.Is == LengthKind::Percent)
        size.x = ShareOf(width, child._layout, 0);
    if (down.Is == LengthKind::Fill)
        size.y = height;
    else if (down.Is == LengthKind::Percent)
        size.y = ShareOf(height, child._layout, 1);
    for (int i = 0; i < 2; i++)
        size[i] = Capped(size[i], child._layout, i);
    if (WidthFollowsHeight(child._layout))
        size.x = size.y * child._layout.Ratio;
    else if (float ratio = child._layout.Ratio; ratio > 0 && across.Is == LengthKind::Fill && down.Is == LengthKind::Fill)
        size = glm::min(size, Vec2(size.y * ratio, size.x / ratio));
    return size;
}

static Rect Without(const Rect& rect, Vec4 borders) { return rect.Inside(borders.x, borders.y, borders.z, borders.w); }

void Widget::Arrange(const Rect& place, Vec4 borders) {
    const float UNNOTICED = 0.01f;
    if (!std::exchange(_mustArrange, false) && place == _place && borders == _borders)
        return;
    _mustPaint = true;
    if (std::abs(place.Width - _place.Width) + std::abs(place.Height - _place.Height) > UNNOTICED &&
        !std::exchange(_resized, true))
        Resized.emplace_back(this);
    _place = _extent = place;
    _borders = borders;
    ArrangeContent(_layout.Children == Flow::Free ? Inner(place) : Without(Inner(place), borders));
    if (!ClipsContent())
        for (Widget* widget : _widgets)
            _extent = Around(_extent, widget->_extent);
}

bool Widget::TellSizes() {
    const std::vector<Ref<Widget>> resized = std::exchange(Resized, {});
    for (const Ref<Widget>& widget : resized)
        if (widget) {
            widget->_resized = false;
            SceneRunner::SizeChanged(widget->Owner());
        }
    return !resized.empty();
}

/// A child that stands in no row, column or grid.
void Widget::ArrangeFreely(Widget& child, const Rect& room) {
    const LayoutRule& rule = child._layout;
    Vec4 avoided = rule.Safe ? _borders : Vec4(0), handedOn(0);
    for (int axis = 0; axis < 2; axis++)
        if (rule.Size[axis].Is == LengthKind::Fill && rule.Max[axis] == 0)
            for (int side : {axis, axis + 2})
                std::swap(avoided[side], handedOn[side]);
    const Rect in = Without(room, avoided);
    Vec2 size = Resolve(child, in.Width, in.Height);
    Vec2 at = rule.Placed ? rule.At : Vec2(0.5f, 0.5f), inwards = rule.Inwards();
    if (!rule.Placed && _layout.Across != Align::Center)
        at = Vec2(_layout.Across == Align::End ? 1 : 0, 0.5f);
    Vec2 corner = Vec2(in.X, in.Y) + (Vec2(in.Width, in.Height) - size) * at + rule.Offset * inwards;
    child.Arrange({corner.x, corner.y, size.x, size.y}, handedOn);
}

static float Shift(Align align, float free) { return align == Align::Center ? free / 2 : align == Align::End ? free : 0; }

void Widget::ArrangeFlow(const Rect& inner, const Rect& outer) {
    int count = 0;
    for (Widget* widget : _widgets) {
        if (widget->_layout.Placed)
            ArrangeFreely(*widget, outer);
        else if (_layout.Children == Flow::Free)
            ArrangeFreely(*widget, inner);
        else
            count++;
    }
    if (count == 0)
        return;

    if (_layout.Children == Flow::Grid) {
        const int inRow = GridColumns(inner.Width, count);
        float cell = (inner.Width - _layout.Gap * float(inRow - 1)) / float(inRow), y = inner.Y, rowHeight = 0;
        int i = 0;
        std::vector<Widget*> row;
        for (Widget* widget : _widgets) {
            if (widget->_layout.Placed)
                continue;
            row.push_back(widget);
            rowHeight = std::max(rowHeight, widget->Measure(cell).y);
            if (++i % inRow && i != count)
                continue;
            for (size_t k = 0; k < row.size(); k++) {
                Vec2 size = _layout.Across == Align::Stretch ? Vec2(cell, rowHeight) : Resolve(*row[k], cell, rowHeight);
                float x = inner.X + float(k) * (cell + _layout.Gap);
                row[k]->Arrange(
                    {x + Shift(_layout.Across, cell - size.x), y + Shift(_layout.Across, rowHeight - size.y), size.x, size.y});
            }
            y += rowHeight + _layout.Gap;
            rowHeight = 0;
            row.clear();
        }
        return;
    }

    bool row = _layout.Children == Flow::Row;
    int axis = row ? 0 : 1;
    float room = row ? inner.Width : inner.Height, breadth = row ? inner.Height : inner.Width;
    float used = _layout.Gap * float(count - 1), growing = 0;
    auto lengthOf = [&](Widget& widget) {
        const LayoutRule::Length& length = widget._layout.Size[axis];
        if (length.Is == LengthKind::Percent)
            return Capped(ShareOf(room, widget._layout, axis), widget._layout, axis);
        if (row && WidthFollowsHeight(widget._layout))
            return Resolve(widget, room, breadth).x;
        return row ? widget.Measure(count == 1 ? room : 0).x
                   : widget
                         .Measure(widget._layout.Size[0].Is == LengthKind::Percent ? breadth * widget._layout.Size[0].Value / 100
                                                                                   : breadth)
                         .y;
    };
    for (Widget* widget : _widgets)
        if (!widget->_layout.Placed) {
            float grow = RowShares::GrowthOf(widget->_layout, axis);
            growing += grow;
            used += grow > 0 ? 0 : lengthOf(*widget);
        }
    float left = std::max(0.f, room - used), at = row ? inner.X : inner.Y, gap = _layout.Gap;
    if (growing == 0) {
        at += Shift(_layout.Along, left);
        if (_layout.Along == Align::Spread && count > 1)
            gap += left / float(count - 1);
    }
    for (Widget* widget : _widgets) {
        if (widget->_layout.Placed)
            continue;
        float grow = RowShares::GrowthOf(widget->_layout, axis),
              length = grow > 0 ? Capped(left * grow / growing, widget->_layout, axis) : lengthOf(*widget);
        const LayoutRule::Length& across = widget->_layout.Size[1 - axis];
        float cross = across.Is == LengthKind::Percent                                    ? breadth * across.Value / 100
                      : across.Is == LengthKind::Fill || _layout.Across == Align::Stretch ? breadth
                      : row                                                               ? widget->Measure(length).y
                            : std::min(widget->Measure(breadth).x, breadth);
        cross = Capped(cross, widget->_layout, 1 - axis);
        float side = Shift(_layout.Across, breadth - cross);
        widget->Arrange(row ? Rect{at, inner.Y + side, length, cross} : Rect{inner.X + side, at, cross, length});
        at += length + gap;
    }
}

Placing Widget::PlacingIn(const Placing& parent) const {
    float scale = _scale * _motionScale * Look().Scale;
    if (scale == 1 && _turn == 0 && _move == Vec2(0, 0))
        return parent;
    return parent.Around(_place.Center(), scale, _turn, _move);
}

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
        Rect covered = painter.Covered(_place.Inside(-BAND, 0, -BAND, 0));
        painter.Shine = covered.X + covered.Y * SLANT + (covered.Width + covered.Height * SLANT) * _shine;
    }
}

bool Widget::IsOutOfSight(const Painter& painter) const {
    const float SPILL = 160;  // shadows, glows and the motions of what is in it
    if (painter.Place.Axis.y != 0 || painter.Place.Axis.x <= 0)
        return false;
    Rect seen = Overlap(painter.Clip, painter.Covered(_extent.Inside(-SPILL, -SPILL, -SPILL, -SPILL)));
    return seen.Width <= 0 || seen.Height <= 0;
}

void Widget::Paint(Painter& painter) {
    if (!std::exchange(_mustPaint, false) && _brush == painter)
        return;
    _brush = painter;
    _paintedAt = ++Paintings;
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
    if (ClipsContent())
        painter.Clip = Overlap(clip, painter.Covered(_place));
    if (_masks) {
        painter.Mask = painter.Covered(Inner(_place));
        painter.MaskCorner = CurrentFrame().Corner * painter.Place.Scale();
    }
    if (painter.Clip.Width <= 0 || painter.Clip.Height <= 0)
        return;
    while (_firstShown > 0 && !_isHiddenByChild) {  // from the front, so that what is hidden costs nothing
        Widget& widget = *_widgets[--_firstShown];
        widget.Paint(painter);
        _isHiddenByChild = widget._hidesScreen;
    }
    _hidesScreen |= _isHiddenByChild;
}

void Widget::Hit(Vec2 pixel, const Placing& parent, float touch, std::vector<Widget*>& hits) {
    if (!_visible || _alpha * _motionAlpha <= 0 || _dissolve > 0)
        return;
    Placing placing = PlacingIn(parent);
    Vec2 point = placing.Back(pixel);
    bool inside = _place.Contains(point);
    if (ClipsContent() && !inside)
        return;
    for (size_t i = _widgets.size(); i-- > 0;)
        _widgets[i]->Hit(pixel, placing, touch, hits);
    Vec2 more = glm::max(touch - Vec2(_place.Width, _place.Height), 0.f) / 2.f;
    bool near = !inside && _place.Inside(-more.x, -more.y, -more.x, -more.y).Contains(point) && HasOwnStates();
    if ((inside || near) && _takesHits && Enabled() && Draws())
        hits.push_back(this);
}
