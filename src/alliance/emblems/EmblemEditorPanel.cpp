#include "alliance/emblems/EmblemEditorPanel.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "alliance/emblems/EmblemFileListItem.h"
#include "alliance/emblems/GravemoorEmblemManager.h"
#include "alliance/emblems/LayerListItem.h"
#include "alliance/emblems/ShapeControls.h"
#include "engine/base/Sign.h"
#include "engine/canvas/InputField.h"
#include "services/ServiceLocator.h"
#include "ui/boxes/ErrorStingerPanel.h"

FIELDS(EmblemEditorPanel, Emblem, ShapeContent, LayersContent, filesContent, _shapeItem, _layerItem, _fileItem, _noEmblemsText,
       fileNameInput, saveButton, loadButton, applyButton, backButton, _flipHorizontal, _flipVertical, _centerHorizontal,
       _centerVertical, _controls)

void EmblemEditorPanel::Init() {
    Panel::Init();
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
    Emblem->OnLayerAdded.AddListener(this, &EmblemEditorPanel::OnLayerAdded);
    Emblem->OnLayerRemoved.AddListener(this, &EmblemEditorPanel::OnLayerRemoved);
    _emblemManager->Palette().List(_shapeItem, ShapeContent->Owner(), [this](const std::string& name) { CreateNewLayer(name); });
    ListEmblems();
}

void EmblemEditorPanel::OnOpen() {
    Panel::OnOpen();
    applyButton->SetInteractable(!_accountManager->IsInAlliance() || _accountManager->IsAllianceOfficer());
    if (Sign::IsBlank(fileNameInput->Value()))
        ProposeName();
}

/// One that no saved emblem has.
void EmblemEditorPanel::ProposeName() {
    std::string name;
    for (int number = 1; name.empty() || _accountManager->UserPrefs()->SavedEmblems.Contains(name); number++)
        name = "Emblem " + std::to_string(number);
    fileNameInput->SetText(name);
}

void EmblemEditorPanel::StoreDeletions() {
    if (std::exchange(_hasDeleted, false))
        _accountManager->SaveUserPrefs();
}

void EmblemEditorPanel::CreateNewLayer(const std::string& shapeId) {
    if (Emblem->HasRoomOrSays())
        Emblem->AddLayer(_emblemManager->CreateNewShapeLayer(shapeId, *Emblem));
}

// Layers.

void EmblemEditorPanel::OnLayerAdded(ShapeLayer* layer) {
    Ref<LayerListItem> row = _layerItem.Instantiate(&LayersContent->Owner());
    row->Owner().SetName(layer->Owner().Name());
    row->MoveToFirst();
    row->Setup(Emblem.Get(), layer);
    row->OnClick.AddListener([this, row] { SelectLayer(row->ShapeLayer(), row.Get()); });
}

void EmblemEditorPanel::OnLayerRemoved(ShapeLayer* layer) {
    if (_controls->Selected() == layer)
        _controls->Select(nullptr);
    for (Object* child : LayersContent->Owner().Children())
        if (auto* row = child->Get<LayerListItem>(); row->ShapeLayer() == layer)
            return row->Owner().Destroy();
}

void EmblemEditorPanel::SelectLayer(ShapeLayer* layer, LayerListItem* row) {
    if (selectedLayer)
        selectedLayer->ShowSelected(false);
    row->ShowSelected(true);
    selectedLayer = row;
    _controls->Select(layer);
}

void EmblemEditorPanel::OnColorPicked() { selectedLayer->ShowColor(); }

// Saved emblems.

void EmblemEditorPanel::ListEmblems() {
    const auto& emblems = _accountManager->UserPrefs()->SavedEmblems;
    _noEmblemsText->SetActive(emblems.empty());
    filesContent->Owner().DestroyChildren();
    for (auto& [name, emblem] : emblems) {
        Ref<EmblemFileListItem> row = _fileItem.Instantiate(&filesContent->Owner());
        row->fileName->SetPlainText(name);
        _emblemManager->LoadEmblem(name, *row->preview);
        row->OnClick.AddListener([this, name] { fileNameInput->SetText(name); });
        row->_delete->OnClick.AddListener([this, row] { DeleteEmblem(row.Get()); });
    }
}

void EmblemEditorPanel::DeleteEmblem(EmblemFileListItem* row) {
    _emblemManager->DeleteEmblem(row->fileName->Value());
    _hasDeleted = true;
    row->Owner().Destroy();
    _noEmblemsText->SetActive(_accountManager->UserPrefs()->SavedEmblems.empty());
}

/// An empty easel would only wipe out what is saved under that name. Whether the name will do is told in any case.
bool EmblemEditorPanel::IsWorthSaving() const { return !Emblem->Layers().empty() || Sign::IsBlank(fileNameInput->Value()); }

void EmblemEditorPanel::OnSaveButton() {
    if (!IsWorthSaving())
        return ErrorStingerPanel::Show("There is nothing on the easel yet.");
    _emblemManager->SaveEmblem(fileNameInput->Value(), *Emblem);
    ListEmblems();
}

void EmblemEditorPanel::OnLoadButton() { _emblemManager->LoadEmblem(fileNameInput->Value(), *Emblem); }

void EmblemEditorPanel::OnApplyButton() {
    const std::string name = fileNameInput->Value();
    if (IsWorthSaving())
        OnSaveButton();
    OnEmblemSelected.Invoke(name);
    Close(false);
}
