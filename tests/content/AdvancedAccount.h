#pragma once
#include <memory>
#include <string>

class AccountManager;
struct UserAccount;

/// A player of level 20 with every feature unlocked, made of the game's own catalogue, which must be there as a service.
///
/// | hero    | level | tier | gear                   | besides                                                      |
/// | brannoc | 12    | 3    | all II                 | granite in the third slot of his board; a heart; a skin      |
/// | ravenna | 12    | 3    | weapon and head II     | a full board; Bonfire at level 2, Kindle at its highest      |
/// | aurelia | 20    | last | II, her weapon III     |                                                              |
/// | odo     | 8     | 2    | I                      | shards for his next tier                                     |
/// | corvin  | 9     | 1    | I                      | on an expedition                                             |
/// | morwen  | hasn't joined: 4 shards                                                                              |
///
/// Durgan, Isolde, Kestra and Tamsin have joined too. He has 50,000 gold, some of every other currency and material, every skin,
/// and one loose powerstone of each kind, the first of them locked.
std::shared_ptr<UserAccount> AdvancedAccount(const std::string& id = "player");

/// Binds an account manager that holds this account.
AccountManager* SignInAdvancedPlayer();
