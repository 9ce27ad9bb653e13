#pragma once
#include "model/loot/LootData.h"

struct BattleData;
struct EquipmentData;
struct FeatureUnlockData;
struct UserEvent;

/// What the map promises the player for a battle.
namespace BattleRewards {

// These three are empty once he has won it.
std::vector<LootData> OfFirstWin(const BattleData& battle);
/// Those that are worth announcing.
std::vector<const FeatureUnlockData*> Features(const BattleData& battle);
const EquipmentData* Weapon(const BattleData& battle);

/// With what events add, in the order of their cards. Four pieces of gear of a tier, or more, are one entry.
std::vector<LootData> OfEveryWin(const BattleData& battle);
bool HasEventBonus(const BattleData& battle);
/// Those that may add something now: the account lists an event until the server is next asked for something.
std::vector<Shared<UserEvent>> RunningEvents();
/// The one that stands for all.
std::optional<LootData> Headline(const BattleData& battle);

int OrderForLootType(const LootData& loot);
AssetReference GetIcon(const LootData& loot);
void SortForCards(std::vector<LootData>& loot);

}  // namespace BattleRewards
