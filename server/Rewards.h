#pragma once
#include "model/loot/LootData.h"

class Caller;
struct Character;
struct ModData;
struct UserAccount;

/// Puts loot into the account, and answers what that really was: boxes opened, gear and stones as they were drawn, and nothing
/// that found nobody to take it. `fighters`, by unit id, each get the experience and the shards that name no hero.
std::vector<LootData> Grant(Caller& player, const std::vector<LootData>& loot, const std::vector<std::string>& fighters = {});

/// Whether there is a record for it: Grant would refuse everything for one entry that has none.
bool CanBeGiven(const LootData& loot);

/// A hero stops at the account's level, one point short of a full bar. Answers what he couldn't take.
int AddExperience(Character& hero, int amount, const UserAccount& account);

/// One that the stone doesn't have yet, while there is one.
void AddSubstat(Mod& stone, const ModData& kind);

/// It has the substats that fusing would have given it, one for each tier above the first.
Mod RollStone(const ModData& kind);

/// What a new player starts with: full energies, and what the globals give.
std::shared_ptr<UserAccount> NewAccount(const std::string& id);
