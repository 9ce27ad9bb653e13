#include "model/loot/LootRarityData.h"

FIELDS(LootRarityData, Tag, DisplayName, UIColor, UIShiney, ShowChestInCombat, BattleDoober)
