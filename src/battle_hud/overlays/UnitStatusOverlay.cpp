/*
 * Binds a card to one unit and keeps it up to date through the unit's signals. SetUnit leaves the
 * old unit, listens to the new one and draws its present state; after that the handlers change
 * only what has changed. The chiclets themselves record which buffs are on show, and a kind of
 * buff, told by its data, takes no more than one of them.
 */
#include "battle_hud/overlays/UnitStatusOverlay.h"
#include "battle_hud/panels/BuffChiclet.h"
#include "characters/cards/CharacterChiclet.h"
#include "combat/abilities/Ability.h"
#include "combat/effects/Buff.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/units/Unit.h"
#include "model/abilities/BuffData.h"
#include "model/units/UnitData.h"
#include "ui/controls/ImageFillHelper.h"
#include "ui/IfThere.h"

FIELDS(UnitStatusOverlay, _deathGroup, _healthBar, _manaBar, _characterChicklet, _buffs, _activeAbilityName,
       _activeAbilityDescription, _activeAblityDisabled)

Unit* UnitStatusOverlay::Unit() const { return _unit.Get(); }

void UnitStatusOverlay::SetUnit(::Unit* unit) {
    // Has to come before the new unit is stored, since Clear finds the listeners to remove through
    // _unit. It also empties the chiclets, which the buff loop below relies on.
    Clear();
    _unit = unit;
    if (unit->Character)
        _characterChicklet->Init(unit->Character);
    else
        Log::Error("missing character data for squad display unit " + unit->UnitData->_guid);

    unit->HitPointsStat()->OnStatUpdated.AddListener(this, &UnitStatusOverlay::OnHpChanged);
    unit->Stats.Stat(StatType::ManaPoints)->OnStatUpdated.AddListener(this, &UnitStatusOverlay::OnMpChanged);
    unit->OnDeath.AddListener(this, &UnitStatusOverlay::ShowDeath);
    unit->OnResurrect.AddListener(this, &UnitStatusOverlay::ShowDeath);
    unit->Buffs->OnBuffAdded.AddListener(this, &UnitStatusOverlay::OnBuffAdded);
    unit->Buffs->OnBuffRefreshed.AddListener(this, &UnitStatusOverlay::OnBuffRefreshed);
    unit->Buffs->OnBuffRemoved.AddListener(this, &UnitStatusOverlay::OnBuffRemoved);
    // The signals tell only of later changes, so the present values are drawn by hand.
    OnHpChanged();
    OnMpChanged();
    ShowDeath();

    // The index moves on only when a chiclet is filled. Buffs A, A, a hidden B and C put A in the
    // first chiclet and C in the second.
    for (size_t shown = 0; const auto& buff : unit->Buffs->Buffs())
        if (shown < _buffs.size() && !buff->Data()->_hiddenOnUI && !Shows(*buff))
            _buffs[shown++]->Init(buff);
    const AbilityData* ability = unit->ActiveAbility ? unit->ActiveAbility->Data() : nullptr;
    IfThere::SetText(_activeAbilityName, ability ? ability->_guid : "");
    IfThere::SetText(_activeAbilityDescription, ability ? ability->_displayName : "");
}

void UnitStatusOverlay::Clear() {
    for (const Ref<BuffChiclet>& chiclet : _buffs)
        chiclet->Remove();
    ::Unit* unit = UnitOrRemains(std::exchange(_unit, nullptr));
    // With no unit to leave, emptying the chiclets is all there is to do.
    if (!unit)
        return;
    // Mirrors the listeners added in SetUnit. One added there needs its removal here, or the old
    // unit would go on changing this card.
    unit->HitPointsStat()->OnStatUpdated.RemoveListener(this, &UnitStatusOverlay::OnHpChanged);
    unit->Stats.Stat(StatType::ManaPoints)->OnStatUpdated.RemoveListener(this, &UnitStatusOverlay::OnMpChanged);
    unit->OnDeath.RemoveListener(this, &UnitStatusOverlay::ShowDeath);
    unit->OnResurrect.RemoveListener(this, &UnitStatusOverlay::ShowDeath);
    unit->Buffs->OnBuffAdded.RemoveListener(this, &UnitStatusOverlay::OnBuffAdded);
    unit->Buffs->OnBuffRefreshed.RemoveListener(this, &UnitStatusOverlay::OnBuffRefreshed);
    unit->Buffs->OnBuffRemoved.RemoveListener(this, &UnitStatusOverlay::OnBuffRemoved);
}

void UnitStatusOverlay::OnHpChanged() { _healthBar->SetFill(_unit->NormalizedHealthRemaining()); }
void UnitStatusOverlay::OnMpChanged() { _manaBar->SetFill(_unit->NormalizedManaRemaining()); }

// Serves both death and resurrection, because it asks the unit for its state and doesn't go by
// which signal came.
void UnitStatusOverlay::ShowDeath() {
    _activeAblityDisabled->SetActive(!_unit->IsAlive());
    _deathGroup->SetActive(!_unit->IsAlive());
}

/// It, or another of its kind.
bool UnitStatusOverlay::Shows(const Buff& buff) const {
    return std::ranges::any_of(_buffs, [&](auto& chiclet) { return chiclet->Buff() && chiclet->Buff()->Data() == buff.Data(); });
}

void UnitStatusOverlay::OnBuffAdded(std::shared_ptr<Buff> buff) {
    // Searches from the back, while SetUnit fills from the front: with four chiclets and two
    // filled, the next buff takes the fourth, then the third. When none is empty, the buff isn't
    // shown.
    const auto empty = std::find_if(_buffs.rbegin(), _buffs.rend(), [](auto& chiclet) { return !chiclet->Buff(); });
    if (empty != _buffs.rend() && !buff->Data()->_hiddenOnUI && !Shows(*buff))
        (*empty)->Init(std::move(buff));
}

void UnitStatusOverlay::OnBuffRefreshed(std::shared_ptr<Buff> buff) {
    // Compares the buff itself and not its kind, so refreshing one that stands behind another of
    // its kind changes nothing here.
    for (const Ref<BuffChiclet>& chiclet : _buffs)
        if (chiclet->Buff() == buff)
            chiclet->Refresh();
}

void UnitStatusOverlay::OnBuffRemoved(std::shared_ptr<Buff> buff) {
    for (const Ref<BuffChiclet>& chiclet : _buffs) {
        if (chiclet->Buff() != buff)
            continue;
        chiclet->Remove();
        // Others of the same kind were kept off the card while this one was shown, so one of them
        // now takes over its chiclet.
        if (const auto others = _unit->Buffs->GetBuffByData(buff->Data()); !others.empty())
            chiclet->Init(others.front());
    }
}
