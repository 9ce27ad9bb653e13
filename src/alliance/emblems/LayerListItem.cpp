/*
 * Ties a list row to one layer: its buttons change the emblem, and the row then moves or recolours
 * itself from what the layer says. Setup must come before the other methods, as it sets the layer
 * and makes the icon.
 */
#include "alliance/emblems/LayerListItem.h"
#include "alliance/emblems/GravemoorEmblemManager.h"
#include "services/ServiceLocator.h"

FIELDS(LayerListItem, ShapeDisplay, MoveDown, MoveUp, Delete, Duplicate, _mark)

static constexpr float ICON_SIZE = 80;

void LayerListItem::Setup(Emblem* emblem, ::ShapeLayer* shapeLayer) {
    _emblem = emblem;
    _shapeLayer = shapeLayer;
    _icon = ServiceLocator::Get<GravemoorEmblemManager>()->Palette().MakeIcon(shapeLayer->Owner().Name(), ShapeDisplay->Owner(),
                                                                              ICON_SIZE);
    ShowColor();
    // BringForward lowers the sibling index, and only then can the row read its new place.
    MoveUp->OnClick.AddListener([this] {
        _emblem->BringForward(_shapeLayer.Get());
        GoWhereItLies();
    });
    MoveDown->OnClick.AddListener([this] {
        _emblem->BringBackward(_shapeLayer.Get());
        GoWhereItLies();
    });
    // Leads through OnLayerRemoved to the end of this row, so nothing should follow the call.
    Delete->OnClick.AddListener([this] { _emblem->RemoveLayer(_shapeLayer.Get()); });
    Duplicate->OnClick.AddListener([this] {
        if (_emblem->HasRoomOrSays())
            _emblem->DuplicateLayer(_shapeLayer.Get());
    });
}

/// What lies on top is listed first.
void LayerListItem::GoWhereItLies() {
    // With 4 layers, the one at index 3 gets row 0, and index 0 gets row 3.
    Owner().SetSiblingIndex(int(_emblem->Layers().size()) - 1 - _shapeLayer->Owner().SiblingIndex());
}

void LayerListItem::ShowColor() { _icon->SetColor(_shapeLayer->Color()); }

void LayerListItem::ShowSelected(bool selected) {
    const Color CHOSEN{0.29f, 0.91f, 1, 1};
    selected ? _mark->SetColor(CHOSEN) : _mark->ResetInk();
}
