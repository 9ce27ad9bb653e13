#pragma once
#include "engine/canvas/Controls.h"
#include "engine/scene/Pattern.h"

/// A list that is scrolled sideways, in as many rows as the screen's shape has room for. Items go into columns, from top to
/// bottom.
class DynamicMultiRowHorizontalScrollRect : public Component {
    OBJECT(DynamicMultiRowHorizontalScrollRect, Component)
public:
    /// The column for the next item.
    Object* GetNextChildParent();
    void Clear();
    /// Brings an item's column to the middle, once the item has its place.
    void ScrollTo(const Object& child);
    /// From 0, the beginning, to 1.
    void ScrollTo(float pos) { _scrollRects.at(0)->SetPosition(pos); }
    /// From the beginning, in canvas units: the same place also when the list behind it has grown or shrunk.
    float Distance() const { return _scrollRects.at(0)->Position() * _scrollRects.at(0)->Beyond(); }
    void SetDistance(float distance);

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    void FitColumn(Object& column, int items) const;

    std::vector<Ref<Scroll>> _scrollRects;               // the first one is filled
    OrderedMap<int, float> _rowsToAspectRatioThreshold;  // rows, up to which width to height
    TemplateOf<Widget> _subchildContainerTemplate;

    std::vector<Ref<Object>> _subChildContainers;
    int _numRows = 1;
    Ref<Object> _scrollToNextFrame;
};
