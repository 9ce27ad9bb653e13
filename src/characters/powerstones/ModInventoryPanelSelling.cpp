/*
 * Sells stones, either the selected one or a batch that the player puts together, and asks for
 * confirmation in both cases. Both ways end in FinishSale, which keeps a ModSale alive while the
 * server call runs and redraws the panel before and after it. _batchSellMods holds the batch.
 * AddItemToSellList changes it without touching the controls, so its caller has to run
 * UpdateBatchSell afterwards.
 */
#include "account/AccountManager.h"
#include "characters/powerstones/ModDetailsWindow.h"
#include "characters/powerstones/ModFusion.h"
#include "characters/powerstones/ModIcons.h"
#include "characters/powerstones/ModInventoryPanel.h"
#include "characters/powerstones/ModSale.h"
#include "model/characters/Mod.h"
#include "model/characters/ModsUtility.h"
#include "model/net/CharacterRequests.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/boxes/ConfirmYesNoPanel.h"

static int SaleValue(const Mod& mod) {
    const ModData* data = ModsUtility::ModData(&mod);
    return data ? data->_sellSoftCurrencyValue : 0;
}

void ModInventoryPanel::InitSelling() {
    _selectedModDetails->SellButtonPressed.AddListener(this, &ModInventoryPanel::OnSellButton);
    _batchSellChangeStateButton->OnClick.AddListener(this, [this] { ShowBatchSell(true); });
    _batchSellCancelButton->OnClick.AddListener(this, [this] { ShowBatchSell(false); });
    _batchSellAddAllButton->OnClick.AddListener(this, &ModInventoryPanel::OnBatchSellAddAll);
    _batchSellButton->OnClick.AddListener(this, &ModInventoryPanel::OnBatchSellButton);
}

void ModInventoryPanel::OnSellButton() {
    const Shared<Mod> mod = SelectedMod();
    // The stone is captured by value, so the answer applies to the one the question was about,
    // even if the selection has changed by then.
    if (mod && mod->CharacterEquipped.empty())
        ConfirmYesNoPanel::ShowConfirmPanel("Sell Mod?", Format("Sell for {0:N0} coin?", SaleValue(*mod)),
                                            [this, mod] { Start(FinishSale({mod}, _accountManager->SellMod(mod))); });
}

void ModInventoryPanel::ShowBatchSell(bool show) {
    if (show)
        DeselectCurrent();
    // The batch starts empty both when the mode is opened and when it is cancelled.
    _batchSellMods.clear();
    _batchSellChangeStateButton->SetActive(!show);
    _batchSellGroup->SetActive(show);
    UpdateBatchSell();
}

// Compares ids and not pointers, so another object for the same stone counts as well.
bool ModInventoryPanel::IsForSale(int modId) const { return std::ranges::count(_batchSellMods, modId, &Mod::ModId) > 0; }

void ModInventoryPanel::AddItemToSellList(const Shared<Mod>& mod, bool removeIfAlreadyThere) {
    if (!mod || !ModFusion::IsFree(*mod))
        return;
    // A stone already in the batch is removed or left alone, depending on removeIfAlreadyThere. A
    // new one is added only below _maxBatchSellCount; beyond that the call does nothing.
    auto chosen = std::ranges::find(_batchSellMods, mod->ModId, &Mod::ModId);
    if (chosen != _batchSellMods.end() && removeIfAlreadyThere)
        _batchSellMods.erase(chosen);
    else if (chosen == _batchSellMods.end() && int(_batchSellMods.size()) < _maxBatchSellCount)
        _batchSellMods.push_back(mod);
}

void ModInventoryPanel::UpdateBatchSell() {
    _batchSellCountText->SetText(Format("{0}/{1}", _batchSellMods.size(), _maxBatchSellCount));
    _batchSellButton->SetInteractable(!_batchSellMods.empty());
    UpdateHighlights();
}

void ModInventoryPanel::OnBatchSellAddAll() {
    // Goes from the last icon to the first, so the end of the list is taken when the limit cuts it
    // short: with room for 3 and icons A to E, it adds E, D and C. Passing false keeps stones that
    // were already chosen.
    for (auto icon = _inventoryItems.rbegin(); icon != _inventoryItems.rend(); ++icon)
        AddItemToSellList((*icon)->Mod(), false);
    UpdateBatchSell();
}

void ModInventoryPanel::OnBatchSellButton() {
    int64_t total = 0;
    std::vector<SellItemInfo> items;
    // Each stone becomes an item of its own with an amount of 1, since SecondaryId names that
    // single stone.
    for (const Shared<Mod>& mod : _batchSellMods) {
        total += SaleValue(*mod);
        SellItemInfo& item = items.emplace_back();
        item.ItemType = LootType::Mod;
        item.Id = mod->ModDataId;
        item.SecondaryId = mod->ModId;
        item.Amount = 1;
    }
    ConfirmYesNoPanel::ShowConfirmPanel(
        "Sell All?", Format("Sell {0} Powerstones for {1:N0} coin?", items.size(), total), [this, items] {
            // The exchange hands the batch to FinishSale and leaves the member empty, so the
            // update below shows a count of 0 and turns the sell button off.
            Start(FinishSale(std::exchange(_batchSellMods, {}), _accountManager->SellItems(items, false)));
            UpdateBatchSell();
        });
}

// Both parameters are taken by value, so they live in the coroutine and stay valid while it is
// suspended.
Task<> ModInventoryPanel::FinishSale(std::vector<Shared<Mod>> sold, Task<std::optional<std::vector<LootData>>> sale) {
    std::optional<std::vector<LootData>> loot;
    {
        // Marks the stones as being sold until the inner block ends. The first Redraw runs while
        // they are held back, the last one after their release, so stones that weren't sold after
        // all can be listed again.
        const ModSale selling(std::move(sold));
        Redraw();
        loot = co_await std::move(sale);
    }
    // An empty optional and an empty list both skip the reward screen.
    if (loot && !loot->empty())
        ShowRewards(*loot);
    Redraw();
}

void ModInventoryPanel::ShowRewards(const std::vector<LootData>& rewards) {
    _gameStateManager->GetState<RewardState>()->EnterState(rewards, {}, {}, true);
}
