/*
 * Shows one currency's icon and amount, and writes the amount anew when the account reports a
 * change.
 */
#include "ui/bars/CurrencyBar.h"
#include "account/AccountManager.h"
#include "model/costs/CurrencyData.h"
#include "services/ServiceLocator.h"

FIELDS(CurrencyBar, _icon, _amount)

void CurrencyBar::Init(const CurrencyData* itemData) {
    _itemData = itemData;
    _icon->SetSprite(itemData->_iconAsset);
    ServiceLocator::Get<AccountManager>()->CurrencyUpdated.AddListener(this, &CurrencyBar::ShowAmount);
    ShowAmount();
}

void CurrencyBar::ShowAmount() {
    // OnEnabled can come before Init, when no currency is set.
    if (_itemData && ActiveAndEnabled())
        _amount->SetText(NumberText(ServiceLocator::Get<AccountManager>()->GetCurrencyAmount(_itemData), "N0"));
}
