#pragma once
#include "alliance/emblems/ShapeLayer.h"
#include "engine/base/Signal.h"

/// Shows an emblem: its object's children are the layers, each over those before it. Its space is 400 units wide, and nothing is
/// seen outside.
class Emblem : public Component {
    OBJECT(Emblem, Component)
public:
    /// Removed: while the layer is still there.
    Signal<ShapeLayer*> OnLayerAdded, OnLayerRemoved;

    /// In the order in which they were added, wherever they lie now.
    const std::vector<Ref<ShapeLayer>>& Layers() const { return _layers; }
    bool IsFull() const;
    /// Tells the player if it has none.
    bool HasRoomOrSays() const;
    void AddLayer(ShapeLayer* shapeLayer);
    void RemoveLayer(ShapeLayer* layer);
    void ClearLayers();
    /// On top of all others. Nothing in a full emblem.
    void DuplicateLayer(const ShapeLayer* shapeLayer);
    /// One step lower: it is drawn earlier.
    void BringForward(ShapeLayer* layer);
    void BringBackward(ShapeLayer* layer);

private:
    std::vector<Ref<ShapeLayer>> _layers;
};
