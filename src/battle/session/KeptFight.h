#pragma once
#include "engine/base/Common.h"

struct BattleData;
struct BattleResult;
struct BattleStartResponse;
struct Character;

/// What came of the last fight. This device keeps it until the server has counted it, since the line may be out by then, or the
/// game end first: a phone is put away.
namespace KeptFight {

/// An endless run is kept after each phase, as if it ended there. What began without the server is fought again instead.
void Keep(const BattleResult& soFar);
void Forget();
/// Until the server has decided, nobody else hands out what it may have brought.
bool IsKept();
/// Quietly reports what is left of this guild's last fight, and hands over what it brings. False while the server can't be heard.
/// Never throws.
Task<bool> Claim();
/// Asks the server for a battle, which ends the one before there: so that is claimed first. If it fails, the player decides
/// whether he fights all the same. Nothing if he doesn't, if the server refuses, or if that claim has brought the weapon for
/// which he would set out.
Task<Shared<BattleStartResponse>> StartBattle(BattleData* battle, std::vector<Shared<Character>> characters);

}  // namespace KeptFight
