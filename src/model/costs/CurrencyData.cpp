/*
 * Registers the fields of currencies and of currency lists. Switches for display and handling,
 * along with the get-more route, are marked as not in JSON.
 */
#include "model/costs/CurrencyData.h"

FIELDS(CurrencyData, _hideInInventory, _hideInRewards, _hideIconInCostDisplay, _showInInventoryIfOwnZero, _usePremiumItemFrame,
       _autoConsumeAfterRewards, _overrideDisplayCost, _how2GetMoreCurrencyRoute, _iconAsset, _name, _description,
       _softCurrencyConversion, _dontAllowSelling)
NOT_IN_JSON(CurrencyData, _hideInInventory, _hideInRewards, _hideIconInCostDisplay, _showInInventoryIfOwnZero,
            _usePremiumItemFrame, _autoConsumeAfterRewards, _overrideDisplayCost, _how2GetMoreCurrencyRoute)
FIELDS(CurrencyDataList, list)
