/*
 * Fuses a base stone with others of its tier. Setup takes the base stone and shows what the next
 * tier would bring, what it costs and as many consume slots as the recipe needs. Tapping a slot
 * opens a list of candidates, and tapping those fills or clears slots; auto-slotting does so at
 * once. After a fusion the stone is fetched again by its id and compared with its former self in
 * the results. The visible slots define the recipe's size, so the other steps go through
 * ConsumeSlots.
 */
#include "characters/powerstones/ModFusePanel.h"
#include "account/PlayerAccount.h"
#include "characters/cards/CraftItemIcon.h"
#include "characters/powerstones/ModDetailsWindow.h"
#include "characters/powerstones/ModDetailsWindowStatRow.h"
#include "characters/powerstones/ModFusion.h"
#include "characters/powerstones/ModIcons.h"
#include "characters/powerstones/ModPayments.h"
#include "characters/powerstones/ModStatLine.h"
#include "model/characters/ModInventory.h"
#include "model/characters/ModsUtility.h"
#include "model/characters/UpgradeCosts.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "ui/CloseBy.h"

FIELDS(ModFusePanel, _closeButtons, _fusionResultsCloseButtons, _showEquippedInConsumeMods, _fuseConsumeSelectGroup,
       _fuseModsConsumeGroup, _fuseCraftingMatsGroup, _cantUpgradeGroup, _fusionResultsGroup, _fuseConsumeSelectInventory,
       _fuseButton, _autoSlot, _fuseConsumeMods, _fuseCosts, _fuseCoinCostAmount, _fuseResultText, _fustCoinImage,
       _fuseResultModIcon, _fuseResultUpgradedIcon, _mainStatRows, _subStatRows, _newStatRow, _fusionResultsDetails)

void ModFusePanel::Init() {
    Panel::Init();
    CloseBy(_closeButtons, this);
    _fuseButton->OnClick.AddListener(this, &ModFusePanel::OnFuseButton);
    _autoSlot->OnClick.AddListener(this, &ModFusePanel::OnAutoSlotFuse);
    _showEquippedInConsumeMods->OnValueChanged.AddListener(this, &ModFusePanel::UpdateFuseConsumeInventoryList);
    for (const Ref<ModSlot>& slot : _fuseConsumeMods)
        slot->OnTapped.AddListener(this, &ModFusePanel::OnFuseModSlotTapped);
    for (const Ref<Button>& button : _fusionResultsCloseButtons)
        button->OnClick.AddListener(this, &ModFusePanel::CloseFusionResults);
}

void ModFusePanel::OnOpen() {
    Panel::OnOpen();
    _fusionResultsGroup->SetActive(false);
    _accountManager->OnCraftItemInventoryUpdated.AddListener(this, &ModFusePanel::UpdateCraftItemCosts);
    _accountManager->CurrencyUpdated.AddListener(this, &ModFusePanel::UpdateCraftItemCosts);
    // The panel opens without a base stone; a call of Setup afterwards brings one.
    UpdateInventory();
}

void ModFusePanel::OnClose() {
    // Matches the listeners added in OnOpen, so costs are refreshed only while the panel is open.
    _accountManager->OnCraftItemInventoryUpdated.RemoveListener(this, &ModFusePanel::UpdateCraftItemCosts);
    _accountManager->CurrencyUpdated.RemoveListener(this, &ModFusePanel::UpdateCraftItemCosts);
    Panel::OnClose();
}

void ModFusePanel::UpdateInventory() {
    DeselectFuseConsumeSlot();
    _baseMod = nullptr;
    _cantUpgradeGroup->SetActive(true);
}

void ModFusePanel::Setup(Shared<Mod> mod) {
    _baseModData = ModsUtility::ModData(mod.get());
    // A null stone, or one without data, leads to the state without a base stone. FuseModAsnyc
    // counts on this if the stone can't be found afterwards.
    if (!_baseModData)
        return UpdateInventory();
    _baseMod = std::move(mod);
    InitFuseGroup();
}

