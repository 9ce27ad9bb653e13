/*
 * Sizes and places a tree of widgets in two steps. Measuring asks children for the size they want
 * at a given width, where 0 stands for a width not known yet. Arranging then hands rectangles down
 * the tree and measures again as it goes. Both choose by `Children` between free, row, column and
 * grid, and must split the room alike, or what was measured won't fit where it is placed. Arrange
 * collects widgets whose size changed in a shared list, which TellSizes empties and reports.
 */
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Widget.h"
#include "engine/scene/SceneRunner.h"
#include <ranges>

using Flow = LayoutRule::Flow;
using Align = LayoutRule::Align;
using LengthKind = LayoutRule::Length::Kind;

// Filled by Arrange and emptied by TellSizes. An entry can be empty by the time it is read, so it
// is tested before use.
static std::vector<Ref<Widget>> Resized;

/// Only read, which changes no layout.
static const LayoutRule& RuleOf(const Widget& widget) { return widget.Layout(); }

/// Those that stand in the row, column or grid.
static auto InFlow(std::span<Widget* const> widgets) {
    return widgets | std::views::filter([](const Widget* widget) { return !widget->Layout().Placed; });
}

// A Max of 0 or less sets no limit here; Resolve gives negative ones their meaning. Min comes last
// and so wins: with Max 50 and Min 80 the answer is 80.
Vec2 Widget::Limited(Vec2 size) const {
    for (int i = 0; i < 2; i++)
        if (_layout.Max[i] > 0)
            size[i] = std::min(size[i], _layout.Max[i]);
    return glm::max(size, _layout.Min);
}

// Answers from the last few measures if the same width was asked before. These hold for the
// present layout and content, so a change to either must not leave old ones behind.
Vec2 Widget::Measure(float width) {
    for (const Measured& known : _measures)
        if (known.Width == width && width >= 0)
            return known.Size;
    const auto& [across, down] = _layout.Size;
    float limit = across.Is == LengthKind::Fixed && across.Value > 0 ? across.Value : width;  // 0: what it gets by growing
    float padX = _layout.Left + _layout.Right, padY = _layout.Top + _layout.Bottom;
    Vec2 size(across.Value, down.Value);
    if (across.Is != LengthKind::Fixed || down.Is != LengthKind::Fixed) {
        // At least 1, since 0 would tell the content that no width is known. A limit of 20 with 30
        // of padding thus asks for 1.
        Vec2 content = MeasureContent(limit > 0 ? std::max(limit - padX, 1.f) : 0);
        if (across.Is != LengthKind::Fixed)
            size.x = content.x + padX;
        if (down.Is != LengthKind::Fixed)
            size.y = content.y + padY;
    }
    size = Limited(size);
    // Ratio is width over height. A width that comes from outside is taken first, then the height
    // follows: 100 wide at ratio 2 is 50 high. With a fixed height the width follows instead, and
    // with both fixed the ratio changes nothing.
    if (_layout.Ratio > 0) {
        if (width > 0 && (across.Is == LengthKind::Fill || across.Is == LengthKind::Percent || _layout.Grow > 0))
            size.x = Limited({width, 0}).x;
        if (down.Is != LengthKind::Fixed)
            size.y = size.x / _layout.Ratio;
        else if (across.Is != LengthKind::Fixed)
            size.x = size.y * _layout.Ratio;
    }
    // The newest measure goes in front and the oldest drops out.
    std::shift_right(_measures.begin(), _measures.end(), 1);
    _measures[0] = {width, size};
    return size;
}

Vec2 Widget::MeasureContent(float width) { return MeasureFlow(width); }
void Widget::ArrangeContent(const Rect& inner) { ArrangeFlow(inner, _place); }

/// How much of what is left in a line it takes.
static float GrowthOf(const LayoutRule& rule, int axis) {
    // A `Grow` above 0 goes before Fill, which counts as 1. Next to one filling sibling, a child
    // with Grow 2 gets two thirds of what is left.
    return rule.Grow > 0 ? rule.Grow : rule.Size[axis].Is == LengthKind::Fill ? 1 : 0;
}

/// What a row's children get that grow or fill, when it is `width` wide.
struct RowShares {
    float growing = 0, left = 0;
    RowShares(std::span<Widget* const> widgets, float width, float gap) {
        // Starts one gap below zero because each child adds a gap, and n children have n - 1 of
        // them. Two children of 20 with a gap of 10 use -10 + 30 + 30 = 50.
        float used = -gap;
        for (Widget* widget : InFlow(widgets)) {
            const float grow = GrowthOf(RuleOf(*widget), 0);
            growing += grow;
            // `Of` may be asked here only for children that don't grow, as `growing` and `left`
            // aren't final before the loop ends.
            used += gap + (grow == 0 ? Of(*widget, width) : 0);
        }
        left = std::max(0.f, width - used);
    }
    float Of(Widget& widget, float width) const {
        const LayoutRule& rule = RuleOf(widget);
        if (const float grow = GrowthOf(rule, 0); grow > 0)
            return left * grow / growing;
        return rule.Size[0].Is == LengthKind::Percent ? width * rule.Size[0].Value / 100 : widget.Measure(0).x;
    }
};

