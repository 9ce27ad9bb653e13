/*
 * Names the fields of a store slot's query and of the weighted shard amounts inside it; each list
 * holds its struct's members in the order they are declared.
 */
#include "model/store/StoreItemQuery.h"

FIELDS(ShardAmountChanceSet, ShardMin, ShardMax, Weight)
FIELDS(ShardAmountTable, ShardAmounts)
FIELDS(StoreItemQuery, LootType, CraftItemCategory, ItemAmountsWithWeights, UseTierOffset, TierOffset, MinGearTier, MaxGearTier,
       MinModTier, MaxModTier, UnrolledMod, AlreadyOwned, TakeOneLootItemFromLootBox, NoDuplicatesUntilTotalCharactersOwned,
       ShardAmounts, CustomBaseCurrency, HardCurrency, _lootBoxData, _currencyData, _currencyAmount, _possibleUnits, _energyData,
       _energyAmount, _fixedCost, _featureLock)
