/*
 * Declares the workshop's screen. Its canvas, lists and row template are open to CanvasHandler,
 * which fills them, while the buttons stay private. File rows reach the input field through the
 * static manager.
 */
#pragma once
#include "alliance/emblems/workshop/FileList.h"
#include "alliance/emblems/workshop/Layer.h"
#include "engine/canvas/InputField.h"
#include "engine/scene/Pattern.h"

class ShapeControls;

/// The workshop's screen: draws emblems that are kept as files.
class EmblemEditor : public Component {
    OBJECT(EmblemEditor, Component)
public:
    static inline Ref<EmblemEditor> manager;

    Ref<Widget> Canvas, ShapeContent, LayersContent, filesContent;
    Ref<InputField> fileNameInput;
    TemplateOf<Layer> _layerItem;

    void listFiles();
    /// Or none.
    void SelectLayer(ShapeLayer* layer, Layer* row);

protected:
    void OnCreated() override { manager = this; }
    void OnStarted() override;

private:
    TemplateOf<Button> _shapeItem;
    TemplateOf<FileList> filePanel;
    Ref<QLVButton> saveButton, loadButton, _closeButton;
    Ref<QLVButton> _flipHorizontal, _flipVertical, _centerHorizontal, _centerVertical;
    Ref<ShapeControls> _controls;

    // The marked row, or empty. It is kept so that the next choice can take the mark away.
    Ref<Layer> _selected;
};
