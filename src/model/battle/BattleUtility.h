#pragma once
#include "model/battle/BattleType.h"
#include <vector>

struct BattleData;
struct BattleResult;
struct EquipmentData;
struct UnitData;

/// What a battle is, by where it is listed, and what came of it.
struct BattleUtility {
    static BattleType GetBattleType(const BattleData* battleData);
    static BattleFormatType GetBattleFormat(const BattleData* battleData);
    /// Is it the battle after which a weapon can be made?
    static bool DoesUnlocksWeapon(const BattleData* battle, EquipmentData** equipmentData = nullptr);
    static std::vector<UnitData*> GetAllPossibleEnemies(const BattleData* battle, bool allowDuplicates);

    static int GetTotalDamageDealt(const BattleResult* result);
    static int GetBannersFromBattle(const BattleResult* result);
};
