#pragma once
#include "engine/base/Common.h"

struct BattleData;
struct BattleResult;
struct BattleStartResponse;
struct Character;

/// What the cleared phases of an endless run have brought. This device keeps it until the server has heard of the run's end,
/// since the game may end first: a phone is put away.
namespace KeptRun {

void Keep(const BattleResult& soFar);
void Forget();
/// Reports what is left of this guild's last run, and hands over what it brings. Never throws.
Task<> Claim();
/// Asks the server for a battle, which ends the run there: so it is claimed before. If that fails, the player decides whether he
/// fights all the same. Nothing if he doesn't, or if the server refuses.
Task<Shared<BattleStartResponse>> StartBattle(BattleData* battle, std::vector<Shared<Character>> characters);

}  // namespace KeptRun
