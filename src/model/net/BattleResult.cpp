#include "model/net/BattleResult.h"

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

static constexpr size_t LARGE_TEAM = 6;

std::vector<Shared<Character>> BattleResult::Characters() const {
    std::vector<Shared<Character>> characters;
    for (auto& result : CharacterResults)
        characters.push_back(result.Character);
    return characters;
}

std::vector<std::string> BattleResult::CharacterIds() const {
    std::vector<std::string> ids;
    for (auto& result : CharacterResults)
        ids.push_back(result.Character ? result.Character->UnitDataID : "");
    return ids;
}

static Shared<Character> Trimmed(const Character& from) {
    auto character = std::make_shared<Character>();
    character->UnitDataID = from.UnitDataID;
    character->CurrentTier = from.CurrentTier;
    character->CurrentLevel = from.CurrentLevel;
    character->ShardProgress = from.ShardProgress;
    character->XPProgress = from.XPProgress;
    character->IsNPC = from.IsNPC;
    character->Equipment = from.Equipment;
    character->AbilityUpgrades.SetNull();
    return character;
}

BattleResult BattleResult::TrimForStorage() const {
    BattleResult kept;
    kept.AccountId = AccountId;
    kept.BattleId = BattleId;
    kept.CloneTowerFloor = CloneTowerFloor;
    kept.FirstTime = FirstTime;
    kept.LeaderboardScore = LeaderboardScore;
    kept.Result = Result;
    kept.TimeCompleted = TimeCompleted;
    kept.TimeToCompletion = TimeToCompletion;
    kept.Username = Username;
    kept.UserNameIcon = UserNameIcon;
    kept.DailyDungeonResult.reset();
    kept.EnemyCharacterResults.SetNull();
    kept.Formations.SetNull();
    kept.LootDropped.SetNull();
    kept.EnemiesDefeated.SetNull();
    kept.EnemyResults.SetNull();
    kept.Rewards.SetNull();
    for (auto& result : CharacterResults) {
        if (CharacterResults.size() >= LARGE_TEAM && !result.IsLeader)
            continue;
        auto& character = kept.CharacterResults.emplace_back();
        character.Character = result.Character ? Trimmed(*result.Character) : nullptr;
        character.Alive = result.Alive;
        character.IsLeader = result.IsLeader;
        character.AbilityUsages.SetNull();
        character.BuffsRecievedInfo.SetNull();
        character.FinalStats.SetNull();
    }
    return kept;
}
