#include "modes/FarmPanel.h"
#include "account/AccountManager.h"
#include "engine/base/FlagGuard.h"
#include "engine/base/Log.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/costs/EnergyData.h"
#include "model/costs/EnergyUtils.h"
#include "model/loot/LootData.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "store/BuyEnergyPanel.h"
#include "ui/CloseBy.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/UIManager.h"

FIELDS(FarmPanel, _battleName, _battleAttempts, _attemptsSlider, _addButton, _subtractButton, _farmButton, _addEnergyButton,
       _addEnergySaleGroup, _backButtons)

void FarmPanel::Init() {
    Panel::Init();
    CloseBy(_backButtons, this);
    _farmButton->OnClick.AddListener(this, &FarmPanel::OnFarmButton);
    _addEnergyButton->OnClick.AddListener(this, &FarmPanel::OnAddEnergyButton);
    _addButton->OnClick.AddListener(this, [this] { _attemptsSlider->SetValue(float(Attempts() + 1)); });
    _subtractButton->OnClick.AddListener(this, [this] { _attemptsSlider->SetValue(float(Attempts() - 1)); });
    _accountManager->DayBegan.AddListener(this, &FarmPanel::OnDayBegan);
    _attemptsSlider->SetRange(1, 1);
    _attemptsSlider->OnValueChanged.AddListener(this, &FarmPanel::UpdateVisuals);
}

void FarmPanel::Init(BattleData* battleData, Shared<DeepLinkReward> deepLink) {
    _battleData = battleData;
    _deeplink = std::move(deepLink);
    _attemptsSlider->SetValueSilently(1);
    UpdateVisuals();
}

int FarmPanel::GetMaxAttempts() const {
    const CostData& cost = _battleData->_cost;
    if (!cost._energy || cost._amount <= 0)
        return 0;
    return std::min(_accountManager->GetEnergyAmount(cost._energy) / cost._amount, BattleUtility::MOST_FARM_ATTEMPTS);
}

int FarmPanel::Attempts() const { return std::max(1, ToInt(_attemptsSlider->Value())); }

void FarmPanel::UpdateVisuals() {
    EnergyData* energy = _battleData->_cost._energy;
    const int max = GetMaxAttempts();
    _battleName->SetText(_battleData->_name);
    if (max == 0 && energy && !energy->_paidRefreshAllowed)
        return Close(true);
    ShowAttempts(max);
    std::optional<std::string> instead;
    if (energy && energy->_hideIconInCostDisplay)
        instead = "GO";
    _farmButton->SetCost(energy, Attempts() * _battleData->_cost._amount, instead);
    _farmButton->SetInteractable(energy != nullptr);
    ShowRefill(max == 0 && energy);
}

/// The day's first refill costs less.
void FarmPanel::OnDayBegan() {
    if (State() == PanelState::Open)
        UpdateVisuals();
}

void FarmPanel::ShowAttempts(int max) {
    const int attempts = std::min(Attempts(), std::max(max, 1));
    _attemptsSlider->SetValueSilently(float(attempts));
    if (max > 0)
        _attemptsSlider->SetRange(max == 1 ? 0 : 1, float(max));  // one of one is a full bar
    _attemptsSlider->SetInteractable(max > 1);
    _attemptsSlider->ShowHandle(max > 0);
    _battleAttempts->SetText(max > 0 ? Format("{0}/{1}", attempts, max) : "Need more energy");
    _addButton->SetActive(attempts < max);
    _subtractButton->SetActive(attempts > 1);
}

void FarmPanel::ShowRefill(bool offered) {
    _addEnergyButton->SetActive(offered);
    if (!offered)
        return;
    const EnergyData& energy = *_battleData->_cost._energy;
    const UserEnergy& held = BuyEnergyPanel::Held(energy);
    _addEnergySaleGroup->SetActive(EnergyUtils::GetPaidRefreshIndex(held, energy) + 1 <
                                   std::ssize(energy._paidRefreshCosts.Costs()));
    _addEnergyButton->SetCost(EnergyUtils::GetPaidRefreshCost(held));
}

void FarmPanel::OnFarmButton() {
    if (!_isFarming)
        Start(AttemptFarm());
}

Task<> FarmPanel::AttemptFarm() {
    FlagGuard farming(_isFarming);
    const Shared<DeepLinkReward> deepLink = _deeplink;
    Log::Debug(Format("farm x{0}", Attempts()));
    std::optional<std::vector<LootData>> loot = co_await _accountManager->FarmBattle(_battleData, Attempts());
    if (!loot)
        co_return;
    _gameStateManager->GetState<RewardState>()->EnterState(*loot, {}, deepLink, false);  // the screen below is still open
    UpdateVisuals();
}

void FarmPanel::OnAddEnergyButton() {
    auto* refill = _uiManager->Open<BuyEnergyPanel>();
    refill->Init(_battleData->_cost._energy);
    refill->OnPanelClose.AddListenerOneShot(this, &FarmPanel::UpdateVisuals);
}
