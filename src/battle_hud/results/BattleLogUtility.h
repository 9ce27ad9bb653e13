#pragma once
#include "battle/session/BattleEventLog.h"
#include <filesystem>

class StaticDataManager;
struct UnitData;

/// What one unit did in a battle, with those it summoned. Abilities go by their ids, targets by their names.
struct BattleEventLogAggregateResults {
    using Sums = OrderedMap<std::string, int>;

    int TotalDamage = 0, MinDamageHit = 0, MaxDamageHit = 0;
    int TotalHealing = 0, MinHealing = 0, MaxHealing = 0;
    Sums damagePerAbility, healingPerAbility, abilityUsageCount, damageByTarget, healingByTarget;
    OrderedMap<std::string, std::vector<StatType>> tagsPerAbility;  // each once
    float DPS = 0, HPS = 0;
};

/// Reads a battle's log: for the statistics' page about a hero, and as files for those who tune the game.
namespace BattleLogUtility {

using Rows = std::vector<std::vector<std::string>>;

/// `unitId`: of the record for the player's units, and for others their name.
BattleEventLogAggregateResults AggregateResults(const std::vector<BattleEventLogItem>& results, const std::string& unitId,
                                                bool playerControlled, float combatDuration);
/// With tags.
std::string BuildDetailsUIText(const BattleEventLogAggregateResults& results, const UnitData* sourceUnit);
/// Without, and also by target.
std::string BuildNiceResultsString(const BattleEventLogAggregateResults& results, const UnitData* sourceUnit);

/// "[L] " for the unit's active ability, "[3*] " for one of its third tier, nothing for any other.
std::string GetAbilityPrefix(const StaticDataManager& staticData, const std::string& guid, const UnitData* sourceUnit);
int GetSortOrder(const StaticDataManager& staticData, const std::string& guid, const UnitData* sourceUnit);
std::string BuildAbilityName(const StaticDataManager& staticData, const std::string& guid, const UnitData* sourceUnit);
std::string BuildDamageTagsString(const std::vector<StatType>& tags);

/// A header, and a row for each event. With a hero, each ends with the damage that he and each of his abilities have done so far.
Rows BattleLogToSpreadsheetLayout(const std::vector<BattleEventLogItem>& battleLog, float offsetTimeStamp,
                                  const UnitData* unitData);
/// The folder that these two write into.
std::filesystem::path LOGPATH();
void WriteToCSV(const std::string& header, const Rows& contents, const std::string& filename);
void WriteToTextFile(const std::string& contents, const std::string& filename, const std::string& extention);

}  // namespace BattleLogUtility
