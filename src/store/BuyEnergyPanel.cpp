/*
 * Offers a refill of one energy, as a free claim or at the price of the current tier, and requests
 * it through the account manager. Init with an energy redraws the panel from the account's entry.
 * While the panel is open, that happens again on a new day, on an energy update and when a free
 * claim falls due, and it also follows the answer to a refill. In other frames only the countdown
 * is updated.
 */
#include "store/BuyEnergyPanel.h"
#include "account/PlayerAccount.h"
#include "engine/base/FlagGuard.h"
#include "model/account/UserEnergyInfo.h"
#include "model/costs/CostUtility.h"
#include "model/costs/EnergyData.h"
#include "model/costs/EnergyUtils.h"
#include "model/time/UnixTimeUtility.h"
#include "rewards/RewardState.h"
#include "rewards/RewardUtility.h"
#include "services/GameStateManager.h"
#include "ui/CloseBy.h"
#include "ui/controls/ImageFillHelper.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/Screens.h"
#include "ui/UIUtility.h"

FIELDS(BuyEnergyPanel, _closeButtons, _rewardGroup, _buyButton, _claimFreeButton, _freeEnergyTimer, _freeEnergyTimerProgress,
       _freeClaimGroup, _buyGroup, _buyTierCostTexts, _buyTierClaimedGroup, _buyTierSaleGroup, _buyTierCurrentGroup)

void BuyEnergyPanel::Init() {
    Panel::Init();
    CloseBy(_closeButtons, this);
    _buyButton->OnClick.AddListener(this, &BuyEnergyPanel::BuyEnergy);
    _claimFreeButton->OnClick.AddListener(this, &BuyEnergyPanel::ClaimFreeEnergy);
    _accountManager->DayBegan.AddListener(this, &BuyEnergyPanel::Refresh);
    _accountManager->EnergyUpdated.AddListener(this, &BuyEnergyPanel::Refresh);
}

// Returns a reference into the account and throws when the entry is missing, so callers need no
// null check.
const UserEnergy& BuyEnergyPanel::Held(const EnergyData& energy) {
    if (const UserEnergy* held = PlayerAccount().Energies->UserEnergies.Find(energy._guid))
        return *held;
    throw std::out_of_range("the account has no energy " + energy._guid);
}

bool BuyEnergyPanel::IsFree() const { return EnergyUtils::FreeEnergyAvailable(Held(*_energyData), &PlayerAccount()); }

void BuyEnergyPanel::Init(EnergyData* energy) {
    if (!energy->_paidRefreshAllowed) {
        Close(true);
        return _animator->Finish();
    }
    _energyData = energy;
    const bool free = IsFree();
    _buyGroup->SetActive(!free);
    _freeClaimGroup->SetActive(free);
    // An energy update can redraw the panel while a request is still out, and enabling a button
    // then would permit a second request.
    _claimFreeButton->SetInteractable(!_isRefilling);
    _buyButton->SetInteractable(!_isRefilling);
    _buyButton->SetCost(EnergyUtils::GetPaidRefreshCost(Held(*_energyData)));
    const int amount = free ? energy->_freeEnergyAmount : energy->_paidRefreshAmount;
    RewardUtility::ShowWare(_rewardCard, LootData(LootType::Energy, amount, _energyData), _rewardGroup.Get());
    ShowTiers();
    ShowCountdown();
}

/// The day's first refill costs less, and the answer to one may have come late.
void BuyEnergyPanel::Refresh() {
    if (State() == PanelState::Open)
        Init(_energyData);
}

