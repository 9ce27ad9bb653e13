/*
 * Wires the workshop's screen: shape buttons add layers through CanvasHandler, saving and loading
 * go through EmblemManager under the name in the input field, and the flip and centre buttons lead
 * to the shape controls. SelectLayer keeps the marked row and the layer in the controls together.
 */
#include "alliance/emblems/workshop/EmblemEditor.h"
#include "alliance/emblems/ShapeControls.h"
#include "alliance/emblems/workshop/CanvasHandler.h"
#include "alliance/emblems/workshop/EmblemManager.h"
#include "alliance/emblems/workshop/EmblemWorkshop.h"

FIELDS(EmblemEditor, Canvas, ShapeContent, LayersContent, filesContent, fileNameInput, _layerItem, _shapeItem, filePanel,
       saveButton, loadButton, _closeButton, _flipHorizontal, _flipVertical, _centerHorizontal, _centerVertical, _controls)

void EmblemEditor::OnStarted() {
    _controls->Init();
    _flipHorizontal->OnClick.AddListener(_controls.Get(), &ShapeControls::flipHorizontal);
    _flipVertical->OnClick.AddListener(_controls.Get(), &ShapeControls::flipVertical);
    _centerHorizontal->OnClick.AddListener(_controls.Get(), &ShapeControls::centerHorizontal);
    _centerVertical->OnClick.AddListener(_controls.Get(), &ShapeControls::centerVertical);
    _closeButton->OnClick.AddListener([] { EmblemWorkshop::SetIsOpen(false); });
    saveButton->OnClick.AddListener([this] {
        EmblemManager::manager->SaveEmblem(fileNameInput->Value());
        listFiles();
    });
    // The drawing is replaced, and without a canvas the layers go onto the editor's own.
    loadButton->OnClick.AddListener([this] { EmblemManager::manager->LoadEmblem(fileNameInput->Value(), true, nullptr, false); });
    EmblemManager::manager->E_Prefabs.List(_shapeItem, ShapeContent->Owner(),
                                           [](const std::string& name) { CanvasHandler::manager->addLayer(name, true); });
    listFiles();
}

void EmblemEditor::listFiles() {
    // All rows are made anew, so a file that is saved twice still has one row.
    filesContent->Owner().DestroyChildren();
    // The row reads Name when it starts, so it is set right after the row is made.
    for (const std::string& name : EmblemManager::manager->FileNames())
        filePanel.Instantiate(&filesContent->Owner())->Name = name;
}

void EmblemEditor::SelectLayer(ShapeLayer* layer, Layer* row) {
    // The old row loses its mark before the new one gets it. The other way round, choosing the
    // same row again would leave it unmarked.
    if (_selected)
        _selected->ShowSelected(false);
    if (row)
        row->ShowSelected(true);
    _selected = row;
    _controls->Select(layer);
}
