#pragma once
#include "server/Caller.h"

struct AccountBattleProgress;
struct BattleData;

void RequireEventBattle(const Caller& player, const BattleData& battle, const std::vector<std::string>& heroes);
/// What he has reached in it during this round of its event, also when that has just ended. Nothing if he never fought it.
const AccountBattleProgress* EventProgress(const UserAccount& account, const BattleData& battle);
/// The same to be changed, while the event runs.
AccountBattleProgress* EditEventProgress(Caller& player, const BattleData& battle);
