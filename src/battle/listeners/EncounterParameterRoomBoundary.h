#pragma once
#include "battle/listeners/EncounterParameterConditionalAction.h"
#include "engine/physics/Collider.h"

class Unit;
class UnitManager;

/// Closes a room while its condition is met, and brings in those of the player's units who are stuck outside.
class EncounterParameterRoomBoundary final : public EncounterParameterConditionalAction {
    OBJECT(EncounterParameterRoomBoundary, EncounterParameterConditionalAction)
protected:
    void DoAction(bool conditionMet) override;
    void OnCreated() override;

private:
    void OnStep();
    void EnableObstacles(bool enable);
    bool IsNextSectionOn();
    bool IsStuck(const Unit& unit) const;
    void BringBack(Unit& unit) const;

    Optional<BoxCollider> _teleportBoundsZone;
    std::vector<Ref<Object>> _obstacles;
    float _delay = 0;
    Optional<Object> _forceTeleportLocation;
    bool _teleportOnOutOfBounds = false, _turnOffWhenFalse = false;
    std::string _nextRoomEncounterParam;

    UnitManager* _unitManager = nullptr;
    std::optional<float> _timeToAction;
    bool _isOn = false, _shouldTeleport = false, _nextRoomTurnedOn = false;
};
