#pragma once
#include "engine/base/Common.h"

struct AllianceRaidNodeInfo;
struct BattleData;
struct BattleStartResponse;
struct Character;
struct CloneTowerBattleInfo;
struct FormationData;
struct PvPArenaMatch;
struct TacticsData;

/// All that a battle is started with. One record serves all its phases.
struct BattleStartParameters {
    ::BattleData* BattleData = nullptr;
    Shared<::CloneTowerBattleInfo> CloneTowerBattleInfo;
    Shared<::AllianceRaidNodeInfo> AllianceRaidNodeInfo;

    // All three by squad. A slot may be empty; formations and tactics may be too, or be fewer.
    std::vector<std::vector<Shared<Character>>> PlayerComp;
    std::vector<FormationData*> SquadFormations;
    std::vector<TacticsData*> SquadTactics;
    Shared<Character> MainTank;

    // From the server, if it was asked.
    int RandomSeed = 0;
    std::string BattleStartGuid;

    bool SkipAheadActive = false;  // the daily dungeon's last lesser boss fell in good time

    Shared<PvPArenaMatch> PvPMatchInfo;
    int PvPSeasonalBeforeBattleRank = 0;
    bool PvPSeasonalCanEarnBannersFromBattles = false;

    /// The player's heroes are looked up again: the last battle, reported first, may have given them a level, or gear.
    void TakeAnswer(const BattleStartResponse& answer);
};
