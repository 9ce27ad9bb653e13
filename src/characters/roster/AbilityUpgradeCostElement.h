#pragma once
#include "engine/canvas/Controls.h"
#include "model/costs/CostData.h"

/// One part of a price: how much the player has of it, and how much it takes. A tap tells where it is found.
class AbilityUpgradeCostElement : public Component {
    OBJECT(AbilityUpgradeCostElement, Component)
public:
    void Initialize(const CostData& costData);

protected:
    void OnCreated() override;

private:
    Ref<Image> _currencyIcon;
    Ref<Text> _currencyCost;
    Ref<Button> _mainButton;
    Color _haveCurrencyColor, _notEnoughCurrencyColor;

    CostData _costData;
};
