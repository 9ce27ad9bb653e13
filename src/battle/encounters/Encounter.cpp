/*
 * Runs the scripted events of one encounter, from Start to EndEncounter. Signals from units, input
 * and parameters don't fire events directly: they queue triggers, which Update works off once a
 * frame before it polls the kinds that depend on time or state. Process holds each trigger against
 * the events still available, Matches decides, and Fire runs the actions and may queue a further
 * trigger. Events leave the list once used up, and its order matters to those that wait for all
 * earlier ones.
 */
#include "battle/encounters/Encounter.h"
#include "assets/TagUtility.h"
#include "battle/dungeons/DungeonSection.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/encounters/EncounterUtility.h"
#include "battle_hud/input/BattleInputManager.h"
#include "combat/abilities/Ability.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/clock/BattleTime.h"
#include "combat/movement/UnitCommand.h"
#include "combat/units/LocatorSet.h"
#include "combat/units/UnitManager.h"
#include "engine/base/MemberName.h"
#include "model/battle/BattleData.h"
#include "services/ServiceLocator.h"
#include "tutorials/StoryDialogWindow.h"
#include "ui/UIManager.h"

using Trigger = EncounterEventTriggerType;

Encounter::Encounter(const ::BattleData& battleData, const ::EncounterData& encounterData, Unit* director, int difficultyLevel,
                     std::vector<const BuffData*> additionalBuffs, ::DungeonSection* section)
    : BattleData(battleData)
    , EncounterData(encounterData)
    , DifficultyLevel(difficultyLevel)
    , AdditionalBuffs(std::move(additionalBuffs))
    , _encounterDirector(director)
    , _dungeonSection(section) {
    ServiceLocator::Populate(_encounterManager, _unitManager, _battleInputManager);
    // An encounter without a room has no section locators, so DungeonSectionLocators has none to
    // give.
    if (!section)
        return;
    _dungeonSectionLocators = section->Owner().GetOrAdd<LocatorSet>();
    _dungeonSectionLocators->Init(true);
}

float Encounter::TimeSinceEncounterStarted() const { return BattleTime::Now() - _timeEncounterStarted; }
// An encounter may outlast its room, so this reads what the room leaves behind as well.
DungeonSection* Encounter::DungeonSection() const { return static_cast<::DungeonSection*>(_dungeonSection.Readable()); }
LocatorSet* Encounter::DungeonSectionLocators() const { return _dungeonSectionLocators.Get(); }

bool Encounter::HasEvent(Trigger type) const {
    return std::ranges::count(EncounterData._triggeredEvents, type, &EncounterEventData::_triggerType) > 0;
}

void Encounter::Start() {
    // Starting again, while in progress or after the end, does nothing; otherwise events and
    // listeners would be added twice.
    if (State != EncounterState::NotStarted)
        return;
    _timeEncounterStarted = BattleTime::Now();
    State = EncounterState::InProgress;
    // Each event keeps a pointer to its data, so the list in EncounterData mustn't change while
    // the encounter runs.
    for (const EncounterEventData& data : EncounterData._triggeredEvents)
        _availableEvents.push_back({&data});
    // Deaths are followed in any case, as they also drop loot. The signals below are only needed
    // if some event waits for them.
    _unitManager->OnUnitDeath.AddListener(this, &Encounter::OnUnitDeath);
    if (HasEvent(Trigger::AbilityCastStarted))
        _unitManager->OnAbilityCastStarted.AddListener(this, &Encounter::OnAbilityCastStarted);
    if (HasEvent(Trigger::UserGaveInputCommand)) {
        _battleInputManager->OnGaveActiveAbilityCommand.AddListener(this, &Encounter::OnUserGaveInput);
        _battleInputManager->OnGaveSquadMoveCommand.AddListener(this, &Encounter::OnUserGaveInput);
        _battleInputManager->OnFocusOnInteractable.AddListener(this, &Encounter::OnUserGaveInput);
    }
    OnEncounterStart.Invoke(this);
    // Without events nothing could end the encounter from here on, so it ends at once, after the
    // listeners have heard of the start.
    if (EncounterData._triggeredEvents.empty())
        EndEncounter();
}

void Encounter::EndEncounter() {
    State = EncounterState::Ended;
    if (const ::DungeonSection* room = DungeonSection()) {
        std::string name = "room_{dungeon_section}";
        if (!EncounterUtility::EncounterParameterReplaceWidcards(room->Owner(), name))
            Log::Error("failed to replace parameter wild cards for " + room->Path());
        // The room's parameter is set before OnEncounterEnd, so listeners find it updated.
        _encounterManager->UpdateParameter(name, 0);
    }
    CleanUp();
    OnEncounterEnd.Invoke(this);
}

