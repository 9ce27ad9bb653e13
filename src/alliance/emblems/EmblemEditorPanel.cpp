/*
 * Runs the emblem editor: shapes from the palette become layers on the easel, each layer gets a
 * row in a list, and drawings are saved, loaded and hung by name. The rows follow the easel only
 * through its added and removed signals, so every way of changing layers keeps them in step.
 * Loading and saving may put a question first, and then the real work waits in a lambda until it
 * is answered. _madeFrom remembers which saved emblem the drawing belongs to, and so whether
 * overwriting needs that question.
 */
#include "alliance/emblems/EmblemEditorPanel.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "alliance/emblems/EmblemFileListItem.h"
#include "alliance/emblems/GravemoorEmblemManager.h"
#include "alliance/emblems/LayerListItem.h"
#include "alliance/emblems/ShapeControls.h"
#include "engine/base/Json.h"
#include "engine/base/Sign.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/RichText.h"
#include "services/ServiceLocator.h"
#include "ui/boxes/ConfirmYesNoPanel.h"
#include "ui/boxes/ErrorStingerPanel.h"

FIELDS(EmblemEditorPanel, Emblem, ShapeContent, LayersContent, filesContent, _shapeItem, _layerItem, _fileItem, _noEmblemsText,
       fileNameInput, saveButton, loadButton, applyButton, backButton, _flipHorizontal, _flipVertical, _centerHorizontal,
       _centerVertical, _controls)

void EmblemEditorPanel::Init() {
    Panel::Init();
    // Comes before the palette and the saved emblems are listed below, since both need the
    // manager.
    ServiceLocator::Populate(_emblemManager);
    OnPanelClose.AddListener(this, &EmblemEditorPanel::StoreDeletions);
    _controls->Init();
    _controls->OnColorPicked.AddListener(this, &EmblemEditorPanel::OnColorPicked);
    _flipHorizontal->OnClick.AddListener(_controls.Get(), &ShapeControls::flipHorizontal);
    _flipVertical->OnClick.AddListener(_controls.Get(), &ShapeControls::flipVertical);
    _centerHorizontal->OnClick.AddListener(_controls.Get(), &ShapeControls::centerHorizontal);
    _centerVertical->OnClick.AddListener(_controls.Get(), &ShapeControls::centerVertical);
    saveButton->OnClick.AddListener(this, &EmblemEditorPanel::OnSaveButton);
    loadButton->OnClick.AddListener(this, &EmblemEditorPanel::OnLoadButton);
    applyButton->OnClick.AddListener(this, &EmblemEditorPanel::OnApplyButton);
    applyButton->OnClickDisabled.AddListener([] { ErrorStingerPanel::Show("Only leaders and officers may hang an emblem."); });
    backButton->OnClick.AddListener([this] { Close(false); });
    // Has to be connected before the first layer is added, as rows are made nowhere else.
    Emblem->OnLayerAdded.AddListener(this, &EmblemEditorPanel::OnLayerAdded);
    Emblem->OnLayerRemoved.AddListener(this, &EmblemEditorPanel::OnLayerRemoved);
    _emblemManager->Palette().List(_shapeItem, ShapeContent->Owner(), [this](const std::string& name) { CreateNewLayer(name); });
    ListEmblems();
}

void EmblemEditorPanel::OnOpen() {
    Panel::OnOpen();
    // A player without an alliance may press it too. Only a member who is no officer finds it
    // disabled, and the listener for disabled clicks tells him why.
    applyButton->SetInteractable(!_accountManager->IsInAlliance() || _accountManager->IsAllianceOfficer());
    if (Sign::IsBlank(fileNameInput->Value()))
        ProposeName();
}

/// One that no saved emblem has.
void EmblemEditorPanel::ProposeName() {
    std::string name;
    // The test for an empty name lets the first round run. With Emblem 1 and Emblem 2 saved, both
    // are tried and found taken, and the loop ends with Emblem 3.
    for (int number = 1; name.empty() || IsTaken(name); number++)
        name = "Emblem " + std::to_string(number);
    fileNameInput->SetText(name);
}

void EmblemEditorPanel::StoreDeletions() {
    // The exchange clears the flag as it reads it, so closing again without new deletions stores
    // nothing.
    if (std::exchange(_hasDeleted, false))
        _accountManager->SaveUserPrefs();
}

void EmblemEditorPanel::CreateNewLayer(const std::string& shapeId) {
    // Needs a shape that the palette knows, as its own list gives: for others CreateNewShapeLayer
    // returns null.
    if (Emblem->HasRoomOrSays())
        Emblem->AddLayer(_emblemManager->CreateNewShapeLayer(shapeId, *Emblem));
}

// Layers.

void EmblemEditorPanel::OnLayerAdded(ShapeLayer* layer) {
    // The signal comes after the layer is listed, so a size of 1 means that the easel was empty.
    // The new drawing then belongs to no saved emblem, and saving it under a taken name asks
    // first.
    if (Emblem->Layers().size() == 1)  // begun anew
        _madeFrom.clear();
    Ref<LayerListItem> row = _layerItem.Instantiate(&LayersContent->Owner());
    row->Owner().SetName(layer->Owner().Name());
    // A new layer lies on top of the others, and the list begins with the topmost.
    row->MoveToFirst();
    row->Setup(Emblem.Get(), layer);
    row->OnClick.AddListener([this, row] { SelectLayer(row->ShapeLayer(), row.Get()); });
}

