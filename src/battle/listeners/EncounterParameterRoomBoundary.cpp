/*
 * Closes a room behind the player's units: a met condition starts a delay in battle time, after
 * which the obstacles come up and stuck units may be teleported back. The condition callback only
 * arms or cancels, while the battle step raises the obstacles and checks the units. Teleporting
 * ends once the condition is off and the next room has been seen switched on.
 */
#include "battle/listeners/EncounterParameterRoomBoundary.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/encounters/EncounterUtility.h"
#include "battle/session/BattleClock.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/clock/BattleTime.h"
#include "combat/movement/MoveToTargetState.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/UnitManager.h"
#include "services/ServiceLocator.h"

FIELDS(EncounterParameterRoomBoundary, _teleportBoundsZone, _obstacles, _delay, _forceTeleportLocation, _teleportOnOutOfBounds,
       _turnOffWhenFalse, _nextRoomEncounterParam)

void EncounterParameterRoomBoundary::OnCreated() {
    EncounterParameterConditionalAction::OnCreated();
    ServiceLocator::Populate(_unitManager);
    if (auto* clock = ServiceLocator::Get<BattleClock>())
        clock->OnStep.AddListener(this, &EncounterParameterRoomBoundary::OnStep);
    EnableObstacles(false);
}

void EncounterParameterRoomBoundary::DoAction(bool conditionMet) {
    const bool wasOn = std::exchange(_isOn, conditionMet);
    // A running delay is not pushed back by further values that meet the condition.
    if (conditionMet && !_timeToAction)
        _timeToAction = BattleTime::Now() + _delay;
    // Without _turnOffWhenFalse, a failed condition leaves the delay running and the obstacles up.
    if (conditionMet || !_turnOffWhenFalse)
        return;
    _timeToAction.reset();
    if (wasOn)
        EnableObstacles(false);
}

void EncounterParameterRoomBoundary::OnStep() {
    if (!ActiveAndEnabled())
        return;
    if (_timeToAction && *_timeToAction < BattleTime::Now()) {
        // Stays set from here on, even when the obstacles go down again.
        _shouldTeleport = true;
        _timeToAction.reset();
        EnableObstacles(true);
    }
    // The next room is asked about only while this room's condition is off.
    if (!_teleportOnOutOfBounds || !_shouldTeleport || (!_isOn && IsNextSectionOn()))
        return;
    for (Unit* unit : _unitManager->PlayerUnits())
        if (!unit->IsDestroyed() && IsStuck(*unit))
            BringBack(*unit);
}

void EncounterParameterRoomBoundary::BringBack(Unit& unit) const {
    if (!_forceTeleportLocation)
        return Log::Error("character is stuck, but force teleport location is not set in " + Owner().Name());
    // Cleared here so that the next step does not teleport the unit again, unless it is marked as
    // stuck anew.
    unit.SetStuck(false);
    unit.StrategyDriver->TeleportToTarget(_forceTeleportLocation->Position());
}

bool EncounterParameterRoomBoundary::IsStuck(const Unit& unit) const {
    const float TOUCHING = 0.001f;
    // With a zone set, a stuck unit within 0.001 of the zone's closest point is left where it is.
    return unit.IsStuck() && (!_teleportBoundsZone ||
                              glm::distance(_teleportBoundsZone->ClosestPoint(unit.Position()), unit.Position()) > TOUCHING);
}

bool EncounterParameterRoomBoundary::IsNextSectionOn() {
    // The name is built at the first call and kept: in room 3 it is "room_4". If no room is found,
    // the error is logged once, since the name is no longer empty.
    if (_nextRoomEncounterParam.empty()) {
        _nextRoomEncounterParam = "room_{dungeon_section+1}";
        if (!EncounterUtility::EncounterParameterReplaceWidcards(Owner(), _nextRoomEncounterParam))
            Log::Error("failed to set param " + _nextRoomEncounterParam + " for gameobject " + Owner().Name());
    }
    // Once seen, the next room counts as on for good, even if its parameter is later removed.
    _nextRoomTurnedOn = _nextRoomTurnedOn || _encounterManager->Parameters().Contains(_nextRoomEncounterParam);
    return _nextRoomTurnedOn;
}

void EncounterParameterRoomBoundary::EnableObstacles(bool enable) {
    // Empty references go first, because the loop below uses each one unchecked.
    std::erase_if(_obstacles, std::logical_not());
    for (const Ref<Object>& obstacle : _obstacles)
        obstacle->SetActive(enable);
    if (!enable || _obstacles.empty())
        return;
    // Units already walking planned their path before the obstacles came up, so they must look for
    // a new one. Taking obstacles away needs no such step, as the old paths stay passable.
    for (const Unit* unit : _unitManager->Units())
        if (auto* walk = unit->StateMachine->Current<MoveToTargetState>())
            walk->RecalculatePathNextFrame();
}
