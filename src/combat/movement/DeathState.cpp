/*
 * Shows a unit as dead and, unless it is a character or its data forbids it, removes the body
 * after a set time.
 */
#include "combat/movement/DeathState.h"
#include "combat/clock/BattleTime.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/UnitAnimationController.h"
#include "model/units/UnitData.h"

void DeathState::Enter() {
    _unit->UnitAnimationController()->SetIsDead(true);
    if (!_unit->IsCharacter)
        _destroyTime = BattleTime::Now() + _unit->UnitData->_deathTimerOverride;
}

void DeathState::Update() {
    if (!_destroyTime || BattleTime::Now() <= *_destroyTime || _unit->UnitData->_dontRemoveOnDeath)
        return;
    _unit->SetActive(false);
    // Infinity is never passed, so no later Update removes the unit twice.
    _destroyTime = std::numeric_limits<float>::infinity();
    _unitManager->DeregisterUnit(_unit);
    _unit->Destroy();
}