// Removes all the listeners, including those that Start may not have added.
void Encounter::CleanUp() {
    _unitManager->OnUnitDeath.RemoveListener(this, &Encounter::OnUnitDeath);
    _unitManager->OnAbilityCastStarted.RemoveListener(this, &Encounter::OnAbilityCastStarted);
    _battleInputManager->OnGaveActiveAbilityCommand.RemoveListener(this, &Encounter::OnUserGaveInput);
    _battleInputManager->OnGaveSquadMoveCommand.RemoveListener(this, &Encounter::OnUserGaveInput);
    _battleInputManager->OnFocusOnInteractable.RemoveListener(this, &Encounter::OnUserGaveInput);
}

// Drops a trigger only while one of its type is still waiting; once that has been taken out, the
// type can be queued again.
void Encounter::QueueOnce(Trigger type) {
    if (std::ranges::count(_eventTriggers, type, &EncounterEventTrigger::TriggerType) == 0)
        _eventTriggers.push_back({type});
}

void Encounter::OnUnitDeath(Unit* unit) {
    if (unit->LootDrop)
        _encounterManager->LootDrop(unit->LootDrop, unit->Position());
    // An enemy that is still carrying out its death ability counts as fighting, so the field isn't
    // clear yet.
    auto stillFights = [](Unit* other) {
        return !other->PlayerControlled && (other->IsAlive() || other->IsCompletingDeathAbility());
    };
    // Any death can queue this while no enemy fights, so also that of a player's unit after the
    // last enemy fell.
    if (std::ranges::none_of(_unitManager->Units(), stillFights))
        QueueOnce(Trigger::OnEnemiesClear);
}

void Encounter::OnAbilityCastStarted(Unit*, std::shared_ptr<AbilityCommand> command) {
    // Casts are not merged as in QueueOnce, since each trigger carries its own ability to compare.
    _eventTriggers.push_back({.TriggerType = Trigger::AbilityCastStarted, .Ability = command->Ability->Data()});
}

void Encounter::OnUserGaveInput() { QueueOnce(Trigger::UserGaveInputCommand); }
// Only notes that something changed; the values are read when Update gets to the trigger.
void Encounter::OnUpdateParameter() { _eventTriggers.push_back({Trigger::EncounterParameters}); }

void Encounter::Update() {
    if (State != EncounterState::InProgress)
        return;
    // Processing can queue more triggers, which are handled in the same frame, so a chain of
    // events runs through at once. The limit stops events that keep setting each other off from
    // holding up the frame; what is left stays queued.
    for (int done = 0; !_eventTriggers.empty(); done++) {
        if (done == MAX_TRIGGERS_PER_FRAME) {
            Log::Error("An event of {0} keeps triggering itself; the rest waits for the next frame", BattleData._name);
            break;
        }
        // Taken out before it is processed, so that QueueOnce doesn't take it for one still
        // waiting.
        EncounterEventTrigger trigger = std::move(_eventTriggers.front());
        _eventTriggers.pop_front();
        Process(trigger);
    }
    // No signal announces these three, so they are tried every frame, after the queue has been
    // worked off.
    for (Trigger type : {Trigger::Immediate, Trigger::OnTimeSinceEncounterStart, Trigger::TargetFilterCheck})
        Process({type});
    if (_checkForTutorialPanelClosed)
        Process({Trigger::OnTutorialDismissed});
}

void Encounter::Process(const EncounterEventTrigger& trigger) {
    for (EncounterEvent& event : _availableEvents) {
        if (!Matches(event, trigger))
            continue;
        const EncounterEventData& data = *event.Data;
        // The first match only starts the delay. With a delay of 3, an event matched at second 10
        // fires on the first trigger of its kind at or after second 13.
        if (data._delayStartTime > 0 && !event.DelayStartTime) {
            event.DelayStartTime = BattleTime::Now() + data._delayStartTime;
            continue;
        }
        Fire(data);
        // Cleared so that a repeatable event waits out its delay anew the next time.
        event.DelayStartTime.reset();
        // Fired at second 20 with an interval of 5, a repeatable event can match again from second
        // 25.
        event.AvailableTime = BattleTime::Now() + data._everyXSecounds;
        event.IsUsedUp = !data._repeatable;
    }
    // Removed only after the loop, which keeps the references in it valid and the front of the
    // list unchanged for the whole pass. Of two immediate events where the second waits for all
    // earlier ones, the first fires in this pass and the second in the next frame's.
    std::erase_if(_availableEvents, [](const EncounterEvent& event) { return event.IsUsedUp; });
}

bool Encounter::Matches(const EncounterEvent& event, const EncounterEventTrigger& trigger) const {
    const EncounterEventData& data = *event.Data;
    // Used-up events are gone from the list, so being at the front means that all earlier ones are
    // done. A repeatable event ahead isn't removed by firing and holds this one back.
    if (data._onlyWhenAllPreviousEventsCompleted && &event != &_availableEvents.front())
        return false;
    // Clearing the enemies stands in for the elapsed time. It also passes over the rest of a delay
    // that has already begun, but one that hasn't begun is still started by Process.
    if (trigger.TriggerType == Trigger::OnEnemiesClear && data._triggerType == Trigger::OnTimeSinceEncounterStart &&
        data._activateEarlyOnEnemiesClear)
        return true;
    if (trigger.TriggerType != data._triggerType || event.AvailableTime > BattleTime::Now())
        return false;
    // Once a delay runs, only the clock counts: the event's own test isn't asked again, even if it
    // would fail by now.
    return event.DelayStartTime ? BattleTime::Now() >= *event.DelayStartTime : PassesOwnTest(data, trigger);
}