void ModFusePanel::InitFuseGroup() {
    // Null at the top tier. The stats are still shown then, but costs, consume slots and the
    // upgraded icon are hidden.
    const ModData* nextTier = ModsUtility::GetNextTierMod(_baseModData);
    DeselectFuseConsumeSlot();
    _fuseResultModIcon->SetSprite(_baseModData->_iconAsset);
    _fuseResultText->SetText(nextTier ? Format("Upgrade Tier {0} -> {1}", _baseModData->_tier, nextTier->_tier) : "");
    _fuseResultUpgradedIcon->SetActive(nextTier != nullptr);
    _fuseCraftingMatsGroup->SetActive(nextTier != nullptr);
    _fuseModsConsumeGroup->SetActive(nextTier != nullptr);
    _cantUpgradeGroup->SetActive(!nextTier);
    ShowStats(nextTier);
    if (!nextTier)
        return;
    _fuseResultUpgradedIcon->SetSprite(nextTier->_iconAsset);
    SetUpConsumeSlots();
    UpdateCraftItemCosts();
}

void ModFusePanel::ShowStats(const ModData* nextTier) {
    auto showLine = [](ModDetailsWindowStatRow& row, const ModStatLine& line) {
        row.MainStatText->SetText(line.TextWithRange(true));
    };
    FillRows(_subStatRows, ModStatLine::Substats(*_baseMod), showLine);
    _newStatRow->SetActive(nextTier != nullptr);
    // Without a next tier the stone's own main stat is listed. Otherwise the first row shows the
    // range that the next tier's main stat can take, while the substats remain the present ones.
    if (!nextTier)
        return FillRows(_mainStatRows, ModStatLine::Main(*_baseMod), showLine);
    // Written directly and not through FillRows, so the row has to be switched on here.
    _mainStatRows[0]->SetActive(true);
    _mainStatRows[0]->MainStatText->SetText(
        ModIcon::GetPrimaryStatRangesDisplayText(nextTier, Records().Globals()->_combatGlobals));
}

void ModFusePanel::SetUpConsumeSlots() {
    const int required = _baseModData->_fusionModsRequired;
    if (required > int(_fuseConsumeMods.size()))
        Log::Error("not enough mod slots in the UI for fusion recepie. need {0}", required);
    for (int i = 0; const Ref<ModSlot>& slot : _fuseConsumeMods) {
        // With two stones required, indices 0 and 1 are shown and the rest hidden. ConsumeSlots
        // later reads the recipe's size from this visibility.
        slot->SetActive(i++ < required);
        slot->Setup(_baseModData->_modShape, false, false);
    }
}

void ModFusePanel::UpdateCraftItemCosts() {
    // The account can report changes before a stone has been set up.
    if (!_baseModData)
        return;
    const std::optional<CostData> price = UpgradeCosts::Fusion(*_baseModData);
    // A fusion may have no price; the coin image and the amount are then blanked rather than left
    // from the last stone.
    const CurrencyData* currency = price ? price->_currency.Data() : nullptr;
    _fustCoinImage->SetSprite(currency ? currency->_iconAsset : AssetReference());
    _fuseCoinCostAmount->SetText(price ? NumberText(price->_amount, "N0") : "");
    ModPayments::ShowFusionMaterials(_fuseCosts, *_baseModData);
}

std::vector<Ref<ModSlot>> ModFusePanel::ConsumeSlots() const {
    std::vector<Ref<ModSlot>> slots = _fuseConsumeMods;
    std::erase_if(slots, [](const Ref<ModSlot>& slot) { return !slot->Owner().ActiveSelf(); });
    return slots;
}

void ModFusePanel::SelectConsumeSlot(ModSlot* slot) {
    // Passing null unmarks all slots, which is how DeselectFuseConsumeSlot uses it.
    _selectFusingConsumeModSlot = slot;
    for (const Ref<ModSlot>& each : _fuseConsumeMods)
        each->SetSelected(each.Get() == slot);
}

void ModFusePanel::DeselectFuseConsumeSlot() {
    SelectConsumeSlot(nullptr);
    _fuseConsumeSelectGroup->SetActive(false);
}

void ModFusePanel::OnFuseModSlotTapped(ModSlot* slot) {
    if (!_baseMod)
        return;
    // A second tap on the selected slot closes the list.
    if (slot == _selectFusingConsumeModSlot.Get())
        return DeselectFuseConsumeSlot();
    SelectConsumeSlot(slot);
    UpdateFuseConsumeInventoryList();
}