// Marks the tiers by comparing them with the index of the next refill. With four entries in each
// list and next = 2, tiers 0 and 1 show as claimed and 2 as current. The sale mark appears on 2
// but not on 3, because the last tier is left out.
void BuyEnergyPanel::ShowTiers() {
    const std::vector<CostData>& costs = _energyData->_paidRefreshCosts.Costs();
    const size_t next = size_t(EnergyUtils::GetPaidRefreshIndex(Held(*_energyData), *_energyData));
    for (size_t tier = 0; tier < _buyTierCostTexts.size(); tier++) {
        // The tier is the text's parent object, so a slot beyond the costs vanishes whole. The
        // three group lists share the index and need an entry for each slot that is shown.
        _buyTierCostTexts[tier]->Owner().Parent()->SetActive(tier < costs.size());
        if (tier >= costs.size())
            continue;
        _buyTierCostTexts[tier]->SetText(NumberText(costs[tier]._amount, "N0"));
        _buyTierClaimedGroup[tier]->SetActive(tier < next);
        _buyTierCurrentGroup[tier]->SetActive(tier == next);
        _buyTierSaleGroup[tier]->SetActive(tier >= next && tier + 1 < _buyTierSaleGroup.size());
    }
}

void BuyEnergyPanel::OnFrame() {
    if (!_energyData)
        return;
    // Init hides the buy group once the claim is free, so this redraw doesn't repeat every frame.
    // While a refill is pending the button is disabled, and AddEnergy redraws afterwards.
    if (IsFree() && _buyGroup->ActiveSelf() && _buyButton->Interactable())  // it fell due while the player was looking
        Init(_energyData);
    else
        ShowCountdown();
}

void BuyEnergyPanel::ShowCountdown() {
    auto show = [this](std::string text, float progress) {
        _freeEnergyTimerProgress->SetActive(!text.empty());
        _freeEnergyTimerProgress->SetFill(progress);
        _freeEnergyTimer->SetText(std::move(text));
    };
    const int rate = _energyData->_freeEnergyRate;
    if (rate <= 0)
        return show({}, 0);
    if (IsFree())
        return show("Ready to Claim!", 1);
    const int remaining = RoundToInt(EnergyUtils::NextFreeEnergyTime(Held(*_energyData)) - UnixTimeUtility::Now());
    if (remaining < 0)  // it waits for the feature, not for the clock
        return show({}, 0);
    // The bar grows towards the claim: with a rate of 3600 and 900 remaining, it is filled to 2700
    // / 3600 = 0.75.
    show("Next FREE energy in <color=yellow>" + UIUtility::FormatTimeSpan(remaining) + "</color>",
         float(rate - remaining) / float(rate));
}

void BuyEnergyPanel::BuyEnergy() {
    const CostData cost = EnergyUtils::GetPaidRefreshCost(Held(*_energyData));
    if (!CostUtility::CanAfford(PlayerAccount(), cost)) {
        Screens::BuyCurrency(cost._currency);
        return Close(true);
    }
    _buyButton->SetInteractable(false);
    Start(AddEnergy(_energyData, false));
}

void BuyEnergyPanel::ClaimFreeEnergy() {
    _claimFreeButton->SetInteractable(false);
    Start(AddEnergy(_energyData, true));
}

Task<> BuyEnergyPanel::AddEnergy(EnergyData* energy, bool freeClaim) {
    const int previous = _accountManager->GetEnergyAmount(energy);
    int now = 0;
    {
        // The inner block ends the flag before Init runs below, which would otherwise leave both
        // buttons disabled.
        FlagGuard refilling(_isRefilling);
        now = co_await _accountManager->AddEnergy(energy, freeClaim);
    }
    // The panel may have been given another energy during the wait, so the redraw uses
    // _energyData, while the reward below uses the energy that was requested.
    Init(_energyData);
    // Success is judged by the amount: 40 before and 40 after means that nothing was gained, and
    // no reward is shown.
    if (now <= previous)
        co_return;
    const LootData loot(LootType::Energy, freeClaim ? energy->_freeEnergyAmount : energy->_paidRefreshAmount, energy);
    _gameStateManager->GetState<RewardState>()->EnterState({loot}, {}, {}, false);
}
