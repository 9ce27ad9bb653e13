#pragma once
#include "model/costs/CostData.h"
#include "model/data/Dictionaries.h"
#include "model/loot/CraftItemTypes.h"
#include "model/loot/LootData.h"
#include "model/units/UnitDataReferenceList.h"

struct ShardAmountChanceSet {
    RECORD(ShardAmountChanceSet)
    int ShardMin = 0;
    int ShardMax = 0;
    int Weight = 0;
};

struct ShardAmountTable {
    RECORD(ShardAmountTable)
    std::vector<ShardAmountChanceSet> ShardAmounts;
};

/// What the server may put into one slot of a rotating store.
struct StoreItemQuery {
    RECORD(StoreItemQuery)
    ::LootType LootType = ::LootType::None;
    ::CraftItemCategory CraftItemCategory = ::CraftItemCategory::Common;
    InIntDictWrapper ItemAmountsWithWeights;  // weight by amount
    bool UseTierOffset = false;  // Equipment: as good as the player's best, plus TierOffset; else MinGearTier to MaxGearTier
    int TierOffset = 0;
    int MinGearTier = 0;
    int MaxGearTier = 0;
    int MinModTier = 0;  // Mod
    int MaxModTier = 0;
    bool UnrolledMod = false;                       // its stats are drawn when it is bought, not before
    bool AlreadyOwned = false;                      // only what the player has
    bool TakeOneLootItemFromLootBox = true;         // else he buys the box
    int NoDuplicatesUntilTotalCharactersOwned = 0;  // until then only heroes whom he hasn't
    ShardAmountTable ShardAmounts;
    CurrencyDataReference CustomBaseCurrency;
    bool HardCurrency = false;
    LootBoxDataReference _lootBoxData;  // comes before all the others
    CurrencyDataReference _currencyData;
    int _currencyAmount = 0;
    UnitDataReferenceList _possibleUnits;
    EnergyDataReference _energyData;
    int _energyAmount = 0;
    CostData _fixedCost;  // counts if its amount is above 0
    FeatureUnlockDataReference _featureLock;
};
