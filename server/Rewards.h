#pragma once
#include "model/loot/LootData.h"

struct UserAccount;

/// Puts loot into the account. Throws a Refusal for a kind that the game has no use for yet.
void Grant(UserAccount& account, const std::vector<LootData>& loot);

/// What a new player starts with: full energies, and what the globals give.
std::shared_ptr<UserAccount> NewAccount(const std::string& id);