bool Encounter::IsStoryOpen() {
    auto* ui = ServiceLocator::Get<UIManager>();
    // Without a UI manager no story counts as open, so a dismissal passes at once.
    return ui && ui->IsOpen<StoryDialogWindow>();
}

bool Encounter::PassesOwnTest(const EncounterEventData& data, const EncounterEventTrigger& trigger) const {
    switch (trigger.TriggerType) {
    case Trigger::Immediate:
    case Trigger::OnEnemiesClear:
    case Trigger::UserGaveInputCommand: return true;
    case Trigger::OnTimeSinceEncounterStart: return TimeSinceEncounterStarted() > data._timeSinceEncounterStart;
    // Compares the awaited ID with the one that Fire put into the trigger.
    case Trigger::OnEventComplete: return data._eventTriggerId == trigger.EventID;
    case Trigger::EncounterParameters: return ParametersHold(data);
    case Trigger::TargetFilterCheck:
        // The director is asked for first, because UnitsThatPass dereferences it.
        return HasDirectorFor("TargetFilterCheck") &&
               ConditionUtility::ConditionCheck(data._condition, UnitsThatPass(data._targetFilters).Count(), data._targetCount);
    case Trigger::AbilityCastStarted:
        // An empty list accepts any ability.
        return data._abilityDataList.list.empty() ||
               std::ranges::count(data._abilityDataList.list, trigger.Ability, &AbilityDataReference::Data) > 0;
    case Trigger::OnTutorialDismissed: return !IsStoryOpen();
    }
    Log::Error("unhandled trigger type: " + MemberName(trigger.TriggerType));
    return false;
}

bool Encounter::ParametersHold(const EncounterEventData& data) const {
    // All conditions have to hold, and an empty list holds by itself.
    bool hold = true;
    for (const EncounterParameterCondition& condition : data._encounterParameters.list) {
        std::string name = TagUtility::Lowered(condition._parameterName);
        const ::DungeonSection* room = DungeonSection();
        if (room && !EncounterUtility::EncounterParameterReplaceWidcards(room->Owner(), name))
            Log::Error("Failed to replace wildcards for dungeon section " + room->Owner().Name());
        // A parameter that isn't found counts as 0, so it can be tested before anything has set
        // it.
        const int* value = _encounterManager->Parameters().Find(name);
        if (NamesOf(condition._condition).NameOf(int(condition._condition)))  // an unknown comparison decides nothing
            hold &= ConditionUtility::ConditionCheck(condition._condition, value ? *value : 0, condition._value);
    }
    return hold;
}

void Encounter::Fire(const EncounterEventData& data) {
    const auto& conditions = data._encounterManagerConditions;
    // Failed conditions skip only the actions. The event still reports its completion below and is
    // used up in Process like one that acted.
    if (conditions.list.empty() || (HasDirectorFor("condition check") &&
                                    UnitStrategyDriver::CheckAbilityUsageConditions(conditions.list, *_encounterDirector)))
        for (const EncounterEventAction& action : data._actions.list)
            try {
                // The try block is inside the loop, so an action that throws is logged and the
                // next ones still run.
                Run(action);
            } catch (const std::exception&) {
                Log::Error("Failed processing event " + MemberName(data._triggerType) + "in " + BattleData._name +
                           " Exception: " + Log::CurrentException());
            }
    // Queued and not processed on the spot, since Process is still walking through the events.
    // Fired from the queue, followers react in the same frame within the limit; fired from
    // polling, in the next.
    if (!data._eventId.empty())
        _eventTriggers.push_back({Trigger::OnEventComplete, data._eventId});
    // Ends the polling for a dismissal in Update, which runs only while this flag is set.
    if (data._triggerType == Trigger::OnTutorialDismissed)
        _checkForTutorialPanelClosed = false;
}

// Doubles as the null check for code that dereferences the director, and logs on each call that
// finds none.
bool Encounter::HasDirectorFor(std::string_view purpose) const {
    if (!_encounterDirector)
        Log::Error("Attempted a {0} in EncounterManager without a reference unit. Add an EncounterDirector to BattleData",
                   purpose);
    return bool(_encounterDirector);
}

// Needs a director: the filter dereferences it for each unit it tests, so callers go through
// HasDirectorFor first.
FilterableScope<Unit*> Encounter::UnitsThatPass(const TargetingFilterList& filters) const {
    return _unitManager->Units().Filter(
        [&](Unit* unit) { return UnitManager::ValidTargetForUnitAbility(*unit, *_encounterDirector, filters.list); });
}
