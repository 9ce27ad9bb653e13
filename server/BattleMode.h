#pragma once
#include "model/loot/LootData.h"
#include <functional>
#include <string>
#include <vector>

class Caller;
struct BattleData;
struct BattleDeed;

/// What a mode of the game decides of its own battles. The file of its calls puts one into GameServer::Modes.
struct BattleMode {
    /// Refuses a battle that he may not fight now, or not with these heroes, his own; to farm it he sends none.
    std::function<void(const Caller& player, const BattleData& battle, const std::vector<std::string>& heroes)> RequireOpen;
    /// Notes what it must know when he comes back.
    std::function<void(const Caller& player)> Begin = nullptr;
    /// Keeps what came of a battle, also of a lost one, before its loot is given, and answers what the mode adds to that.
    std::function<std::vector<LootData>(Caller& player, const BattleDeed& deed)> Settle = nullptr;
    /// Of a battle that begins now; otherwise it is left to chance.
    std::function<int(const Caller& player)> Seed = nullptr;
    bool BindsDevelopers = false;  // who otherwise start whatever they like
};
