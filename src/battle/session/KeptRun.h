#pragma once
#include "engine/base/Task.h"

struct BattleResult;

/// What the cleared phases of an endless run have brought. This device keeps it until the server has heard of the run's end,
/// since the game may end first: a phone is put away.
namespace KeptRun {

void Keep(const BattleResult& soFar);
void Forget();
/// Reports what is left of this guild's last run, and hands over what it brings. Never throws.
Task<> Claim();

}  // namespace KeptRun
