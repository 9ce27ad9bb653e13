#pragma once
#include "model/pvp/LeaderboardResult.h"

class Caller;
class GameServer;
struct BattleData;
struct BattleResult;

/// Scores a battle that has ended on every board that counts it, and answers the player's places there. `heroes`: his own, with
/// whom it was started. Before its loot is given, which may change them.
std::vector<LeaderboardEntry> ScoreBattle(GameServer& server, Caller& player, const BattleData& battle,
                                          const BattleResult& reported, const std::vector<std::string>& heroes);
