#pragma once
#include "server/Caller.h"

struct BattleData;

/// Where a weapon is earned, the first of his own heroes must be somebody for whom it is meant.
void RequireSeeker(const Caller& player, const BattleData& battle, const std::vector<std::string>& heroes);
/// After a win that hero takes it up at once.
std::vector<LootData> EarnWeapon(Caller& player, const BattleDeed& deed);
