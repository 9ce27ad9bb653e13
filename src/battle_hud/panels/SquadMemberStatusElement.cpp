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
    unit->OnDeath.AddListener(this, &SquadMemberStatusElement::OnDeath);
    unit->OnResurrect.AddListener(this, &SquadMemberStatusElement::OnResurrect);
    _portrait->SetSprite(unit->UnitData->_iconAsset);
    _deathParent->SetActive(false);
    _abilityParent->SetActive(false);
    _damageShaker->Init(unit);
    if (!unit->IsAlive())
        OnDeath();
}

void SquadMemberStatusElement::Clear() {
    if (Unit* unit = UnitOrRemains(_unit)) {
        unit->OnDeath.RemoveListener(this, &SquadMemberStatusElement::OnDeath);
        unit->OnResurrect.RemoveListener(this, &SquadMemberStatusElement::OnResurrect);
        _damageShaker->ClearUnit();
        _damageShaker->ResetState();
    }
    _unit = nullptr;
    SetSelected(false);
}

void SquadMemberStatusElement::OnDeath() {
    ShowDead(true);
    _animationDeath->Play();
}

void SquadMemberStatusElement::OnResurrect() { ShowDead(false); }

void SquadMemberStatusElement::ShowDead(bool isDead) {
    _animationDeath->Stop();
    _deathParent->SetActive(isDead);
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
    const bool executed = std::exchange(_previouslyExecuting, executes);
    _abilityParent->SetActive(shows);
    SetFill(*_castFill, !shows ? 0 : executes ? 1 : _unit->CastingPercentage());
    if (!ability && _animationActivateAbility->IsPlaying())
        _animationActivateAbility->Stop();
    if (!shows)
        return;
    _abilityIcon->SetSprite(ability->Data()->_abilityIconAsset);
    _castBackgroundFill->SetSprite(ability->Data()->_abilityIconAsset);
    if (executes && !executed)
        _animationActivateAbility->Play();
}
