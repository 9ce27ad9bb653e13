#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class Emblem;
class EmblemFileListItem;
class GravemoorEmblemManager;
class InputField;
class LayerListItem;
class QLVButton;
class ShapeControls;
class ShapeLayer;

/// Where the player draws emblems, and keeps them on this device. What he draws stays when he leaves. Leaders and officers hang
/// one for the alliance.
class EmblemEditorPanel : public Panel {
    OBJECT(EmblemEditorPanel, Panel)
public:
    /// The player wants the emblem of this name for his alliance. It is saved, unless its name was refused or nothing drawn.
    Signal<std::string> OnEmblemSelected;

    void Init() override;
    void CreateNewLayer(const std::string& shapeId);
    void ListEmblems();

protected:
    void OnOpen() override;

private:
    void StoreDeletions();
    void SelectLayer(ShapeLayer* layer, LayerListItem* row);
    void OnLayerAdded(ShapeLayer* layer);
    void OnLayerRemoved(ShapeLayer* layer);
    void OnColorPicked();
    void ProposeName();
    void DeleteEmblem(EmblemFileListItem* row);
    bool IsTaken(const std::string& name) const;
    bool IsWorthSaving() const;
    /// Under any name.
    bool IsDrawingSaved() const;
    // Both ask before they destroy another drawing than the one that is meant.
    void Load(const std::string& name);
    void Save(Action then);
    void OnSaveButton();
    void OnLoadButton();
    void OnApplyButton();

    Ref<::Emblem> Emblem;
    Ref<Widget> ShapeContent, LayersContent, filesContent;
    TemplateOf<Button> _shapeItem;
    TemplateOf<LayerListItem> _layerItem;
    TemplateOf<EmblemFileListItem> _fileItem;
    Ref<InputField> fileNameInput;
    Ref<Text> _noEmblemsText;
    Ref<QLVButton> saveButton, loadButton, applyButton, backButton;
    Ref<QLVButton> _flipHorizontal, _flipVertical, _centerHorizontal, _centerVertical;
    Ref<ShapeControls> _controls;

    GravemoorEmblemManager* _emblemManager = nullptr;
    Ref<LayerListItem> selectedLayer;
    std::string _madeFrom;     // the saved emblem that the drawing began as, or was last saved as
    bool _hasDeleted = false;  // since the preferences were last stored
};
