/*
 * Registers the fields of a prize tier, with the rank title kept out of JSON.
 */
#include "model/loot/PrizeTierData.h"

FIELDS(PrizeTierData, _iconAsset, _rankTitle, _rankType, _minRank, _maxRank, _percentileRank, _lootBox, _battleBannerBaseValue)
NOT_IN_JSON(PrizeTierData, _rankTitle)
