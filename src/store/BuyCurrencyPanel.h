#pragma once
#include "model/costs/CurrencyData.h"
#include "ui/Panel.h"

class RewardCard;

/// Catches a player who can't pay, and shows him the way to more.
class BuyCurrencyPanel : public Panel {
    OBJECT(BuyCurrencyPanel, Panel)
public:
    void Init() override;
    /// For a currency that the store doesn't sell, it gives way to the list of its sources.
    void Init(CurrencyData* currency);
    static bool HaveValidRoute(NotEnoughCurrencyRoute route);

private:
    void OnGoButton();

    std::vector<Ref<Button>> _closeButtons;
    Ref<Object> _rewardGroup;
    Ref<Button> _goButton;
    Ref<Text> _buttonMessage;

    CurrencyData* _currency = nullptr;
    Ref<RewardCard> _rewardCard;
};