void EmblemEditorPanel::OnLayerRemoved(ShapeLayer* layer) {
    // The layer is destroyed right after this signal, so the controls must let go of it now.
    if (_controls->Selected() == layer)
        _controls->Select(nullptr);
    // Returns as soon as the row is destroyed, so the walk doesn't go on over children that have
    // changed.
    for (Object* child : LayersContent->Owner().Children())
        if (auto* row = child->Get<LayerListItem>(); row->ShapeLayer() == layer)
            return row->Owner().Destroy();
}

void EmblemEditorPanel::SelectLayer(ShapeLayer* layer, LayerListItem* row) {
    // The old mark goes before the new one is set, so choosing the same row twice leaves it
    // marked.
    if (selectedLayer)
        selectedLayer->ShowSelected(false);
    row->ShowSelected(true);
    selectedLayer = row;
    _controls->Select(layer);
}

// The controls signal only while a layer is selected, and SelectLayer sets the row before it hands
// them the layer, so there is a row here.
void EmblemEditorPanel::OnColorPicked() { selectedLayer->ShowColor(); }

// Saved emblems.

void EmblemEditorPanel::ListEmblems() {
    const auto& emblems = _accountManager->UserPrefs()->SavedEmblems;
    _noEmblemsText->SetActive(emblems.empty());
    // The list is built afresh each time, so old rows must go or each emblem would be listed twice
    // after a save.
    filesContent->Owner().DestroyChildren();
    for (auto& [name, emblem] : emblems) {
        Ref<EmblemFileListItem> row = _fileItem.Instantiate(&filesContent->Owner());
        row->fileName->SetPlainText(name);
        _emblemManager->LoadEmblem(name, *row->preview);
        // The name is copied into the listener, which lives on after this loop.
        row->OnClick.AddListener([this, name] { Load(name); });
        row->_delete->OnClick.AddListener([this, row] { DeleteEmblem(row.Get()); });
    }
}

void EmblemEditorPanel::DeleteEmblem(EmblemFileListItem* row) {
    _emblemManager->DeleteEmblem(row->fileName->Value());
    // Only noted here; the preferences are stored once when the panel closes, however many emblems
    // were deleted.
    _hasDeleted = true;
    row->Owner().Destroy();
    _noEmblemsText->SetActive(_accountManager->UserPrefs()->SavedEmblems.empty());
}

bool EmblemEditorPanel::IsTaken(const std::string& name) const {
    return _accountManager->UserPrefs()->SavedEmblems.Contains(name);
}

/// An empty easel would only wipe out what is saved under that name. Whether the name will do is told in any case.
bool EmblemEditorPanel::IsWorthSaving() const { return !Emblem->Layers().empty() || Sign::IsBlank(fileNameInput->Value()); }

bool EmblemEditorPanel::IsDrawingSaved() const {
    return std::ranges::any_of(_accountManager->UserPrefs()->SavedEmblems, [this](const auto& entry) {
        const Shared<EmblemStorage>& saved = entry.second;
        // The drawing borrows the saved emblem's Id, so that only the layers can make the two
        // texts differ. An entry without a record never matches.
        return saved && ToJson(*GravemoorEmblemManager::ConvertToEmblemStorage(saved->Id, *Emblem)) == ToJson(*saved);
    });
}

void EmblemEditorPanel::Load(const std::string& name) {
    auto load = [this, name] {
        _emblemManager->LoadEmblem(name, *Emblem);
        fileNameInput->SetText(name);
        // Must follow LoadEmblem, because the first layer that it adds clears _madeFrom in
        // OnLayerAdded.
        _madeFrom = name;
    };
    if (!IsTaken(name))
        _emblemManager->LoadEmblem(name, *Emblem);  // which says so
    else if (Emblem->Layers().empty() || IsDrawingSaved())
        load();
    else
        ConfirmYesNoPanel::ShowConfirmPanel("Unsaved Drawing", "What is on the easel isn't saved yet. Clear it away?", load);
}

void EmblemEditorPanel::Save(Action then) {
    // Read once, so that the question and the saving mean the same name.
    const std::string name = fileNameInput->Value();
    auto save = [this, name, then = std::move(then)] {
        _emblemManager->SaveEmblem(name, *Emblem);
        // A refused name shows only by its absence from the saved emblems; _madeFrom then stays as
        // it was.
        if (IsTaken(name))
            _madeFrom = name;
        ListEmblems();
        then();
    };
    // A drawing loaded from Emblem 1 goes back there unasked, and so does one with a free name.
    // Saving it as an existing Emblem 2 asks. Since then is called only within save, hanging waits
    // for the answer too.
    if (name == _madeFrom || !IsTaken(name))
        save();
    else
        ConfirmYesNoPanel::ShowConfirmPanel(
            "Replace Emblem?", Format("You have another emblem called {0}. Put this one in its place?", Literal(name)), save);
}

void EmblemEditorPanel::OnSaveButton() {
    if (IsWorthSaving())
        Save([] {});
    else
        ErrorStingerPanel::Show("There is nothing on the easel yet.");
}

void EmblemEditorPanel::OnLoadButton() { Load(fileNameInput->Value()); }

void EmblemEditorPanel::OnApplyButton() {
    // With an empty easel and a name in the field nothing is saved and the name alone is sent, so
    // a saved emblem can be hung without loading it.
    auto hang = [this, name = fileNameInput->Value()] {
        OnEmblemSelected.Invoke(name);
        Close(false);
    };
    IsWorthSaving() ? Save(hang) : hang();
}
