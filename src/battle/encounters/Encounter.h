#pragma once
#include "combat/units/FilterableScope.h"
#include "engine/base/Signal.h"
#include <deque>
#include <optional>
#include <span>

class BattleInputManager;
class CinematicBattleSequence;
class DungeonSection;
class EncounterManager;
class LocatorSet;
class Unit;
class UnitManager;
enum class EncounterEventTriggerType : int;
struct AbilityCommand;
struct AbilityData;
struct BattleData;
struct BuffData;
struct EncounterData;
struct EncounterEventAction;
struct EncounterEventData;
struct TargetingFilterList;
struct UnitWrapperData;

enum class EncounterState { NotStarted, InProgress, Ended };

/// A scripted stretch of a battle while it runs: turns what happens into triggers, and runs the events that wait for them.
class Encounter : public Referable {
public:
    /// So many are worked off in a frame at most: an event may trigger itself.
    static constexpr int MAX_TRIGGERS_PER_FRAME = 1000;
    /// One that the player reads in the midst of the battle.
    static bool IsStoryOpen();

    Encounter(const ::BattleData& battleData, const ::EncounterData& encounterData, Unit* director, int difficultyLevel,
              std::vector<const BuffData*> additionalBuffs, ::DungeonSection* section);

    Signal<Encounter*> OnEncounterStart, OnEncounterEnd;
    const ::BattleData& BattleData;
    const ::EncounterData& EncounterData;
    const int DifficultyLevel;                           // on top of the level of all that it spawns
    const std::vector<const BuffData*> AdditionalBuffs;  // for all that it spawns
    EncounterState State = EncounterState::NotStarted;
    float BonusTimerCountdown = 0;  // seconds, in the room of a lesser boss

    void Start();
    void Update();
    void OnUpdateParameter();
    /// Also one that has ended ends again.
    void EndEncounter();
    /// Stops listening.
    void CleanUp();

    float TimeSinceEncounterStarted() const;
    /// Nothing for a battle's own encounters.
    ::DungeonSection* DungeonSection() const;
    LocatorSet* DungeonSectionLocators() const;

private:
    struct EncounterEvent {
        const EncounterEventData* Data;
        std::optional<float> AvailableTime;   // of one that repeats
        std::optional<float> DelayStartTime;  // once its trigger has come
        bool IsUsedUp = false;
    };
    struct EncounterEventTrigger {
        EncounterEventTriggerType TriggerType;
        std::string EventID;
        const AbilityData* Ability = nullptr;  // whose cast has started
    };

    bool HasEvent(EncounterEventTriggerType type) const;
    void QueueOnce(EncounterEventTriggerType type);
    void OnUnitDeath(Unit* unit);
    void OnAbilityCastStarted(Unit* unit, std::shared_ptr<AbilityCommand> command);
    void OnUserGaveInput();

    void Process(const EncounterEventTrigger& trigger);
    bool Matches(const EncounterEvent& event, const EncounterEventTrigger& trigger) const;
    bool PassesOwnTest(const EncounterEventData& data, const EncounterEventTrigger& trigger) const;
    bool ParametersHold(const EncounterEventData& data) const;
    void Fire(const EncounterEventData& data);

    void Run(const EncounterEventAction& action);
    void Spawn(const EncounterEventAction& action, std::span<const UnitWrapperData> entries, const char* complaint);
    void AttemptAbility(const EncounterEventAction& action);
    void GiveBuffs(const EncounterEventAction& action);
    void CleanseBuffs(const EncounterEventAction& action);
    void BeginSequence(const std::string& sequenceId);
    void ShowTutorial();
    bool HasDirectorFor(std::string_view purpose) const;
    FilterableScope<Unit*> UnitsThatPass(const TargetingFilterList& filters) const;

    EncounterManager* _encounterManager;
    UnitManager* _unitManager;
    BattleInputManager* _battleInputManager;
    Ref<Unit> _encounterDirector;
    Ref<::DungeonSection> _dungeonSection;
    Ref<CinematicBattleSequence> _currentSequence;
    Ref<LocatorSet> _dungeonSectionLocators;
    std::deque<EncounterEventTrigger> _eventTriggers;
    std::vector<EncounterEvent> _availableEvents;
    float _timeEncounterStarted = 0;
    bool _checkForTutorialPanelClosed = false;
};
