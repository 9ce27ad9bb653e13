/*
 * Keeps the threat that opponents have built up against one unit and tracks the living one with
 * the most. AddThreatCalculated turns an ability's effect into an amount and finds the table for
 * it, and AddThreat books it there. The top target and its value are cached and change together;
 * listeners hear of it when the target changes. Deaths and resurrections of sources added by
 * AddThreat trigger a new search for the top.
 */
#include "combat/ai/ThreatTable.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/units/Unit.h"

Unit* ThreatTable::HighestThreatTarget() const { return _highestThreatTarget.Get(); }

/// Every tick asks for all opponents, mostly in the table's own order: so the search goes on where the last one ended.
ThreatTable::Entry* ThreatTable::Find(const Unit* source) {
    // At most one full round is made. With four entries and the last hit at 2, the order is 3, 0,
    // 1, 2. An index left over from a longer table wraps to 0.
    for (size_t left = _table.size(); left > 0; left--) {
        _lastFound = _lastFound + 1 < _table.size() ? _lastFound + 1 : 0;
        if (UnitOrRemains(_table[_lastFound].Source) == source)
            return &_table[_lastFound];
    }
    return nullptr;
}

// The cast is needed because Find moves _lastFound, so even this read changes the table's state.
int ThreatTable::GetThreat(const Unit* source) const {
    const Entry* entry = source ? const_cast<ThreatTable*>(this)->Find(source) : nullptr;
    return entry ? entry->Threat : 0;
}

int ThreatTable::CalculateThreatAmount(const Unit& source, int abilityEffect) {
    const int rating = source.Stats.Current(StatType::AggroRating);
    // The rating is a percentage and the sign of the effect is dropped: rating 150 and effect -40
    // give 60.
    return rating <= 0 ? 0 : RoundToInt(float(rating) / 100 * std::abs(float(abilityEffect)));
}

void ThreatTable::AddThreatCalculated(Unit& source, Unit& target, int abilityEffectAmount) {
    const int amount = CalculateThreatAmount(source, abilityEffectAmount);
    if (amount == 0)
        return;
    if (source.PlayerControlled != target.PlayerControlled)
        return target.ThreatTable->AddThreat(&source, amount);
    // Source and target are on the same side here, so the threat goes to the enemy whom the target
    // is fighting, provided that he is alive and has the target within sight range.
    Unit* enemy = target.StrategyDriver->CurrentFocusAttackableTarget();
    if (enemy && enemy->IsAlive() && enemy->PlayerControlled != target.PlayerControlled &&
        enemy->DistanceToPosition(target.Position()) <= enemy->SightRange())
        enemy->ThreatTable->AddThreat(&source, amount);
}

void ThreatTable::AddThreat(Unit* source, int delta) {
    if (delta == 0 || !source || source->IsDestroyed())
        return;
    Entry* entry = Find(source);
    if (!entry) {
        entry = &_table.emplace_back(source);
        source->OnDeath.AddListener(this, &ThreatTable::OnSourceDiedOrRose);
        source->OnResurrect.AddListener(this, &ThreatTable::OnSourceDiedOrRose);
    }
    AddSaturating(entry->Threat, delta);
    entry->Threat = std::max(entry->Threat, 0);

    // What a dead one's poison does must not make him the one to go after: nothing would ever take him off the top.
    if (delta > 0 && entry->Threat > _highestThreatValue && source->IsAlive()) {
        _highestThreatValue = entry->Threat;
        SetHighestThreatTarget(source);
    } else if (delta < 0 && source == HighestThreatTarget())
        CalculateHighestThreat();
}

void ThreatTable::SetThreat(Unit* source, int amount) {
    if (Entry* entry = Find(source))
        entry->Threat = std::max(amount, 0);
    else if (amount > 0)
        _table.emplace_back(source, amount);
    CalculateHighestThreat();
}

void ThreatTable::CalculateHighestThreat() {
    Unit* highest = nullptr;
    _highestThreatValue = 0;
    // The strict comparison means that a threat of 0 leads nowhere and that the earliest of equals
    // wins.
    for (const auto& [source, threat] : _table)
        if (threat > _highestThreatValue && source && source->IsAlive()) {
            highest = source.Get();
            _highestThreatValue = threat;
        }
    SetHighestThreatTarget(highest);
}

void ThreatTable::SetHighestThreatTarget(Unit* unit) {
    if (_highestThreatTarget == Ref(unit))
        return;
    // The state is complete before the signal goes out, so a listener who reads the table sees the
    // new target with its value.
    _highestThreatTarget = unit;
    _everHadThreat |= unit != nullptr;
    OnHighestThreatChanged.Invoke(unit);
}

void ThreatTable::Clear() {
    // The table is emptied first and the old entries are then walked. UnitOrRemains is used so
    // that the listeners can be removed from a destroyed source too.
    for (const Entry& entry : std::exchange(_table, {}))
        if (Unit* source = UnitOrRemains(entry.Source)) {
            source->OnDeath.RemoveListener(this, &ThreatTable::OnSourceDiedOrRose);
            source->OnResurrect.RemoveListener(this, &ThreatTable::OnSourceDiedOrRose);
        }
    _highestThreatValue = 0;
    _highestThreatTarget = nullptr;
}
