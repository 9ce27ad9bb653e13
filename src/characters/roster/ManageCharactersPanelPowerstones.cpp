#include "account/PlayerAccount.h"
#include "characters/cards/CharacterSlotButton.h"
#include "characters/cards/ModSlot.h"
#include "characters/powerstones/ModEquipSubPanel.h"
#include "characters/roster/HomeStateUICharacterRenderer.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/ModBoardData.h"
#include "ui/bars/TopBarHUD.h"
#include "ui/controls/Lockable.h"
#include "ui/IfThere.h"

void ManageCharactersPanel::InitMods() {
    _modsButton->Button()->OnClick.AddListener(this, &ManageCharactersPanel::OnModsButtonPressed);
    for (const Ref<ModSlot>& icon : _modIcons)
        icon->OnTapped.AddListener(this, &ManageCharactersPanel::OnModIconButtonPressed);
    _modBoardGroup->OnModPanelClosed.AddListener(this, &ManageCharactersPanel::DeselectModsPanel);
    // The account tells nobody of a stone that was enhanced, fused or sold meanwhile.
    _modBoardGroup->OnModPanelClosed.AddListener(this, &ManageCharactersPanel::OnCharacterRosterUpdated);
    _modBoardGroup->OnBoardLevelledUp.AddListener(&HomeStateUICharacterRenderer::Celebrate);
}

void ManageCharactersPanel::OnModsButtonPressed() {
    _showModsInCharacterChiclets = !_showModsInCharacterChiclets;
    UpdateModVisuals();
}

void ManageCharactersPanel::UpdateModVisuals() {
    _modIconGroupObject->SetActive(_showModsInCharacterChiclets);
    _equipmentIconGroupObject->SetActive(!_showModsInCharacterChiclets);
    _modsButtonToggleAnimator->SetBool("showMods", _showModsInCharacterChiclets);
    UpdateMods();
    if (_selectedCharacterSlot && SlotsShowGearOrMods())
        for (const Ref<CharacterSlotButton>& slot : _ownedCharacterSlots)
            slot->ShowMods(_showModsInCharacterChiclets);
}

void ManageCharactersPanel::UpdateMods() {
    const Shared<Character> character = SelectedCharacter();
    if (!character || IsUnownedSelected()) {
        if (_modBoardGroup->Active())
            DeselectModsPanel();
        return;
    }
    if (_modBoardGroup->Active())
        _modBoardGroup->Redraw(*character);
    const ModBoardData* board = CharacterUtils::GetEquippedModBoard(character.get());
    const ModBoard untouched, *known = board ? character->ModBoards.Find(board->_guid) : nullptr;
    const ModBoard& filled = known ? *known : untouched;
    const size_t slots = board ? std::min(board->_modSlots.size(), _modIcons.size()) : 0;
    _modEquippedBoardTitle->SetText(board ? board->_boardName : "");
    IfThere::ShowFirst(_modIcons, int(slots));
    for (size_t i = 0; i < slots; i++) {
        ModSlot& icon = *_modIcons[i];
        icon.Setup(board->_modSlots[i], true, false);
        if (Shared<Mod> stone = i < filled.EquippedMods.size() ? _accountManager->GetMod(filled.EquippedMods[i]) : nullptr)
            icon.SetSlotted(std::move(stone));
        else if (int(i) >= filled.ModBoardLevel)
            icon.SetLocked(true, {});
        icon.ShowUpgradeNotice(true);
    }
    _modsBadge->SetActive(!_showModsInCharacterChiclets &&
                          ClientCharacterUtility::EmptyModSlotHasAvailableMod(character.get(), PlayerAccount()));
}

void ManageCharactersPanel::OnModIconButtonPressed(ModSlot*) {
    const Shared<Character> character = SelectedCharacter();
    if (!character || IsUnownedSelected())
        return;
    HideHud(true);
    _topBar->SetActive(false);
    _modBoardGroup->SetActive(true);
    _modBoardGroup->Setup(*character, 0);
}

void ManageCharactersPanel::DeselectModsPanel() {
    _modBoardGroup->SetActive(false);
    HideHud(false);
    _topBar->SetActive(true);
}
