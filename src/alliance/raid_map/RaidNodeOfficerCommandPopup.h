#pragma once
#include "engine/canvas/InputField.h"
#include "ui/Panel.h"

class QLVButton;
enum class AllianceRaidNodeOfficerCommand : int;
struct AllianceRaidBattleNodeData;

/// What the officers want the others to do about a node of the raid: a sign, and a few words.
class RaidNodeOfficerCommandPopup : public Panel {
    OBJECT(RaidNodeOfficerCommandPopup, Panel)
public:
    void Init() override;
    /// After opening it. It closes again if the raid doesn't have that node.
    void Init(const AllianceRaidBattleNodeData* raidNodeData);

private:
    /// The one that is picked already is unpicked.
    void SelectCommand(AllianceRaidNodeOfficerCommand command);
    void OnApplyButton();
    void OnClearButton();
    Task<> UpdateAsync();

    Ref<Text> _title;
    Ref<InputField> _noteField;
    std::vector<Ref<QLVButton>> _commandButtons;
    std::vector<Ref<Object>> _commandParents;  // shine behind the one that is picked
    Ref<QLVButton> _applyButton, _clearButton;
    std::vector<Ref<Button>> _closeButtons;

    const AllianceRaidBattleNodeData* _raidNodeData = nullptr;
    AllianceRaidNodeOfficerCommand _currentlySelected{};
};
