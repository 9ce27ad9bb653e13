/*
 * Shows one cost as the amount held against the amount needed, and opens the places to find it
 * when tapped.
 */
#include "characters/roster/AbilityUpgradeCostElement.h"
#include "account/PlayerAccount.h"
#include "characters/roster/Affording.h"
#include "model/costs/CostUtility.h"
#include "model/loot/IItemData.h"

FIELDS(AbilityUpgradeCostElement, _currencyIcon, _currencyCost, _mainButton, _haveCurrencyColor, _notEnoughCurrencyColor)

void AbilityUpgradeCostElement::OnCreated() {
    // Reads _costData at the time of the tap, so this one listener serves whatever cost Initialize
    // stored last.
    _mainButton->OnClick.AddListener(this, [this] { ShowSources(_costData); });
}

void AbilityUpgradeCostElement::Initialize(const CostData& costData) {
    _costData = costData;
    int held = 0;
    const bool enough = CostUtility::CanAfford(PlayerAccount(), costData, &held);
    const Color& color = enough ? _haveCurrencyColor : _notEnoughCurrencyColor;
    _currencyIcon->SetSprite(costData.Data() ? costData.Data()->IconAsset() : AssetReference());
    // With 3 held and 10 needed the text reads 3/10, and only the 3 is colored.
    _currencyCost->SetText(Format("<color={0}>{1}</color>/{2}", color.ToText(), held, costData._amount));
}
