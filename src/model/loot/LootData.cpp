#include "model/loot/LootData.h"
#include "model/characters/Mod.h"

FIELDS(LootData, _lootType, _data, _amount, _weight, _allianceGift, _gearTierMin, _gearTierMax, _unlockCharacter, _unrolledMod,
       _unrolledModData, _modId, _isBonusLoot)
NEVER_NULL_IN_JSON(LootData, _data)

LootData::LootData(LootType lootType, int amount, StaticData* data, int weight, bool allianceGift, bool unlockCharacter)
    : LootData() {
    _lootType = lootType;
    _amount = amount;
    _data = data;
    _weight = weight;
    _allianceGift = allianceGift;
    _unlockCharacter = unlockCharacter;
}
