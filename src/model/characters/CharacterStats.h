#pragma once
#include "model/stats/StatType.h"

struct BattleResult;
struct BuffData;
struct Character;
struct CharacterBattleResult;
struct ModInventory;
struct StatCurveData;
class StaticDataManager;

/// The numbers that screens show of characters; they match those of a battle.
struct CharacterStats {
    static StatCurveData* GetStatCurveForStatType(const Character* character, StatType stat);
    static int GetBaseValueForStat(const Character* character, StatType stat, int level);
    static int GetStatValueWithEquipment(const Character* character, StatType stat, int level,
                                         const StaticDataManager& dataManager, const std::vector<BuffData*>* buffs = nullptr);
    static std::vector<BuffData*> GetTierBuffs(const Character* character, StaticDataManager& dataManager);
    /// What its tier adds to a value.
    static int GetStatsFromTier(const Character* character, StatType stat, int statValue, StaticDataManager& dataManager);
    /// What its powerstones add to a value.
    static int GetStatsFromMods(const Character* character, StatType stat, int statValue, const StaticDataManager& dataManager,
                                const ModInventory& inventory);
    /// The tier that so many shards reach from `originalTier`, and how many are left.
    static int DetermineTierProgressFromShards(int shardAmountEarned, int originalTier, int& finalShards);

    /// A fight may have been recorded by a newer game, with heroes that this one doesn't have.
    static bool IsKnown(const CharacterBattleResult& member);
    static int CalculateTeamPowerRating(const BattleResult& battleResult);
    static int CalculateEnemyTeamPowerRating(const BattleResult& battleResult);
};
