/*
 * Keeps the list of an emblem's layers and tells listeners when it changes. The list holds the
 * order of adding, while the order of drawing is that of the child objects, which only the two
 * Bring methods change here. Layers are made elsewhere and handed to AddLayer, but RemoveLayer
 * destroys them.
 */
#include "alliance/emblems/Emblem.h"
#include "alliance/emblems/GravemoorEmblemManager.h"
#include "engine/base/Log.h"
#include "model/alliance/AllianceUtility.h"
#include "services/ServiceLocator.h"
#include "ui/boxes/ErrorStingerPanel.h"

FIELDS(Emblem)

bool Emblem::IsFull() const { return _layers.size() >= AllianceUtility::MOST_EMBLEM_LAYERS; }

bool Emblem::HasRoomOrSays() const {
    if (IsFull())
        ErrorStingerPanel::Show(Format("An emblem has room for {0} shapes", AllianceUtility::MOST_EMBLEM_LAYERS));
    return !IsFull();
}

void Emblem::AddLayer(ShapeLayer* shapeLayer) {
    _layers.emplace_back(shapeLayer);
    // Signalled after the layer is listed, so a listener that counts sees 1 for the first.
    OnLayerAdded.Invoke(shapeLayer);
}

void Emblem::RemoveLayer(ShapeLayer* layer) {
    if (!layer || std::ranges::find(_layers, layer, &Ref<ShapeLayer>::Get) == _layers.end())
        return Log::Error("Attempt to remove layer from Emblem that wasn't in Layers list or was null");
    OnLayerRemoved.Invoke(layer);
    std::erase_if(_layers, [layer](const Ref<ShapeLayer>& one) { return one.Get() == layer; });
    layer->Owner().Destroy();
}

void Emblem::ClearLayers() {
    // Walks a copy, because RemoveLayer erases from _layers.
    for (const Ref<ShapeLayer>& layer : std::vector(_layers))
        RemoveLayer(layer.Get());
}

void Emblem::DuplicateLayer(const ShapeLayer* shapeLayer) {
    ServiceLocator::Get<GravemoorEmblemManager>()->LoadShapeLayer(shapeLayer->Shape(), *this);
}

void Emblem::BringForward(ShapeLayer* layer) {
    // Place 2 becomes 1; at 0 nothing happens.
    if (const int place = layer->Owner().SiblingIndex(); place > 0)
        layer->Owner().SetSiblingIndex(place - 1);
}

void Emblem::BringBackward(ShapeLayer* layer) {
    if (const int place = layer->Owner().SiblingIndex(); place < int(Owner().Children().size()) - 1)
        layer->Owner().SetSiblingIndex(place + 1);
}
