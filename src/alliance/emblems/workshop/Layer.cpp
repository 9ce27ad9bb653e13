/*
 * Passes the buttons of a row on to CanvasHandler, together with the row and its layer, and
 * colours the row while it is selected. ShapeObject is read at the click, so it may be set after
 * the listeners are added.
 */
#include "alliance/emblems/workshop/Layer.h"
#include "alliance/emblems/workshop/CanvasHandler.h"
#include "engine/base/Log.h"

FIELDS(Layer, ShapeDisplay, MoveDown, MoveUp, Delete, Duplicate)

void Layer::ShowSelected(bool selected) {
    const Color CHOSEN{0, 1, 1, 1};
    selected ? Owner().Get<Widget>()->SetColor(CHOSEN) : Owner().Get<Widget>()->ResetInk();
}

void Layer::OnStarted() {
    std::string missing;
    for (auto [isThere, name] :
         {std::pair(bool(MoveDown), "MoveDown, "), std::pair(bool(MoveUp), "MoveUp, "), std::pair(bool(Delete), "Delete, "),
          std::pair(bool(Duplicate), "Duplicate, "), std::pair(bool(ShapeDisplay), "ShapeDisplay")})
        missing += isThere ? "" : name;
    // One missing part is enough to leave all four buttons without a listener. The names are
    // gathered first, so one warning tells them all.
    if (!missing.empty())
        return Log::Warn("Crestwright: The following have not been assigned in the inspector for the Layer Component, ( {0} )",
                         missing);
    MoveUp->OnClick.AddListener([this] { CanvasHandler::manager->bringForward(ShapeObject.Get(), this); });
    MoveDown->OnClick.AddListener([this] { CanvasHandler::manager->bringBackward(ShapeObject.Get(), this); });
    // This destroys the row as well, so nothing may use it afterwards.
    Delete->OnClick.AddListener([this] { CanvasHandler::manager->removeLayer(ShapeObject.Get(), this); });
    Duplicate->OnClick.AddListener([this] { CanvasHandler::manager->duplicateLayer(ShapeObject.Get()); });
}