// A number of rows goes before a number of columns: 7 children in 3 rows need (7 + 2) / 3 = 3
// columns. With neither set and no width known, all stand in one row.
int Widget::GridColumns(float width, int count) {
    if (_layout.Rows > 0)
        return (count + _layout.Rows - 1) / _layout.Rows;
    if (_layout.Columns > 0)
        return _layout.Columns;
    if (width <= 0)
        return count;
    float widest = 0;
    for (Widget* widget : InFlow(_widgets))
        widest = std::max(widest, widget->Measure(0).x);
    // n columns need n widths and n - 1 gaps, so a gap is added to both sides of the division. A
    // width of 320, a gap of 10 and a widest child of 100 give 330.5 / 110, three columns. The
    // half forgives rounding, and the 1 keeps the divisor from being zero.
    return std::clamp(ToInt((width + _layout.Gap + 0.5f) / std::max(widest + _layout.Gap, 1.f)), 1, 100);
}

// Such a width can't be told before the height is, so MeasureRow, Resolve and ArrangeLine work it
// out from the height they give.
static bool WidthFollowsHeight(const LayoutRule& rule) {
    return rule.Ratio > 0 && rule.Size[0].Is == LengthKind::Fit &&
           (rule.Size[1].Is == LengthKind::Fill || rule.Size[1].Is == LengthKind::Percent);
}

Vec2 Widget::MeasureFlow(float width) {
    const int count = int(std::ranges::distance(InFlow(_widgets)));
    // Children that are placed don't count towards the size. Leaving here also keeps the count - 1
    // gaps below from turning negative.
    if (count == 0)
        return {0, 0};
    switch (_layout.Children) {
    case Flow::Free: break;
    case Flow::Column: return MeasureColumn(width, count);
    case Flow::Row: return MeasureRow(width, count);
    case Flow::Grid: return MeasureGrid(width, count);
    }
    // Free children lie over one another, so the largest width and the largest height decide.
    Vec2 size(0, 0);
    for (Widget* widget : InFlow(_widgets))
        size = glm::max(size, widget->Measure(width));
    return size;
}

Vec2 Widget::MeasureColumn(float width, int count) {
    Vec2 size(0, _layout.Gap * float(count - 1));
    for (Widget* widget : InFlow(_widgets)) {
        const Vec2 one = widget->Measure(width);
        size = {std::max(size.x, one.x), size.y + one.y};
    }
    return size;
}

Vec2 Widget::MeasureRow(float width, int count) {
    const auto& down = _layout.Size[1];
    // Known before arranging only if it is fixed. With 0, children whose width follows their
    // height keep what they measured.
    const float height = down.Is == LengthKind::Fixed ? down.Value - _layout.Top - _layout.Bottom : 0;
    const RowShares shares(_widgets, width, _layout.Gap);
    const bool grows = shares.growing > 0;
    Vec2 size(_layout.Gap * float(count - 1), 0);
    for (Widget* widget : InFlow(_widgets)) {
        // Texts in what grows, or stands alone, break where the row ends.
        const float share = width <= 0 ? 0 : grows ? shares.Of(*widget, width) : count == 1 ? width : 0;
        Vec2 one = widget->Measure(share);
        // In a row 60 high, a child of 50 percent and ratio 1.5 becomes 30 high and 45 wide.
        if (height > 0 && WidthFollowsHeight(widget->_layout)) {
            const auto& part = widget->_layout.Size[1];
            one.y = part.Is == LengthKind::Percent ? height * part.Value / 100 : height;
            one.x = one.y * widget->_layout.Ratio;
        }
        size = {size.x + one.x, std::max(size.y, one.y)};
    }
    return size;
}

Vec2 Widget::MeasureGrid(float width, int count) {
    const int inRow = GridColumns(width, count);
    const float cell = width > 0 ? (width - _layout.Gap * float(inRow - 1)) / float(inRow) : 0;
    float widest = 0, rowHeight = 0, height = 0;
    int i = 0;
    for (Widget* widget : InFlow(_widgets)) {
        const Vec2 one = widget->Measure(cell);
        widest = std::max(widest, one.x);
        rowHeight = std::max(rowHeight, one.y);
        // A row ends when it is full or the children run out, and every row but the first brings a
        // gap. Seven children in three columns end rows at 3, 6 and 7, with gaps added at 6 and 7.
        if (++i % inRow == 0 || i == count) {
            height += rowHeight + (i > inRow ? _layout.Gap : 0);
            rowHeight = 0;
        }
    }
    // Columns found by fitting count only as far as children fill them: two children where five
    // would fit make it two wide. Columns that were asked for keep their room even when empty.
    const float columns = float(_layout.Columns == 0 && _layout.Rows == 0 ? std::min(inRow, count) : inRow);
    return {widest * columns + _layout.Gap * (columns - 1), height};
}

