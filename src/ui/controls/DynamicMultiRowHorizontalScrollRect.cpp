#include "ui/controls/DynamicMultiRowHorizontalScrollRect.h"
#include "engine/canvas/Canvas.h"

FIELDS(DynamicMultiRowHorizontalScrollRect, _scrollRects, _rowsToAspectRatioThreshold, _subchildContainerTemplate)

void DynamicMultiRowHorizontalScrollRect::OnEnabled() {
    const Canvas& screen = Canvas::Screen();
    float shape = float(screen.PixelWidth()) / float(screen.PixelHeight());
    _numRows = 1;
    for (auto& [rows, widest] : _rowsToAspectRatioThreshold)
        if (shape <= widest)
            _numRows = std::max(1, rows);
}

/// Items share the column's height as if it were full: what is missing is left free below.
void DynamicMultiRowHorizontalScrollRect::FitColumn(Object& column, int items) const {
    const LayoutRule::Length& own = std::as_const(*column.Get<Widget>()).Layout().Size[1];
    float height = own.Is == LayoutRule::Length::Kind::Fixed ? own.Value : 0;
    for (const Object* at = &_scrollRects.at(0)->Owner(); at && height <= 0; at = at->Parent())
        if (auto* widget = at->Get<Widget>()) {
            const LayoutRule& rule = std::as_const(*widget).Layout();
            height = widget->Place().Height - rule.Top - rule.Bottom;
        }
    column.Get<Widget>()->Layout().Bottom = std::floor(height / float(_numRows) * float(_numRows - items));
}

Object* DynamicMultiRowHorizontalScrollRect::GetNextChildParent() {
    if (_subChildContainers.empty())
        Canvas::Screen().LayoutNow();  // the list may just have been switched on, and have no height yet
    for (const Ref<Object>& column : _subChildContainers)
        if (int items = int(column->Children().size()); items < _numRows) {
            FitColumn(*column, items + 1);
            return &*column;
        }
    Object* column = &_subchildContainerTemplate.Instantiate(&_scrollRects.at(0)->Owner())->Owner();
    _subChildContainers.emplace_back(column);
    FitColumn(*column, 1);
    return column;
}

void DynamicMultiRowHorizontalScrollRect::Clear() {
    for (const Ref<Object>& column : std::exchange(_subChildContainers, {}))
        if (column)
            column->Destroy();
}

void DynamicMultiRowHorizontalScrollRect::ScrollTo(const Object& child) {
    auto holds = [&](const Ref<Object>& column) { return column && child.Parent() == column.Get(); };
    auto column = std::find_if(_subChildContainers.begin(), _subChildContainers.end(), holds);
    if (column == _subChildContainers.end())
        Log::Error("Failed to find transform to scroll to");
    else
        _scrollToNextFrame = *column;
}

void DynamicMultiRowHorizontalScrollRect::SetDistance(float distance) {
    Canvas::Screen().LayoutNow();
    const float beyond = _scrollRects.at(0)->Beyond();
    ScrollTo(beyond > 0 ? distance / beyond : 0);
}

void DynamicMultiRowHorizontalScrollRect::OnFrame() {
    if (Ref<Object> column = std::exchange(_scrollToNextFrame, {}))
        _scrollRects.at(0)->ScrollToCenter(*column->Get<Widget>());
}