void ModFusePanel::UpdateFuseConsumeInventoryList() {
    std::vector<Shared<Mod>> candidates = PlayerAccount().Mods->AllMods;
    std::erase_if(candidates, [this](const Shared<Mod>& mod) {
        const ModData* data = ModsUtility::ModData(mod.get());
        // Drops stones without data, which the sort below couldn't handle, those of another tier
        // and the base stone itself. Stones that aren't free appear only while the toggle is on.
        return !data || data->_tier != _baseModData->_tier || mod->ModId == _baseMod->ModId ||
               (!_showEquippedInConsumeMods->IsOn() && !ModFusion::IsFree(*mod));
    });
    std::ranges::stable_sort(candidates, {}, [](const Shared<Mod>& mod) {
        // False sorts before true, so unequipped stones come first, unlocked before locked, and
        // then by shape. A locked unequipped stone thus precedes an unlocked equipped one. Ties
        // keep the inventory's order.
        return std::tuple(!mod->CharacterEquipped.empty(), mod->Locked, ModsUtility::ModData(mod.get())->_modShape);
    });
    _fuseConsumeSelectGroup->SetActive(true);
    ModIcons::Fill(_fuseConsumeSelectInventory, candidates, this, &ModFusePanel::OnFuseConsumeInventoryItemTapped);
    UpdateHighlights();
}

void ModFusePanel::UpdateHighlights() {
    // An icon may hold no stone, so that is checked before its id is read.
    for (const Ref<ModIcon>& icon : _fuseConsumeSelectInventory)
        icon->Highlight(icon->Mod() && ModFusion::SlotHolding(_fuseConsumeMods, icon->Mod()->ModId));
}

void ModFusePanel::OnFuseConsumeInventoryItemTapped(ModIcon* icon) {
    // A stone that already fills a slot is taken out again, whichever slot is selected.
    if (ModSlot* holding = ModFusion::SlotHolding(_fuseConsumeMods, icon->Mod()->ModId))
        holding->ClearSlotted();
    else if (ModFusion::IsFree(*icon->Mod())) {
        // This replaces whatever the selected slot held. The selection then moves to the first
        // empty slot; if none is left it stays, and the next free stone tapped replaces this one.
        // Stones that aren't free can be seen but not slotted.
        _selectFusingConsumeModSlot->SetSlotted(icon->Mod());
        if (ModSlot* next = ModFusion::FirstEmpty(ConsumeSlots()))
            SelectConsumeSlot(next);
    }
    UpdateHighlights();
}

void ModFusePanel::OnAutoSlotFuse() {
    if (!_baseMod)
        return;
    ModFusion::AutoSlot(ConsumeSlots(), PlayerAccount().Mods->AllMods, *_baseMod);
    UpdateHighlights();
}

void ModFusePanel::OnFuseButton() {
    // _baseMod is tested first, because _baseModData may only be dereferenced with a stone set up.
    if (_baseMod && ModFusion::CanFuse(*_baseModData, ConsumeSlots()))
        Start(FuseModAsnyc());
}

Task<> ModFusePanel::FuseModAsnyc() {
    // Held through the wait, since Setup replaces _baseMod and the results need the stone from
    // before.
    const Shared<Mod> oldMod = _baseMod;
    const bool isFused = co_await ModFusion::Fuse(oldMod->ModId, ConsumeSlots());
    Setup(_accountManager->GetMod(oldMod->ModId));
    // Setup leaves _baseMod null if the stone is no longer found, and then there is nothing to
    // compare.
    if (isFused && _baseMod)
        ShowFusionResults(oldMod, _baseMod);
}

void ModFusePanel::ShowFusionResults(Shared<Mod> oldMod, Shared<Mod> mod) {
    _fusionResultsGroup->SetActive(true);
    // The former stone serves as the comparison, and substats it lacked are marked as new.
    _fusionResultsDetails->Init(std::move(mod), std::move(oldMod), true);
}

void ModFusePanel::CloseFusionResults() {
    _fusionResultsGroup->SetActive(false);
    // Leaving the results closes the whole panel and doesn't return to the fusion view.
    Close(true);
}