// Lowers a length but never raises it to Min. Where Min is above Max, Min is the cap.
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
    // A percent child is measured at its own share, so that its text breaks at the width it will
    // get.
    Vec2 size = child.Measure(across.Is == LengthKind::Percent ? ShareOf(width, child._layout, 0) : width);
    if (across.Is == LengthKind::Fill)
        size.x = width;
    else if (across.Is == LengthKind::Percent)
        size.x = ShareOf(width, child._layout, 0);
    if (down.Is == LengthKind::Fill)
        size.y = height;
    else if (down.Is == LengthKind::Percent)
        size.y = ShareOf(height, child._layout, 1);
    // A negative Max means no larger than the room offered.
    for (int i = 0; i < 2; i++)
        size[i] = child._layout.Max[i] < 0 ? std::min(size[i], i ? height : width) : Capped(size[i], child._layout, i);
    // Comes after the caps, so that the width follows the final height. A child that fills both
    // ways becomes the largest shape of its ratio that fits: 200 by 100 at ratio 1 gives 100 by
    // 100.
    if (WidthFollowsHeight(child._layout))
        size.x = size.y * child._layout.Ratio;
    else if (float ratio = child._layout.Ratio; ratio > 0 && across.Is == LengthKind::Fill && down.Is == LengthKind::Fill)
        size = glm::min(size, Vec2(size.y * ratio, size.x / ratio));
    return size;
}

static Rect Without(const Rect& rect, Vec4 borders) { return rect.Inside(borders.x, borders.y, borders.z, borders.w); }

void Widget::Arrange(const Rect& place, Vec4 borders) {
    const float UNNOTICED = 0.01f;
    // The exchange stands first so that the flag is cleared in any case. With the same place and
    // borders, the whole branch below is left as it is.
    if (!std::exchange(_mustArrange, false) && place == _place && borders == _borders)
        return;
    _mustPaint = true;
    // Moving alone isn't a change of size. `_resized` keeps a widget from being listed twice
    // before TellSizes has run.
    if (std::abs(place.Width - _place.Width) + std::abs(place.Height - _place.Height) > UNNOTICED &&
        !std::exchange(_resized, true))
        Resized.emplace_back(this);
    // Set before the content is arranged, since ArrangeContent hands on `_place` and ArrangeFreely
    // reads `_borders`.
    _place = _extent = place;
    _borders = borders;
    // Free children deal with the borders one by one in ArrangeFreely; a row, column or grid keeps
    // clear of them as a whole.
    ArrangeContent(_layout.Children == Flow::Free ? Inner(place) : Without(Inner(place), borders));
    if (!ClipsContent())
        for (Widget* widget : _widgets)
            _extent = Around(_extent, widget->_extent);
}

bool Widget::TellSizes() {
    // The list is taken out first, so that a widget resized while others are being told goes into
    // a new one instead of changing the one being walked.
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
    // On an axis it fills without a Max, the child runs to the very edge and gets the borders
    // handed on for its own content. Otherwise it keeps clear of them itself. With a left border
    // of 40, a filling child starts at 0 and passes 40 on.
    Vec4 avoided = rule.Safe ? _borders : Vec4(0), handedOn(0);
    for (int axis = 0; axis < 2; axis++)
        if (rule.Size[axis].Is == LengthKind::Fill && rule.Max[axis] == 0)
            for (int side : {axis, axis + 2})
                std::swap(avoided[side], handedOn[side]);
    const Rect in = Without(room, avoided);
    Vec2 size = Resolve(child, in.Width, in.Height);
    Vec2 at = rule.Placed ? rule.At : Vec2(0.5f, 0.5f), inwards = rule.Inwards();
    // Without a place of its own, a child follows the parent's alignment sideways and stays in the
    // middle vertically. Stretch and Spread count as the start here.
    if (!rule.Placed && _layout.Across != Align::Center)
        at = Vec2(_layout.Across == Align::End ? 1 : 0, 0.5f);
    // `at` is a share of the free room: a child of 50 in 200 with 1 starts at 150.
    Vec2 corner = Vec2(in.X, in.Y) + (Vec2(in.Width, in.Height) - size) * at + rule.Offset * inwards;
    child.Arrange({corner.x, corner.y, size.x, size.y}, handedOn);
}

static float Shift(Align align, float free) { return align == Align::Center ? free / 2 : align == Align::End ? free : 0; }

