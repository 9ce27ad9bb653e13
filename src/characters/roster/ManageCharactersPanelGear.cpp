/*
 * Shows the selected hero's gear in two rows of icons, opens the details of one slot and crafts
 * the next piece for each slot in one go. A press on either row arrives at OnEquipmentSlotPressed,
 * which opens, switches or closes the details. When the craft inventory changes,
 * UpdateEquipmentVisuals refills the icons and any open details.
 */
#include "account/PlayerAccount.h"
#include "characters/cards/EquipmentIcon.h"
#include "characters/gear/ManageCharactersNextBossProgress.h"
#include "characters/roster/EquipmentDeepLink.h"
#include "characters/roster/HomeStateUICharacterRenderer.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "ui/boxes/ErrorStingerPanel.h"
#include "ui/boxes/WaitingGuard.h"

void ManageCharactersPanel::InitGear() {
    _accountManager->OnCraftItemInventoryUpdated.AddListener(this, &ManageCharactersPanel::UpdateEquipmentVisuals);
    // DeselectEquipmentDetails doesn't touch the HUD, so it is brought back when the details
    // report that they have closed.
    _equipmentDeeplink->OnEpuipmentDeepLinkClosed.AddListener(this, [this] { HideHud(false); });
    _craftAllButton->OnClick.AddListener(this, [this] { Start(CraftAll()); });
    for (auto* icons : {&_equipmentIcons, &_equipmentPanelIcons})
        for (const Ref<EquipmentIcon>& icon : *icons)
            icon->OnEquipmentIconPressed.AddListener(this, &ManageCharactersPanel::OnEquipmentSlotPressed);
}

void ManageCharactersPanel::UpdateEquipmentVisuals() {
    // Asked before the icons are filled again. The same icon then holds the slot's current piece,
    // and the details are reopened from it.
    EquipmentIcon* highlighted = TestEquipSelection();
    const Shared<Character> character = SelectedCharacter();
    for (size_t i = 0; i < _equipmentIcons.size(); i++) {
        const EquipmentSlotType slot = EQUIPMENT_SLOTS[i];
        // Without a hero the icons are still filled, with no piece, which clears what they showed
        // before.
        EquipmentData* worn = character ? CharacterUtils::GetEquipmentInSlot(character.get(), slot) : nullptr;
        _equipmentIcons[i]->Init(worn, slot, character, true, true, false);
        _equipmentPanelIcons[i]->Init(worn, slot, character, true, true, false);
    }
    if (highlighted)
        SetReturnEquipmentPanel(highlighted);
}

EquipmentIcon* ManageCharactersPanel::TestEquipSelection() const {
    auto found = std::ranges::find_if(_equipmentPanelIcons, [](auto& icon) { return icon->IsHighlighted(); });
    // A highlight counts only while the details are open.
    return _equipmentDeeplink->Active() && found != _equipmentPanelIcons.end() ? found->Get() : nullptr;
}

void ManageCharactersPanel::SetReturnEquipmentPanel(EquipmentIcon* equip) {
    // Compares slot types and not icons, because the pressed one may be from the row round the
    // hero. Its counterpart beside the details is then highlighted.
    for (const Ref<EquipmentIcon>& icon : _equipmentPanelIcons)
        icon->Highlight(icon->EquipmentSlotType() == equip->EquipmentSlotType());
    ShowEquipmentDeepLink(equip->EquipmentSlotType(), equip->Equipment());
}

void ManageCharactersPanel::SelectEquipmentSlot(EquipmentSlotType slotType) {
    for (const Ref<EquipmentIcon>& icon : _equipmentIcons)
        if (icon->EquipmentSlotType() == slotType)
            return OnEquipmentSlotPressed(icon.Get());
}

void ManageCharactersPanel::OnEquipmentSlotPressed(EquipmentIcon* equipmentSlot) {
    const EquipmentIcon* shown = TestEquipSelection();
    // With the details open on one slot, pressing that slot again closes them and pressing another
    // switches to it. Without a hero a press can only close.
    const bool opens = SelectedCharacter() && !(shown && shown->EquipmentSlotType() == equipmentSlot->EquipmentSlotType());
    HideHud(opens);
    opens ? SetReturnEquipmentPanel(equipmentSlot) : DeselectEquipmentDetails();
}

void ManageCharactersPanel::ShowEquipmentDeepLink(EquipmentSlotType slotType, EquipmentData* equipment) {
    const Shared<Character> character = SelectedCharacter();
    if (!character)
        return;
    _nextBossGroup->SetActive(true);
    _nextBossGroup->Init();
    _craftAllButton->SetActive(_accountManager->IsFeatureUnlocked(Records().Get<FeatureUnlockGlobalsData>()->_crafting));
    _equipmentDeeplink->SetActive(true);
    // The callback only puts the details away; the HUD returns through the closed event hooked up
    // in InitGear.
    _equipmentDeeplink->Init(character, slotType, equipment, [this] { DeselectEquipmentDetails(); });
}

void ManageCharactersPanel::DeselectEquipmentDetails() {
    _nextBossGroup->SetActive(false);
    _equipmentDeeplink->SetActive(false);
    for (const Ref<EquipmentIcon>& icon : _equipmentPanelIcons)
        icon->Highlight(false);
}

Task<> ManageCharactersPanel::CraftAll() {
    if (!SelectedCharacter())
        co_return;
    // The hero is remembered by id, because the selection may change during the waits below. The
    // crafting goes on for the one it was started for.
    const std::string id = SelectedCharacter()->UnitDataID;
    bool triedAny = false, craftedAny = false;
    WaitingGuard waiting;
    for (EquipmentSlotType slot : EQUIPMENT_SLOTS) {
        // Fetched anew for each slot, since a craft before it may have changed the hero. One pass
        // is made, so each slot gets at most one piece.
        const Shared<Character> character = _accountManager->GetCharacterByUnitID(id, true);
        EquipmentData* next = character ? CharacterUtils::GetNextBestEquipment(character.get(), slot) : nullptr;
        // A slot is skipped if it has no next piece, if the hero can't equip it or if it can't be
        // crafted. The other slots are still tried.
        if (!next || !CharacterUtils::CanEquip(character.get(), next, false, true) ||
            !ClientCharacterUtility::CanCraftEquipment(PlayerAccount(), next))
            continue;
        triedAny = true;
        // One success is enough: with two tries of which the second fails, the result stays true.
        craftedAny |= co_await _accountManager->CraftEquipment(character, next, false);
    }
    // There are three outcomes: a celebration if anything was crafted, the message if nothing
    // could be tried, and neither if every try failed.
    if (craftedAny)
        HomeStateUICharacterRenderer::Celebrate();
    else if (!triedAny)
        ErrorStingerPanel::Show("No craftable equipment");
}
