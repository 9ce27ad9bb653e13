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
    std::string _parameterName;
    int _parameterValue = 0;
    std::string _cinematicSequenceId;
    UnitDataList _spawnUnits;
    HazardDataReference _hazard;
    ActionLocatorType _locatorType = ActionLocatorType::Single;
    std::string _mapLocatorTag;
    StringList _mapLocatorTags;
    std::string _unitTag;
    TargetingFilterList _filter;
    BuffDataList _buffs;
    AbilityDataReference _ability;
    ConversationDataReference _conversation;
    std::string _conversationTag;
    StoryDialogChatDataReference _textOverlayData;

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
    bool _onlyWhenAllPreviousEventsCompleted = false;
    bool _repeatable = false;
    float _everyXSecounds = 0;
    float _delayStartTime = 0;
    std::string _eventId;
    EncounterEventTriggerType _triggerType = EncounterEventTriggerType::Immediate;
    std::string _eventTriggerId;
    float _timeSinceEncounterStart = 0;
    bool _activateEarlyOnEnemiesClear = false;
    EncounterParameterConditionList _encounterParameters;
    TargetingFilterList _targetFilters;
    Condition _condition = Condition::GreaterThan;
    int _targetCount = 0;
    AbilityDataList _abilityDataList;
    AbilityUsageConditionList _encounterManagerConditions;
    EncounterEventActionList _actions;

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};

/// A scripted stretch of a battle.
struct EncounterData : IPreloadable {
    RECORD(EncounterData)
    float _enemySightRangeOverride = 0;  // of the units that it spawns; 0: they keep theirs
    std::vector<EncounterEventData> _triggeredEvents;

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};
