/*
 * Names the fields of a rotating store's set for FIELDS, in declaration order.
 */
#include "model/store/RotatingStoreSetData.h"

FIELDS(RotatingStoreSetData, _currencyToCheck, _energyToCheck, _amountToCheck, _requiredFeatureUnlock, _storeItems,
       _overrideCostData, _ignoreRefreshTimer, _autoRefreshWhenAllPurchased, _loadGachaShopFromRewardsScreen, _descriptionText)
