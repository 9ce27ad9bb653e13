/*
 * Lets the player pick the stones that a fusion will use up. InitFuseOptions switches the panel
 * into this mode for one target stone and fills the two slots with what was chosen before. After
 * that PickFood, the slot taps and the autoslot button change the slots, and each change ends in
 * UpdateFuseControls. Confirming reports both slots through OnFusionSelectionDone and then leaves
 * by the same way as cancelling. _targetFuseMod is needed throughout and is dropped in EndPicking.
 */
#include "characters/powerstones/ModDetailsWindow.h"
#include "characters/powerstones/ModFusion.h"
#include "characters/powerstones/ModIcons.h"
#include "characters/powerstones/ModInventoryPanel.h"
#include "model/characters/ModsUtility.h"
#include "ui/boxes/ErrorStingerPanel.h"

void ModInventoryPanel::InitPicking() {
    _fuseAutoslot->OnClick.AddListener(this, &ModInventoryPanel::OnFuseAutoslot);
    _fuseConfirm->OnClick.AddListener(this, &ModInventoryPanel::OnFuseConfirm);
    _fuseCancel->OnClick.AddListener(this, &ModInventoryPanel::LeavePicking);
    for (const Ref<ModSlot>& slot : FoodSlots())
        slot->OnTapped.AddListener(this, &ModInventoryPanel::OnFuseSlotTapped);
}

void ModInventoryPanel::InitFuseOptions(Shared<Mod> baseFuseMod, Shared<Mod> OneEquipped, Shared<Mod> TwoEquipped,
                                        bool comesFromInventoryScreen) {
    _animator->SetBool("fusion", true);
    _targetFuseMod = std::move(baseFuseMod);
    _stayInInventoryScreen = comesFromInventoryScreen;
    // Comes before the loop, which looks up the chosen stones among the icons in _inventoryItems.
    // A stone without an icon there isn't slotted.
    UpdateInventory(true);
    for (auto& [slot, mod] : {std::pair(_fuseSlotOne, OneEquipped), std::pair(_fuseSlotTwo, TwoEquipped)}) {
        slot->Setup(ModsUtility::ModData(_targetFuseMod.get())->_modShape, false, true);
        if (ModIcon* icon = mod ? ModIcons::Find(_inventoryItems, mod->ModId) : nullptr)
            slot->SetSlotted(icon->Mod());
    }
    UpdateFuseControls();
}

void ModInventoryPanel::UpdateFuseControls() {
    // The first empty slot is the one marked as next to be filled. When there is none the pointer
    // is null, so no slot is marked and autoslot is off.
    const ModSlot* empty = ModFusion::FirstEmpty(FoodSlots());
    _fuseAutoslot->SetInteractable(empty != nullptr);
    // One filled slot is enough to confirm.
    _fuseConfirm->SetActive(_fuseSlotOne->Slotted() || _fuseSlotTwo->Slotted());
    for (const Ref<ModSlot>& slot : FoodSlots())
        slot->SetSelected(slot.Get() == empty);
    UpdateHighlights();
}

void ModInventoryPanel::PickFood(const Shared<Mod>& mod) {
    if (const char* reason = ModFusion::WhyNotFood(*mod, *_targetFuseMod))
        return ErrorStingerPanel::Show(reason);
    // A stone that is already in a slot is taken out again. With no empty slot left, picking
    // another stone changes nothing.
    if (ModSlot* holding = ModFusion::SlotHolding(FoodSlots(), mod->ModId))
        holding->ClearSlotted();
    else if (ModSlot* empty = ModFusion::FirstEmpty(FoodSlots()))
        empty->SetSlotted(mod);
    UpdateFuseControls();
}

void ModInventoryPanel::OnFuseSlotTapped(ModSlot* slot) {
    slot->ClearSlotted();
    UpdateFuseControls();
}

void ModInventoryPanel::OnFuseAutoslot() {
    ModFusion::AutoSlot(FoodSlots(), ListedMods(), *_targetFuseMod);
    UpdateFuseControls();
}

void ModInventoryPanel::OnFuseConfirm() {
    // Has to come before LeavePicking, because EndPicking clears the signal's listeners.
    OnFusionSelectionDone.Invoke(_fuseSlotOne->Slotted(), _fuseSlotTwo->Slotted());
    LeavePicking();
}

void ModInventoryPanel::LeavePicking() {
    if (!_stayInInventoryScreen)
        return OnClose();  // without a motion, and nobody is told: it was only lent
    // Kept in a local because EndPicking drops the target, and its icon is looked up again after
    // the update.
    const int targetId = _targetFuseMod->ModId;
    EndPicking();
    UpdateInventory(false);
    // The window stays as it was left, in its fusion mode.
    _selectedInventoryItem = ModIcons::Find(_inventoryItems, targetId);
    _selectedModDetails->SetActive(true);
    UpdateHighlights();
}

void ModInventoryPanel::EndPicking() {
    _animator->SetBool("fusion", false);
    _targetFuseMod = nullptr;
    _stayInInventoryScreen = false;
    OnFusionSelectionDone = {};
}
