/*
 * Declares a row that ties its buttons to one layer on the canvas.
 */
#pragma once
#include "alliance/emblems/ShapeLayer.h"
#include "ui/controls/QLVButton.h"

/// A layer in the workshop's list.
class Layer : public QLVButton {
    OBJECT(Layer, QLVButton)
public:
    static constexpr float ICON_SIZE = 64;

    // Set by CanvasHandler right after the row is made.
    Ref<ShapeLayer> ShapeObject;
    Optional<Widget> ShapeDisplay;
    Optional<QLVButton> MoveDown, MoveUp, Delete, Duplicate;

    void ShowSelected(bool selected);

protected:
    void OnStarted() override;
};