void Widget::ArrangeFlow(const Rect& inner, const Rect& outer) {
    int count = 0;
    for (Widget* widget : _widgets) {
        // Placed children are set against the outer rectangle, so the padding doesn't move them.
        // Free ones leave `count` at 0.
        if (widget->_layout.Placed)
            ArrangeFreely(*widget, outer);
        else if (_layout.Children == Flow::Free)
            ArrangeFreely(*widget, inner);
        else
            count++;
    }
    if (count == 0)
        return;
    _layout.Children == Flow::Grid ? ArrangeGrid(inner, count) : ArrangeLine(inner, count);
}

void Widget::ArrangeGrid(const Rect& inner, int count) {
    const int inRow = GridColumns(inner.Width, count);
    const float cell = (inner.Width - _layout.Gap * float(inRow - 1)) / float(inRow);
    float y = inner.Y, rowHeight = 0;
    int i = 0;
    std::vector<Widget*> row;
    for (Widget* widget : InFlow(_widgets)) {
        row.push_back(widget);
        rowHeight = std::max(rowHeight, widget->Measure(cell).y);
        // A row waits until it is complete, because its height isn't known before its last child
        // is measured.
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
}

/// Where a row has too little room, a line of text in it gets shorter. Answers by how much.
static float Shorten(Widget& text, float missing, float& length) {
    // Never goes below twice the least text. A text of 120 with 30 missing becomes 90 and answers
    // 30; one that would break into more lines stays as it is and answers 0.
    const float shorter = std::max(length - missing, 2 * Canvas::LEAST_TEXT);
    const bool staysOneLine = text.Measure(shorter).y <= text.Measure(0).y;
    return staysOneLine && shorter < length ? std::exchange(length, shorter) - shorter : 0;
}

/// A row or a column: what doesn't grow takes what it needs, and the rest is shared.
void Widget::ArrangeLine(const Rect& inner, int count) {
    const bool row = _layout.Children == Flow::Row;
    const int axis = row ? 0 : 1;
    const float room = row ? inner.Width : inner.Height, breadth = row ? inner.Height : inner.Width;
    // The length of a child that doesn't grow. An only child in a row is measured with the whole
    // room, as in MeasureRow, so that its text can break; several are measured without a width.
    auto lengthOf = [&](Widget& widget) {
        const LayoutRule& rule = widget._layout;
        if (rule.Size[axis].Is == LengthKind::Percent)
            return Capped(ShareOf(room, rule, axis), rule, axis);
        if (row)
            return WidthFollowsHeight(rule) ? Resolve(widget, room, breadth).x : widget.Measure(count == 1 ? room : 0).x;
        return widget.Measure(rule.Size[0].Is == LengthKind::Percent ? breadth * rule.Size[0].Value / 100 : breadth).y;
    };
    auto breadthOf = [&](Widget& widget, float length) {
        const LayoutRule::Length& across = widget._layout.Size[1 - axis];
        if (across.Is == LengthKind::Percent)
            return breadth * across.Value / 100;
        if (across.Is == LengthKind::Fill || _layout.Across == Align::Stretch)
            return breadth;
        // In a row the height depends on the length given, so this must be asked after the text
        // has been shortened.
        return row ? widget.Measure(length).y : std::min(widget.Measure(breadth).x, breadth);
    };

    float used = _layout.Gap * float(count - 1), growing = 0;
    for (Widget* widget : InFlow(_widgets)) {
        const float grow = GrowthOf(widget->_layout, axis);
        growing += grow;
        used += grow > 0 ? 0 : lengthOf(*widget);
    }
    float missing = used - room;
    const float left = std::max(0.f, -missing);
    float at = row ? inner.X : inner.Y, gap = _layout.Gap;
    // What is left moves or spreads the line only if no child grows to take it. Three children of
    // 60 with gaps of 10 in 300 leave 100, so Spread makes each gap 60.
    if (growing == 0) {
        at += Shift(_layout.Along, left);
        if (_layout.Along == Align::Spread && count > 1)
            gap += left / float(count - 1);
    }
    for (Widget* widget : InFlow(_widgets)) {
        const float grow = GrowthOf(widget->_layout, axis);
        float length = grow > 0 ? Capped(left * grow / growing, widget->_layout, axis) : lengthOf(*widget);
        // Texts give way in order, the first ones first, until no more than 1 is missing.
        if (row && grow == 0 && missing > 1 && widget->GivesWay())
            missing -= Shorten(*widget, missing, length);
        const float cross = Capped(breadthOf(*widget, length), widget->_layout, 1 - axis),
                    side = Shift(_layout.Across, breadth - cross);
        widget->Arrange(row ? Rect{at, inner.Y + side, length, cross} : Rect{inner.X + side, at, cross, length});
        at += length + gap;
    }
}
