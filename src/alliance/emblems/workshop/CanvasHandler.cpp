/*
 * Makes, moves and removes the workshop's layers, each an object on the canvas with a row in the
 * list. The two orders run against each other: the topmost layer is the canvas's last child but
 * the list's first row, so a move goes up on one side and down on the other. The editor holds the
 * canvas, the list and the selection.
 */
#include "alliance/emblems/workshop/CanvasHandler.h"
#include "alliance/emblems/workshop/EmblemEditor.h"
#include "alliance/emblems/workshop/EmblemManager.h"
#include "alliance/emblems/workshop/Layer.h"

FIELDS(CanvasHandler)

void CanvasHandler::OnCreated() {
    manager = this;
    _editor = Owner().Get<EmblemEditor>();
}

Object& CanvasHandler::Canvas() const { return _editor->Canvas->Owner(); }

ShapeLayer* CanvasHandler::addLayer(const std::string& shape, bool isEditing, Object* canvas) const {
    ShapeLayer* layer = EmblemManager::manager->E_Prefabs.MakeLayer(shape, canvas ? *canvas : Canvas());
    if (layer && isEditing)
        addToList(layer);
    return layer;
}

void CanvasHandler::addToList(ShapeLayer* layer) const {
    Ref<Layer> row = _editor->_layerItem.Instantiate(&_editor->LayersContent->Owner());
    row->MoveToFirst();
    row->ShapeObject = layer;
    if (row->ShapeDisplay)
        EmblemManager::manager->E_Prefabs.MakeIcon(layer->Owner().Name(), row->ShapeDisplay->Owner(), Layer::ICON_SIZE);
    row->OnClick.AddListener([this, row] { _editor->SelectLayer(row->ShapeObject.Get(), row.Get()); });
}

void CanvasHandler::removeLayer(ShapeLayer* layer, Layer* row) const {
    // The selection goes first, so that the editor and its controls let go of the layer before it
    // is destroyed.
    _editor->SelectLayer(nullptr, nullptr);
    layer->Owner().Destroy();
    row->Owner().Destroy();
}

static void Move(Object& object, int places) { object.SetSiblingIndex(object.SiblingIndex() + places); }

void CanvasHandler::bringForward(ShapeLayer* layer, Layer* row) const {
    // Row 0 belongs to the topmost layer. Of three layers the middle one has index 1 on both
    // sides; forward makes that 2 on the canvas and 0 in the list.
    if (row->Owner().SiblingIndex() == 0)
        return;
    Move(layer->Owner(), 1);
    Move(row->Owner(), -1);
}

void CanvasHandler::bringBackward(ShapeLayer* layer, Layer* row) const {
    if (layer->Owner().SiblingIndex() == 0)
        return;
    Move(layer->Owner(), -1);
    Move(row->Owner(), 1);
}

void CanvasHandler::clearCanvas() const {
    _editor->SelectLayer(nullptr, nullptr);
    _editor->LayersContent->Owner().DestroyChildren();
    Canvas().DestroyChildren();
}

void CanvasHandler::duplicateLayer(const ShapeLayer* shape) const {
    // The copy lies on top, wherever the original is. The object's name is the id it was made
    // with, so it finds the same template again.
    ShapeLayer* copy = addLayer(shape->Owner().Name(), true);
    copy->SetPosition(shape->Position());
    copy->SetScale(shape->Scale());
    copy->SetRotationZ(shape->RotationZ());
    copy->SetColor(shape->Color());
}
