#pragma once
#include "engine/base/Nullable.h"
#include "model/account/AccountBattleProgress.h"
#include "model/account/Section.h"
#include "model/battle/BattleBuff.h"
#include "model/characters/Character.h"
#include "model/characters/Mod.h"
#include "model/loot/LootData.h"
#include "model/units/UnitDataTracker.h"

struct BuffUsageInfo {
    RECORD(BuffUsageInfo)
    std::string BuffId;
    int Amount = 0;
    std::string SourceId;
    float OverrideVal = 0;
};

struct CharacterBattleResult {
    RECORD(CharacterBattleResult)
    int SquadId = 0;
    bool IsLeader = false;
    Shared<::Character> Character;
    std::optional<std::vector<Shared<Mod>>> EquippedMods;  // none for enemies
    std::shared_ptr<UnitDataTracker> StatTracker;
    Nullable<StringIntDictionary> AbilityUsages;
    Nullable<std::vector<BuffUsageInfo>> BuffsRecievedInfo;
    bool Alive = false;
    int FinalHealth = 0;
    Nullable<StatTypeIntDictionary> FinalStats;
};

/// A main boss, also as it is left for the next who attacks it.
struct EnemyResult {
    VALUE(EnemyResult)
    std::string EnemyUnitDataId;
    int MaxHealth = 0;
    int FinalHealth = 0;
};

struct DaiilyDungeonResult {
    RECORD(DaiilyDungeonResult)
    std::optional<BattleBuffWrapper> DailyBuffModifier;
    std::vector<BattleBuffWrapper> SelectedBuffs;
    int SkipAheadUsed = 0;
};

struct RankBattleInfo {
    RECORD(RankBattleInfo)
    std::string AttackerId;
    std::string DefenderId;
    int AttackLeaderboardScore = 0;
    int DefenderLeaderboardScore = 0;
    int AttackerRank = 0;
    int DefenderRank = 0;
    int AttackerPrizeTier = 0;
    int DefenderPrizeTier = 0;
};

/// A finished battle, as the server is told and as it tells others.
struct BattleResult {
    RECORD(BattleResult)
    std::string Id;
    double TimeStarted = 0;
    double TimeCompleted = 0;
    bool TimedOut = false;
    std::string Username;
    std::string UserNameIcon;
    std::string UserTitle;
    std::string AllianceName;
    std::string AllianceId;
    std::string AccountId;
    std::string BattleId;
    BattleProgressState Result = BattleProgressState::NotCompleted;
    bool ForceQuit = false;
    double TimeToCompletion = 0;
    bool FirstTime = false;
    int CloneTowerFloor = 0;
    int LeaderboardScore = 0;
    std::optional<DaiilyDungeonResult> DailyDungeonResult{std::in_place};
    Section<::RankBattleInfo> RankBattleInfo;
    std::vector<CharacterBattleResult> CharacterResults;
    Nullable<std::vector<CharacterBattleResult>> EnemyCharacterResults;
    Nullable<std::vector<FormationDataReference>> Formations;
    std::vector<TacticsDataReference> Tactics;
    Nullable<StringIntDictionary> LootDropped;
    Nullable<StringIntDictionary> EnemiesDefeated;
    StringIntDictionary EncounterParameters;
    Nullable<std::vector<EnemyResult>> EnemyResults;
    Nullable<std::vector<LootData>> Rewards;
    std::string ValidationComments;

    std::vector<Shared<Character>> Characters() const;
    std::vector<std::string> CharacterIds() const;
    /// What is kept of a battle for long: the outcome and who won it, of large teams the leaders only.
    BattleResult TrimForStorage() const;
};
