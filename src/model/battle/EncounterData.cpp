/*
 * Registers the scripted encounter records and collects what they need preloaded. Both collecting
 * methods run down the same way, from the encounter to its events and from each event to its
 * actions, where the units, buffs, hazard and ability are named. An action also picks the map tag
 * at which it takes place.
 */
#include "model/battle/EncounterData.h"
#include "model/data/ListUtility.h"
#include "model/data/PreloadableUtility.h"

FIELDS(StringList, list)
FIELDS(EncounterEventAction, _actionType, _parameterName, _parameterValue, _cinematicSequenceId, _spawnUnits, _hazard,
       _locatorType, _mapLocatorTag, _mapLocatorTags, _unitTag, _filter, _buffs, _ability, _conversation, _conversationTag,
       _textOverlayData)
FIELDS(EncounterEventActionList, list)
FIELDS(EncounterParameterCondition, _parameterName, _condition, _value)
FIELDS(EncounterParameterConditionList, list)
FIELDS(EncounterEventData, _onlyWhenAllPreviousEventsCompleted, _repeatable, _everyXSecounds, _delayStartTime, _eventId,
       _triggerType, _eventTriggerId, _timeSinceEncounterStart, _activateEarlyOnEnemiesClear, _encounterParameters,
       _targetFilters, _condition, _targetCount, _abilityDataList, _encounterManagerConditions, _actions)
FIELDS(EncounterData, _enemySightRangeOverride, _triggeredEvents)

std::string EncounterEventAction::LocatorTag() const {
    if (_locatorType == ActionLocatorType::Single)
        return _mapLocatorTag;
    // Draws anew on each call, so a caller that needs the same place twice must keep the result.
    // Any other locator type gives an empty tag.
    return _locatorType == ActionLocatorType::RandomInList ? ListUtility::GetRandom(_mapLocatorTags.list) : std::string();
}

void EncounterEventAction::PopulateAssets(AssetSet& set) const {
    // Only the ability adds assets directly; the check covers an action that has none.
    if (auto* ability = PreloadableUtility::PreloadableOf(_ability))
        ability->PopulateAssets(set);
}

void EncounterEventAction::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    // Goes by the fields that are filled, without asking for _actionType.
    _spawnUnits.PopulateChildren(list);
    PreloadableUtility::PopulateChildren(_buffs.list, list);
    PreloadableUtility::PopulateChild(_hazard, list);
    PreloadableUtility::PopulateChild(_ability, list);
}

void EncounterEventData::PopulateAssets(AssetSet& set) const { PreloadableUtility::PopulateAssets(_actions.list, set); }

void EncounterEventData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    PreloadableUtility::PopulateChildren(_actions.list, list);
}

void EncounterData::PopulateAssets(AssetSet& set) const { PreloadableUtility::PopulateAssets(_triggeredEvents, set); }

void EncounterData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    PreloadableUtility::PopulateChildren(_triggeredEvents, list);
}
