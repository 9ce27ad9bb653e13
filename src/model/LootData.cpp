/*
 * Registers what a loot entry carries, including its mod fields.
 */
#include "model/LootData.h"
#include "model/Mod.h"

FIELDS(LootData, _lootType, _data, _amount, _weight, _allianceGift, _gearTierMin, _gearTierMax, _unlockCharacter, _unrolledMod,
       _unrolledModData, _modId, _isBonusLoot)
