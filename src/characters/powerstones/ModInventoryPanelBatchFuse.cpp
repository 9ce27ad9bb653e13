/*
 * Fuses many stones at once, up to a tier and a number the player chooses. Opening the window or
 * turning on a tier calls PlanBatchFuse, which finds the possible fusions and resets the slider.
 * Each change of the slider runs UpdateChosenFusions, which rebuilds the plan and shows its
 * stones, materials and price. RunBatchFuse then sends exactly that plan, redraws the list and
 * shows the grown stones.
 */
#include "account/PlayerAccount.h"
#include "characters/cards/CraftItemIcon.h"
#include "characters/powerstones/ModInventoryPanel.h"
#include "characters/roster/Affording.h"
#include "model/characters/ModGlobalsData.h"
#include "model/characters/ModsUtility.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/LootData.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/FillRows.h"

// Covers the soft currency alone; the plan's materials are not part of it.
static CostData PriceOf(const BatchFusePlan& plan) { return {Records().Globals()->_softCurrency.Data(), plan.SoftCurrencyCost}; }

void ModInventoryPanel::InitBatchFuse() {
    _batchFuseButton->OnClick.AddListener(this, [this] {
        _batchFuseGroup->SetActive(true);
        PlanBatchFuse();
    });
    for (const Ref<Button>& button : {_closeBatchFuseBtn, _closeBackgroundBatchFuseBtn})
        button->OnClick.AddListener(this, [this] { _batchFuseGroup->SetActive(false); });
    // The tier counts along with the toggles, starting at 2. With a highest fusion tier of 3, the
    // toggles for 2 and 3 are shown and those for 4 and 5 hidden.
    for (int tier = 2; const Ref<Toggle>& toggle : {_fuseTier2Toggle, _fuseTier3Toggle, _fuseTier4Toggle, _fuseTier5Toggle}) {
        toggle->SetActive(tier++ <= Records().Get<ModGlobalsData>()->_maxModFusionTier);
        toggle->OnValueChanged.AddListener(this, [this](bool isOn) {
            // A toggle going off is ignored, so a change of tier is planned when the new one comes
            // on. With none on, HighestFuseTier would answer 5.
            if (isOn)
                PlanBatchFuse();
        });
    }
    Slider* slider = _possibleFuseSlider.Get();
    slider->OnValueChanged.AddListener(this, &ModInventoryPanel::UpdateChosenFusions);
    // The buttons just move the slider; its change listener does the rest. UpdateChosenFusions
    // disables them at the ends of the range.
    _addFuseButton->OnClick.AddListener(slider, [slider] { slider->SetValue(slider->Value() + 1); });
    _subtractFuseButton->OnClick.AddListener(slider, [slider] { slider->SetValue(slider->Value() - 1); });
    _maxFuseButton->OnClick.AddListener(slider, [slider] { slider->SetValue(slider->_maxValue); });
    _confirmBatchFuseBtn->OnClick.AddListener(this, [this] { Start(RunBatchFuse()); });
}

int ModInventoryPanel::HighestFuseTier() const {
    return _fuseTier2Toggle->IsOn() ? 2 : _fuseTier3Toggle->IsOn() ? 3 : _fuseTier4Toggle->IsOn() ? 4 : 5;
}

void ModInventoryPanel::PlanBatchFuse() {
    _allPossibleBatchFuseConsumedMods = BatchFusePlan::AllPossible(PlayerAccount(), HighestFuseTier());
    const int possible = int(_allPossibleBatchFuseConsumedMods.size());
    // Four possible fusions give a range of 1 to 4, a single one gives 0 to 1, and none gives 0 to
    // 0.
    _possibleFuseSlider->SetRange(possible > 1 ? 1 : 0, float(possible));
    // Set silently, with the explicit call at the end doing the update. That call is needed even
    // if the value stays at 1, as the fusions behind it may be different.
    _possibleFuseSlider->SetValueSilently(1);
    _maxFuseQuantityAmountTxt->SetText(std::to_string(possible));
    _maxFuseButton->SetInteractable(possible > 0);
    _fuseErrorTxt->SetActive(possible == 0);
    _fuseNoMaterialsParent->SetActive(possible == 0);
    _fuseCostsParent->SetActive(possible > 0);
    UpdateChosenFusions();
}

void ModInventoryPanel::UpdateChosenFusions() {
    const int chosen = int(_possibleFuseSlider->Value());
    _fuseQuantityAmountTxt->SetText(std::to_string(chosen));
    _addFuseButton->SetInteractable(_possibleFuseSlider->_maxValue > float(chosen));
    _subtractFuseButton->SetInteractable(_possibleFuseSlider->_minValue < float(chosen));

    // Refers to the member itself, so what is shown below is also what RunBatchFuse prices and
    // sends.
    const BatchFusePlan& plan = _finalBatchFuseMods = BatchFusePlan(PlayerAccount(), _allPossibleBatchFuseConsumedMods, chosen);
    auto showTier = [&](int tier, Object& line, Text& count) {
        line.SetActive(plan.ConsumedByTier.Contains(tier));
        count.SetText(std::to_string(plan.ConsumedByTier.Get(tier)));
    };
    showTier(1, *_totalTier1FusesParent, *_totalTier1FusesTxt);
    showTier(2, *_totalTier2FusesParent, *_totalTier2FusesTxt);
    showTier(3, *_totalTier3FusesParent, *_totalTier3FusesTxt);
    showTier(4, *_totalTier4FusesParent, *_totalTier4FusesTxt);
    FillRows(_craftIcons, plan.Materials,
             [](CraftItemIcon& icon, const CostData& cost) { icon.Init(cost._craftItem, cost._amount, nullptr, nullptr, true); });

    _confirmBatchFuseBtn->SetInteractable(!plan.Fusions.empty());
    // An empty plan has no price to show, so the button gets a plain label.
    if (plan.Fusions.empty())
        _confirmBatchFuseBtn->SetCostText("Fuse");
    else
        _confirmBatchFuseBtn->SetCost(PriceOf(plan));
}

Task<> ModInventoryPanel::RunBatchFuse() {
    // Checked before the plan is taken out of the member, so a refusal leaves it there for another
    // try.
    if (!AffordsOrOffers(PriceOf(_finalBatchFuseMods)))
        co_return;
    // The local copy outlasts the wait, while the member may be planned anew in the meantime. It
    // is needed again for the rewards.
    const IntIntListDictionary fusions = std::exchange(_finalBatchFuseMods, {}).Fusions;
    WaitingGuard waiting;
    const bool areFused = co_await _accountManager->FuseMods(fusions);
    // These steps follow a failed reply too; only the rewards depend on success.
    _batchFuseGroup->SetActive(false);
    _batchSellMods.clear();  // some of them may have been consumed
    UpdateBatchSell();
    UpdateInventory(true);
    if (!areFused)
        co_return;
    std::vector<LootData> rewards;
    // The stones are looked up after the fusion, so their data is that of what they have become.
    // One without data adds no reward. emplace_back returns the new entry, which then gets the id
    // of its stone.
    for (auto& [modId, food] : fusions)
        if (ModData* grown = ModsUtility::ModData(_accountManager->GetMod(modId).get()))
            rewards.emplace_back(LootType::Mod, 1, grown)._modId = modId;
    ShowRewards(rewards);
}
