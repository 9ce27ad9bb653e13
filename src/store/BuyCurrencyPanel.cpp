/*
 * Shows a currency that the player lacks, with a button that opens the bundle store for it. The
 * Init without parameters wires the buttons; the one with a currency fills the panel, or closes it
 * and opens the item sources if the route isn't one of the three accepted ones.
 */
#include "store/BuyCurrencyPanel.h"
#include "rewards/RewardUtility.h"
#include "ui/CloseBy.h"
#include "ui/Screens.h"

FIELDS(BuyCurrencyPanel, _closeButtons, _rewardGroup, _goButton, _buttonMessage)

void BuyCurrencyPanel::Init() {
    Panel::Init();
    CloseBy(_closeButtons, this);
    _goButton->OnClick.AddListener(this, &BuyCurrencyPanel::OnGoButton);
}

bool BuyCurrencyPanel::HaveValidRoute(NotEnoughCurrencyRoute route) {
    using enum NotEnoughCurrencyRoute;
    return route == GoldStore || route == SkinShop || route == GemStore;
}

void BuyCurrencyPanel::Init(CurrencyData* currency) {
    _currency = currency;
    const LootData loot(LootType::Currency, 1, currency);
    if (!HaveValidRoute(currency->_how2GetMoreCurrencyRoute)) {
        Close(true);
        _animator->Finish();
        return Screens::ItemSources(loot, nullptr, true);
    }
    _goButton->SetActive(Screens::StoreBundles.IsBuilt());
    _buttonMessage->SetText("Get More");
    // The 1 in the loot is no real amount, so the card hides it.
    if (RewardCard* card = RewardUtility::ShowWare(_rewardCard, loot, _rewardGroup.Get()))
        card->ShowAmount(false);
}

void BuyCurrencyPanel::OnGoButton() { Screens::StoreBundles(_currency); }
