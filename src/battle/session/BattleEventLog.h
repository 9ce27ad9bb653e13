#pragma once
#include "engine/base/Signal.h"
#include "model/net/BattleResult.h"

class Buff;
class EncounterManager;
class StatEffect;
class Unit;
struct AbilityCommand;

ENUM(BattleEventType, Spawn, Death, Ressurect, Damage, Healing, BuffAdd, BuffRemove, AbilityStarted, AbilityComplete,
     AbilityCancel, BuffImmunity)
ENUM(BattleEventPriority, Never, Low, Mid, High, Always)

/// One thing that happened in a battle. Units are named by their objects, all else by its record.
struct BattleEventLogItem {
    bool CasterIsPlayer = false;
    bool CasterIsCharacter = false;  // only known when an ability is over
    bool TargetIsPlayer = false;
    std::string SummonerName, SummonerGUID;
    std::string CasterName, CasterGUID;
    std::string TargetName;
    std::string AbilityName, AbilityGUID;
    std::string BuffName;
    int Amount = 0;  // below 0 for damage
    bool IsCrit = false;
    BattleEventPriority Priority = BattleEventPriority::Never;
    std::string Tag;  // what a player reads of it
    float TimeStamp = 0;
    BattleEventType EventType = BattleEventType::Spawn;
    std::vector<StatType> DamageTags;

    bool operator==(const BattleEventLogItem&) const = default;
};

/// What happened in a battle, in order; and what each of the player's characters used and got, for the result.
class BattleEventLog {
public:
    explicit BattleEventLog(const EncounterManager& encounterManager)
        : _encounterManager(encounterManager) {}

    Signal<const BattleEventLogItem&> OnEventAdded;
    std::vector<BattleEventLogItem> Log;
    // Both by the id of the unit's record.
    OrderedMap<std::string, StringIntDictionary> PlayerCharacterAbilityUsages;
    OrderedMap<std::string, std::vector<BuffUsageInfo>> PlayerCharacterBuffsRecieved;

    void ResetLog();
    void AddLog(BattleEventLogItem item);
    void AddSpawnEvent(const Unit& unit);
    void AddDeathEvent(const Unit& unit);
    void AddRessurectEvent(const Unit& unit);
    /// Only hit points are logged.
    void AddStatEvent(const StatEffect& statEffect, int amount);
    /// Nothing without a command.
    void AddSkillStartedEvent(const Unit& caster, const AbilityCommand* abilityCommand);
    void AddSkillCompleteEvent(const Unit& caster, const AbilityCommand* abilityCommand);
    void AddBuffAddEvent(const Unit& unit, const Buff& buff);
    void AddBuffRemoveEvent(const Buff& buff);

private:
    void AddLifeEvent(const Unit& unit, BattleEventType type, const char* text);

    const EncounterManager& _encounterManager;
};
