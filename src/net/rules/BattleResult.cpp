#include "net/rules/BattleResult.h"

FIELDS(BuffUsageInfo, BuffId, Amount, SourceId, OverrideVal)
FIELDS(CharacterBattleResult, SquadId, IsLeader, Character, EquippedMods, StatTracker, AbilityUsages, BuffsRecievedInfo, Alive,
       FinalHealth, FinalStats)
FIELDS(EnemyResult, EnemyUnitDataId, MaxHealth, FinalHealth)
FIELDS(DaiilyDungeonResult, DailyBuffModifier, SelectedBuffs, SkipAheadUsed)
FIELDS(RankBattleInfo, AttackerId, DefenderId, AttackLeaderboardScore, DefenderLeaderboardScore, AttackerRank, DefenderRank,
       AttackerPrizeTier, DefenderPrizeTier)
FIELDS(BattleResult, Id, TimeStarted, TimeCompleted, TimedOut, Username, UserNameIcon, UserTitle, AllianceName, AllianceId,
       AccountId, BattleId, Result, ForceQuit, TimeToCompletion, FirstTime, CloneTowerFloor, LeaderboardScore, DailyDungeonResult,
       RankBattleInfo, CharacterResults, EnemyCharacterResults, Formations, Tactics, LootDropped, EnemiesDefeated,
       EncounterParameters, EnemyResults, Rewards, ValidationComments)
