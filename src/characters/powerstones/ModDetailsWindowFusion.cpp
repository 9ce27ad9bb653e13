/*
 * Fuses the stone on view with the stones put into two food slots. OnFuseButton opens the mode, a
 * tapped slot opens the inventory, and the inventory's answer comes back through
 * EquipInventorySelectedMods, which fills the slots and refreshes the cost area. OnFuseNowButton
 * checks once more before FuseModAsnyc starts.
 */
#include "characters/powerstones/ModDetailsWindow.h"
#include "characters/powerstones/ModFusion.h"
#include "characters/powerstones/ModInventoryPanel.h"
#include "characters/powerstones/ModPayments.h"
#include "model/characters/Mod.h"
#include "model/characters/UpgradeCosts.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/UIManager.h"

void ModDetailsWindow::OnFuseButton() {
    // UpdateFusionVisuals dereferences _data without a check, so the mode must not open without
    // it.
    if (!_data)
        return;
    OpenMode(true);
    for (const Ref<ModSlot>& slot : FoodSlots())
        slot->Setup(_data->_modShape, false, true);
    UpdateFusionVisuals();
}

void ModDetailsWindow::UpdateFusionVisuals() {
    const std::optional<CostData> price = UpgradeCosts::Fusion(*_data);
    _costPurchaseButton->SetActive(price.has_value());
    if (price)
        _costPurchaseButton->SetCost(*price);
    ModPayments::ShowFusionMaterials(_craftIcons, *_data);
    // Ready means that the recipe's materials are there and neither food slot is empty. The price
    // plays no part here.
    const bool isReady =
        ModPayments::HasAll(UpgradeCosts::Materials(_data->_fusionRecipe)) && !ModFusion::FirstEmpty(FoodSlots());
    _costButtonCTAText->SetText(Format("Create a tier {0} Powerstone.", _data->_tier + 1));
    _costButtonCTAText->SetActive(isReady);
    _costWarningText->SetActive(!isReady);
    _costPurchaseButton->SetInteractable(isReady);
}

void ModDetailsWindow::OnModFoodSlotTapped() {
    auto* uiManager = ServiceLocator::Get<UIManager>();
    // Has to be read before Open below, after which the panel would count as open in any case.
    const bool comesFromInventoryScreen = uiManager->Get<ModInventoryPanel>()->State() == PanelState::Open;
    auto* inventory = uiManager->Open<ModInventoryPanel>();
    inventory->InitFuseOptions(_mod, _fusionFoodModSlotOne->Slotted(), _fusionFoodModSlotTwo->Slotted(),
                               comesFromInventoryScreen);
    inventory->OnFusionSelectionDone.AddListener(this, &ModDetailsWindow::EquipInventorySelectedMods);
}

void ModDetailsWindow::EquipInventorySelectedMods(Shared<::Mod> one, Shared<::Mod> two) {
    // A null stone means that its slot was left empty, so an earlier choice is cleared rather than
    // kept.
    one ? _fusionFoodModSlotOne->SetSlotted(one) : _fusionFoodModSlotOne->ClearSlotted();
    two ? _fusionFoodModSlotTwo->SetSlotted(two) : _fusionFoodModSlotTwo->ClearSlotted();
    UpdateFusionVisuals();
}

void ModDetailsWindow::OnFuseNowButton() {
    if (ModFusion::CanFuse(*_data, FoodSlots()))
        Start(FuseModAsnyc());
}

Task<> ModDetailsWindow::FuseModAsnyc() {
    const int modId = _mod->ModId;
    const bool isFused = co_await ModFusion::Fuse(modId, FoodSlots());
    ShowAgain(modId);
    // Listeners hear of failed attempts too; only the celebration depends on success.
    OnModEnhanced.Invoke(modId);
    if (isFused)
        Celebrate();
}
