/*
 * Turns saved records into layers on an emblem and an emblem back into a record. Loading by name,
 * loading a record and duplicating a layer all end in LoadShapeLayer, which makes the layer, gives
 * it its shape and adds it. Initialize has to come first, since it fetches the account manager and
 * loads the palette.
 */
#include "alliance/emblems/GravemoorEmblemManager.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "engine/canvas/RichText.h"
#include "services/ServiceLocator.h"
#include "ui/boxes/MessageBoxPanel.h"

FIELDS(GravemoorEmblemManager)

void GravemoorEmblemManager::Initialize() {
    ServiceLocator::Populate(_accountManager);
    _palette.Load();
}

void GravemoorEmblemManager::LoadEmblem(const std::string& name, Emblem& emblem) {
    const Shared<EmblemStorage>* saved = _accountManager->UserPrefs()->SavedEmblems.Find(name);
    // The entry may be missing or hold no record; either way the emblem keeps its layers.
    if (saved && *saved)
        LoadFromStorage(**saved, emblem);
    else
        MessageBoxPanel::ShowMessageBox("Emblem Error", "No emblem " + Literal(name) + " found.");
}

void GravemoorEmblemManager::LoadFromStorage(const EmblemStorage& emblemStorage, Emblem& emblem) {
    // Cleared first, as old layers would take up room and make later shapes drop out.
    emblem.ClearLayers();
    for (const Shape& shape : emblemStorage.Layers)
        LoadShapeLayer(shape, emblem);
}

ShapeLayer* GravemoorEmblemManager::CreateNewShapeLayer(const std::string& shapeId, Emblem& emblem) {
    return emblem.IsFull() ? nullptr : _palette.MakeLayer(shapeId, emblem.Owner());
}

void GravemoorEmblemManager::LoadShapeLayer(const Shape& shape, Emblem& emblem) {
    if (ShapeLayer* layer = CreateNewShapeLayer(shape.Name, emblem)) {
        // Set before adding, because listeners to OnLayerAdded read the layer, such as its colour.
        layer->SetShape(shape);
        emblem.AddLayer(layer);
    }
}

Shared<EmblemStorage> GravemoorEmblemManager::ConvertToEmblemStorage(std::string name, const Emblem& emblem) {
    auto storage = std::make_shared<EmblemStorage>();
    storage->Id = std::move(name);
    // Goes by the child objects, not by Layers(), whose order of adding knows nothing of layers
    // moved since.
    for (const ShapeLayer* layer : emblem.Owner().GetAllInChildren<ShapeLayer>(true))
        storage->Layers.push_back(layer->Shape());
    return storage;
}

void GravemoorEmblemManager::SaveEmblem(std::string name, const Emblem& emblem) {
    _accountManager->SaveEmblem(ConvertToEmblemStorage(std::move(name), emblem));
}

void GravemoorEmblemManager::DeleteEmblem(const std::string& name) { _accountManager->RemoveEmblem(name); }
