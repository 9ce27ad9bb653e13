/*
 * Declares the row for one layer of an emblem, with buttons to move, delete or duplicate it.
 */
#pragma once
#include "alliance/emblems/Emblem.h"
#include "ui/controls/QLVButton.h"

/// A layer in the emblem editor's list.
class LayerListItem : public QLVButton {
    OBJECT(LayerListItem, QLVButton)
public:
    void Setup(Emblem* emblem, ::ShapeLayer* shapeLayer);
    ::ShapeLayer* ShapeLayer() const { return _shapeLayer.Get(); }
    void ShowColor();
    void ShowSelected(bool selected);

private:
    void GoWhereItLies();

    Ref<Widget> ShapeDisplay, _mark;
    Ref<QLVButton> MoveDown, MoveUp, Delete, Duplicate;

    Ref<Emblem> _emblem;
    Ref<::ShapeLayer> _shapeLayer;
    // Made in Setup, so ShowColor has nothing to paint before that.
    Ref<Widget> _icon;
};
