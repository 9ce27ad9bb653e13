/*
 * Carries out the panel's changes to the account: equipping and emptying slots, locking, filling a
 * board, levelling it and switching boards. Each action waits for the account manager under a
 * WaitingGuard. Most then redraw the board or the list and restore the picks that the redraw has
 * dropped.
 */
#include "account/PlayerAccount.h"
#include "characters/powerstones/ModEquipSubPanel.h"
#include "characters/powerstones/ModFusion.h"
#include "characters/powerstones/ModIcons.h"
#include "characters/powerstones/ModPayments.h"
#include "characters/powerstones/ModSale.h"
#include "characters/roster/Affording.h"
#include "model/characters/ModBoardData.h"
#include "model/characters/ModsUtility.h"
#include "model/characters/UpgradeCosts.h"
#include "ui/boxes/ErrorStingerPanel.h"
#include "ui/boxes/WaitingGuard.h"

void ModEquipSubPanel::TryEquipMod() {
    const Ref<ModSlot> slot = _currentSelectedSlot;
    Shared<Mod> mod = PickedMod();
    const Shared<Mod> slotted = SlottedMod();
    const ModData *data = ModsUtility::ModData(mod.get()), *slottedData = ModsUtility::ModData(slotted.get());
    if (!slot || (!mod && !slotted) || (mod && (!data || data->_modShape != slot->Shape())))
        return;
    // Picking the stone that already sits in the slot means taking it out: with stone 7 in both
    // places, mod becomes null and EquipModAsnyc empties the slot.
    if (mod && slotted && mod->ModId == slotted->ModId)
        mod = nullptr;
    // Stone and slot are captured by value, so a later change of picks can't alter what a delayed
    // confirmation carries out.
    auto equip = [this, mod, slot] { Start(EquipModAsnyc(mod, slot)); };
    if (slottedData)
        ModPayments::ConfirmUnequip(*slottedData, equip);
    else
        equip();
}

/// Without a stone it empties the slot.
Task<> ModEquipSubPanel::EquipModAsnyc(Shared<Mod> mod, Ref<ModSlot> slot) {
    WaitingGuard waiting;
    const int slotIndex = int(std::ranges::find(_slots, slot) - _slots.begin());
    if (mod)
        co_await _accountManager->EquipMod(CurrentCharacter(), GetEquippedModBoard(), mod, slotIndex);
    else
        co_await _accountManager->UnequipMod(CurrentCharacter(), GetEquippedModBoard(), slotIndex);
    SelectBoard(GetEquippedModBoard());
    // SelectBoard has just forgotten the slot, so this picks it again. Without that call it would
    // count as a second tap and close the window.
    OnModSlotSelected(slot.Get());
}

Task<> ModEquipSubPanel::TryLockItem() {
    const Shared<Mod> mod = PickedMod();
    if (!mod)
        co_return;
    WaitingGuard waiting;
    co_await _accountManager->LockMod(mod, !mod->Locked);
    UpdateInventory();
    // Refilling the list dropped the pick, so the stone's icon is tapped anew, which also redraws
    // the windows with its new lock state.
    OnInventoryItemTapped(ModIcons::Find(_inventoryItems, mod->ModId));
}

Task<> ModEquipSubPanel::TryAutoSlot() {
    OnCurrentEquippedInfoCloseButton();
    WaitingGuard waiting;
    // Waits for a running sale to end before stones are chosen. The board and its stones are read
    // only after that.
    co_await Until([] { return !ModSale::IsUnderWay(); });
    const ModBoardData* board = GetEquippedModBoard();
    std::vector<Shared<Mod>> slotted;
    const auto level = size_t(GetModBoardLevel(board, &slotted));
    bool lacksStones = false;
    // Only slots within the level are filled: level 3 on a board of six covers indices 0 to 2.
    for (size_t i = 0; i < std::min(level, slotted.size()); i++) {
        if (slotted[i])
            continue;
        const Shared<Mod> best = ModsUtility::GetBestModForSlot(PlayerAccount(), board->_modSlots[i]);
        // A missing stone doesn't end the loop, as later slots may still find one. A failed equip
        // does.
        if (!best)
            lacksStones = true;
        else if (!co_await _accountManager->EquipMod(CurrentCharacter(), board, best, int(i)))
            break;
    }
    StartAfresh();
    if (lacksStones)
        ErrorStingerPanel::Show(ModFusion::TOO_FEW_STONES_TEXT);
}

Task<> ModEquipSubPanel::TryLevelUpBoard() {
    const ModBoardData* board = GetEquippedModBoard();
    if (!AffordsOrOffers(UpgradeCosts::BoardLevelUp(GetModBoardLevel(board)).value()))
        co_return;
    WaitingGuard waiting;
    const bool isRaised = co_await _accountManager->UpgradeModBoard(CurrentCharacter(), board);
    StartAfresh();
    // Raised after the redraw and only on success, so listeners find the panel up to date.
    if (isRaised)
        OnBoardLevelledUp.Invoke();
}

Task<> ModEquipSubPanel::TryEquipboard() {
    OnCurrentEquippedInfoCloseButton();
    WaitingGuard waiting;
    co_await _accountManager->AssignModBoard(CurrentCharacter(), _displayedBoard);
}
