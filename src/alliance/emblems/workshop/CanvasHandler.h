#pragma once
#include "alliance/emblems/ShapeLayer.h"

class EmblemEditor;
class Layer;

/// Makes the layers that are drawn in the workshop, and keeps their list. The topmost stands first in it.
class CanvasHandler : public Component {
    OBJECT(CanvasHandler, Component)
public:
    static inline Ref<CanvasHandler> manager;

    /// What is being drawn.
    Object& Canvas() const;
    /// Without a canvas, on what is being drawn. Nothing for an unknown shape.
    ShapeLayer* addLayer(const std::string& shape, bool isEditing, Object* canvas = nullptr) const;
    void addToList(ShapeLayer* layer) const;
    void removeLayer(ShapeLayer* layer, Layer* row) const;
    void bringForward(ShapeLayer* layer, Layer* row) const;
    void bringBackward(ShapeLayer* layer, Layer* row) const;
    void clearCanvas() const;
    void duplicateLayer(const ShapeLayer* shape) const;

protected:
    void OnCreated() override;

private:
    EmblemEditor* _editor = nullptr;
};
