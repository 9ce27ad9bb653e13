#pragma once
#include "model/battle/BattleType.h"
#include <functional>
#include <vector>

struct BattleData;
struct BattleResult;
struct EncounterData;
struct EncounterEventData;
struct EquipmentData;
struct UnitData;
struct UnitWrapperData;
struct UserAccount;

/// What a battle is, by where it is listed, and what came of it.
struct BattleUtility {
    static BattleType GetBattleType(const BattleData* battleData);
    static BattleFormatType GetBattleFormat(const BattleData* battleData);
    /// Is it the battle after which a weapon can be made?
    static bool DoesUnlocksWeapon(const BattleData* battle, EquipmentData** equipmentData = nullptr);

    /// Whether the player may repeat it without playing it.
    enum class Farming { NotOffered, NeedsStars, Allowed };
    static Farming GetFarming(const UserAccount& account, const BattleData* battle);
    static constexpr int MOST_FARM_ATTEMPTS = 50;  // at once

    using SpawnVisitor = std::function<void(const EncounterEventData&, const UnitWrapperData&)>;
    /// Every unit that its encounters and rooms may bring, with the event that does.
    static void ForEachSpawn(const BattleData* battle, const SpawnVisitor& visit);
    static void ForEachSpawn(const EncounterData& encounter, const SpawnVisitor& visit);
    static std::vector<UnitData*> GetAllPossibleEnemies(const BattleData* battle, bool allowDuplicates);

    static int GetTotalDamageDealt(const BattleResult* result);
    static int GetBannersFromBattle(const BattleResult* result);
};
