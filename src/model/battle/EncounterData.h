#pragma once
#include "model/abilities/AbilityData.h"

/// What an event of an encounter waits for.
ENUM(EncounterEventTriggerType, Immediate, OnEnemiesClear, OnTimeSinceEncounterStart, OnEventComplete, EncounterParameters,
     TargetFilterCheck, UserGaveInputCommand, AbilityCastStarted, OnTutorialDismissed)
ENUM(EncounterActionType, SpawnUnits, SpawnHazard, EndEncounter, AttemptAbility, SetEncounterParameter, CinematicSequence,
     SpawnRandomUnitInList, GiveBuffs, ShowTutorial, PlayConversation, ShowTutorialTextOverlay, HideTutorialTextOverlay,
     CleanseBuffs)
ENUM(ActionLocatorType, Single, RandomInList)

struct StringList {
    RECORD(StringList)
    std::vector<std::string> list;
};

/// One thing that an event does. Each type reads its own fields.
struct EncounterEventAction : IPreloadable {
    RECORD(EncounterEventAction)
    EncounterActionType _actionType = EncounterActionType::SpawnUnits;
    std::string _parameterName;  // SetEncounterParameter
    int _parameterValue = 0;
    std::string _cinematicSequenceId;                            // CinematicSequence
    UnitDataList _spawnUnits;                                    // SpawnUnits, SpawnRandomUnitInList
    HazardDataReference _hazard;                                 // SpawnHazard
    ActionLocatorType _locatorType = ActionLocatorType::Single;  // RandomInList takes one of _mapLocatorTags
    std::string _mapLocatorTag;                                  // of several places with this tag always the same one
    StringList _mapLocatorTags;
    std::string _unitTag;         // AttemptAbility: by all who bear it; empty: by those who pass _filter
    TargetingFilterList _filter;  // AttemptAbility, GiveBuffs, CleanseBuffs; none at all: everybody. Needs an _encounterDirector
    BuffDataList _buffs;          // GiveBuffs, against any immunity. CleanseBuffs: these, or all
    AbilityDataReference _ability;            // AttemptAbility
    ConversationDataReference _conversation;  // PlayConversation; none: one by _conversationTag
    std::string _conversationTag;
    StoryDialogChatDataReference _textOverlayData;  // ShowTutorialTextOverlay

    /// Where on the map; of several places, another one each time it is asked.
    std::string LocatorTag() const;
    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};

struct EncounterEventActionList {
    RECORD(EncounterEventActionList)
    std::vector<EncounterEventAction> list;
};

struct EncounterParameterCondition {
    RECORD(EncounterParameterCondition)
    std::string _parameterName;
    Condition _condition = Condition::GreaterThan;
    int _value = 0;
};

struct EncounterParameterConditionList {
    RECORD(EncounterParameterConditionList)
    std::vector<EncounterParameterCondition> list;
};

/// Waits for its trigger, then runs its actions.
struct EncounterEventData : IPreloadable {
    RECORD(EncounterEventData)
    bool _onlyWhenAllPreviousEventsCompleted = false;  // waits until none above it is left; a _repeatable one stays for ever
    bool _repeatable = false;                          // else it happens once
    float _everyXSecounds = 0;                         // seconds between two times
    float _delayStartTime = 0;  // seconds from its trigger on; all but Immediate, OnTime… and TargetFilterCheck need another then
    std::string _eventId;       // by which OnEventComplete knows it
    EncounterEventTriggerType _triggerType = EncounterEventTriggerType::Immediate;
    std::string _eventTriggerId;                           // OnEventComplete
    float _timeSinceEncounterStart = 0;                    // OnTimeSinceEncounterStart: seconds
    bool _activateEarlyOnEnemiesClear = false;             // OnTimeSinceEncounterStart: or when no enemy is left
    EncounterParameterConditionList _encounterParameters;  // EncounterParameters: all must hold; asked when any of them changes
    TargetingFilterList _targetFilters;             // TargetFilterCheck: counts those who pass; needs an _encounterDirector
    Condition _condition = Condition::GreaterThan;  // TargetFilterCheck
    int _targetCount = 0;                           // TargetFilterCheck
    AbilityDataList _abilityDataList;               // AbilityCastStarted: one of these, or any
    AbilityUsageConditionList _encounterManagerConditions;  // when one fails, it still has happened, but without its actions
    EncounterEventActionList _actions;

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};

/// A scripted stretch of a battle.
struct EncounterData : IPreloadable {
    RECORD(EncounterData)
    float _enemySightRangeOverride = 0;                // of the units that it spawns; 0: they keep theirs
    std::vector<EncounterEventData> _triggeredEvents;  // none at all: it ends at once

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};
