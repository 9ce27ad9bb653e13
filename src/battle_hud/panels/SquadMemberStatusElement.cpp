/*
 * Shows one unit's portrait, health, death and current ability. Init binds the unit and listens
 * for its death and resurrection, which reset the view, while OnFrame reads health and casting
 * anew each frame. Init clears first, so an element can be bound again without letting go of the
 * old unit by hand.
 */
#include "battle_hud/panels/SquadMemberStatusElement.h"
#include "combat/abilities/Ability.h"
#include "combat/units/Unit.h"
#include "combat/visuals/DamageShaker.h"
#include "engine/animation/ClipPlayer.h"
#include "model/units/UnitData.h"

FIELDS(SquadMemberStatusElement, _portrait, _abilityParent, _abilityIcon, _healthFill, _castFill, _castBackgroundFill,
       _deathParent, _animationActivateAbility, _animationDeath, _damageShaker, _selectionGroup, _fillMin, _fillMax)

void SquadMemberStatusElement::Init(Unit* unit) {
    Clear();
    _unit = unit;
    unit->OnDeath.AddListener(this, &SquadMemberStatusElement::OnDeathOrResurrect);
    unit->OnResurrect.AddListener(this, &SquadMemberStatusElement::OnDeathOrResurrect);
    _portrait->SetSprite(unit->UnitData->_iconAsset);
    _damageShaker->Init(unit);
    // No event comes for a unit that is already dead when it is bound.
    OnDeathOrResurrect();
}

void SquadMemberStatusElement::Clear() {
    // The listeners have to go before _unit is forgotten, or the old unit would go on calling this
    // element.
    if (Unit* unit = UnitOrRemains(_unit)) {
        unit->OnDeath.RemoveListener(this, &SquadMemberStatusElement::OnDeathOrResurrect);
        unit->OnResurrect.RemoveListener(this, &SquadMemberStatusElement::OnDeathOrResurrect);
        _damageShaker->ClearUnit();
        _damageShaker->ResetState();
    }
    _unit = nullptr;
    SetSelected(false);
}

/// It asks its unit: when a leader falls, his place has gone to the next one by the time that it hears of it.
void SquadMemberStatusElement::OnDeathOrResurrect() {
    const bool isDead = _unit && !_unit->IsAlive();
    _deathParent->SetActive(isDead);
    _animationDeath->Stop();
    if (isDead)
        _animationDeath->Play();
    // Both start empty; if the unit lives, OnFrame fills the health again.
    SetFill(*_castFill, 0);
    SetFill(*_healthFill, 0);
    _abilityParent->SetActive(false);
}

void SquadMemberStatusElement::OnFrame() {
    if (!_unit)
        return;
    SetFill(*_healthFill, _unit->HitPointsStat()->Percentage());
    ShowAbility();
}

void SquadMemberStatusElement::ShowAbility() {
    const std::shared_ptr<Ability> ability = _unit->ExecutingAbility();
    const bool shows = ability && !ability->IsBasicSkill && ability->IsInKit, executes = shows && !_unit->IsCasting();
    // Remembered before the early return below, so the flag falls back to false when an ability
    // ends and the next one gets its animation.
    const bool executed = std::exchange(_previouslyExecuting, executes);
    _abilityParent->SetActive(shows);
    // Empty without an ability, rising while it is cast, full while it executes.
    SetFill(*_castFill, !shows ? 0 : executes ? 1 : _unit->CastingPercentage());
    if (!ability && _animationActivateAbility->IsPlaying())
        _animationActivateAbility->Stop();
    if (!shows)
        return;
    _abilityIcon->SetSprite(ability->Data()->_abilityIconAsset);
    _castBackgroundFill->SetSprite(ability->Data()->_abilityIconAsset);
    // Only on the step into execution, or the clip would start anew each frame.
    if (executes && !executed)
        _animationActivateAbility->Play();
}
