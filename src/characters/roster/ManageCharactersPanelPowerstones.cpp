/*
 * Switches the roster between showing gear and showing mods, and opens the mod board of the
 * selected character. One flag, _showModsInCharacterChiclets, decides which icon group is visible,
 * and UpdateModVisuals carries it to the button's animator and the owned cards. UpdateMods draws
 * the equipped board anew from the current selection. Tapping a mod icon hides the HUD and top bar
 * before the board is set up, and DeselectModsPanel brings both back.
 */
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
    // In the Stars, Loyalty and DamageType orders the cards' feet are taken, so the flag waits
    // until the order changes.
    if (_selectedCharacterSlot && SlotsShowGearOrMods())
        for (const Ref<CharacterSlotButton>& slot : _ownedCharacterSlots)
            slot->ShowMods(_showModsInCharacterChiclets);
}

void ManageCharactersPanel::UpdateMods() {
    const Shared<Character> character = SelectedCharacter();
    if (!character || IsUnownedSelected()) {
        // Closing also shows the HUD and top bar, so it is done only for an open board; otherwise
        // a mere redraw would bring back a HUD that another panel had hidden.
        if (_modBoardGroup->Active())
            DeselectModsPanel();
        return;
    }
    if (_modBoardGroup->Active())
        _modBoardGroup->Redraw(*character);
    const ModBoardData* board = CharacterUtils::GetEquippedModBoard(character.get());
    _modEquippedBoardTitle->SetText(board ? board->_boardName : "");
    ModSlot::ShowEquippedBoard(_modIcons, *character, [this](int id) { return _accountManager->GetMod(id); }, true, true);
    // The badge points to the mods view, so it goes out once that view is shown.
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
