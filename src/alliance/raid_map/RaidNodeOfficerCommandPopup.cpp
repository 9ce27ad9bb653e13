/*
 * Lets the player pick one command and write a note for a raid node, then sends both through the
 * account manager. The first Init wires the buttons; the second fills the popup from the raid's
 * record of the node and must run before anything is applied, since UpdateAsync reads the node
 * stored there. Apply and clear both end in UpdateAsync, which closes the popup only when the
 * update succeeds.
 */
#include "alliance/raid_map/RaidNodeOfficerCommandPopup.h"
#include "account/AccountManager.h"
#include "model/alliance/AllianceRaid.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/battle/BattleData.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/QLVButton.h"

FIELDS(RaidNodeOfficerCommandPopup, _title, _noteField, _commandButtons, _commandParents, _applyButton, _clearButton,
       _closeButtons)

void RaidNodeOfficerCommandPopup::Init() {
    Panel::Init();
    // Buttons stand in the order of the enum's values from 1: the third picks command 3, and
    // SelectCommand lights the third of _commandParents for it.
    for (int command = 0; const Ref<QLVButton>& button : _commandButtons)
        button->OnClick.AddListener(this, [this, chosen = AllianceRaidNodeOfficerCommand(++command)] { SelectCommand(chosen); });
    for (const Ref<Button>& button : _closeButtons)
        button->OnClick.AddListener(this, [this] { Close(false); });
    _applyButton->OnClick.AddListener(this, &RaidNodeOfficerCommandPopup::OnApplyButton);
    _clearButton->OnClick.AddListener(this, &RaidNodeOfficerCommandPopup::OnClearButton);
}

void RaidNodeOfficerCommandPopup::Init(const AllianceRaidBattleNodeData* raidNodeData) {
    _raidNodeData = raidNodeData;
    _title->SetText(raidNodeData->_battle ? raidNodeData->_battle->_name : "");
    const AllianceRaid* raid = _accountManager->AllianceRaid();
    const AllianceRaidNodeInfo* info = raid ? raid->NodeInfos.Find(raidNodeData->_guid) : nullptr;
    if (!info)
        return Close(false);
    // SelectCommand is a toggle: with command 2 still set from an earlier node, a new node with
    // command 2 would come up unpicked.
    _currentlySelected = AllianceRaidNodeOfficerCommand::None;
    SelectCommand(info->OfficerCommand);
    _noteField->SetText(info->OfficerNote);
}

void RaidNodeOfficerCommandPopup::SelectCommand(AllianceRaidNodeOfficerCommand command) {
    _currentlySelected = command == _currentlySelected ? AllianceRaidNodeOfficerCommand::None : command;
    for (int i = 0; const Ref<Object>& light : _commandParents)
        light->SetActive(int(_currentlySelected) == ++i);
}

void RaidNodeOfficerCommandPopup::OnApplyButton() {
    if (AllianceRaidUtility::IsNoteValid(_noteField->Value()))
        Start(UpdateAsync());
    else
        MessageBoxPanel::ShowMessageBox("Error", "Message too long.");
}

void RaidNodeOfficerCommandPopup::OnClearButton() {
    _noteField->SetText("");
    // Passing the current pick to the toggle leaves None, and None stays None.
    SelectCommand(_currentlySelected);
    Start(UpdateAsync());
}

Task<> RaidNodeOfficerCommandPopup::UpdateAsync() {
    const WaitingGuard waiting;
    if (co_await _accountManager->UpdateAllianceRaidNote(_raidNodeData->_guid, _noteField->Value(), _currentlySelected))
        Close(false);
}
