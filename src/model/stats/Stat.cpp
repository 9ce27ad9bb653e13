/*
 * Keeps a current value and a maximum that is worked out from a base and two lists of modifiers.
 * Whatever changes the base or the lists must refresh the cached maximum, which the other methods
 * read. Adding or removing a modifier goes through ChangeMax, which then moves the current value
 * by way of ApplyDelta and SetCurrent, where listeners are told.
 */
#include "model/stats/Stat.h"
#include "engine/base/MemberName.h"

Stat::Stat(::StatType type, int value, bool isPlayerControlled)
    : StatType(type)
    , IsPlayerControlled(isPlayerControlled)
    , _current(value) {
    // Sets the base and the cache together; until then both are uninitialized.
    SetMax(value);
}

void Stat::SetCurrent(int value) {
    _current = value;
    OnStatUpdated.Invoke(this);
}

void Stat::SetMax(int value) {
    // The current value stays as it is, even above the new maximum, until the next ApplyDelta.
    _maxBase = value;
    RecalculateMaxCache();
}

int Stat::PotentialDelta(int delta) const {
    // The sum is made in 64 bits so that it can't overflow. At 80 of 100, a delta of 50 reaches
    // 100 and returns 20. The clamp needs a maximum of at least 0, which CalculateMaxWithModifiers
    // ensures.
    int64_t reached = std::clamp<int64_t>(int64_t(_current) + delta, 0, _maxCached);
    return ToInt(double(reached - _current));
}

int Stat::ApplyDelta(int delta) {
    int applied = PotentialDelta(delta);
    // Listeners hear nothing of a change that comes to 0.
    if (applied != 0)
        SetCurrent(_current + applied);
    return applied;
}

int Stat::CalculateMaxWithModifiers() const {
    float max = StatUtility::ApplyModifiers(_maxBase, _multiplicativeModifiers, _additiveModifiers);
    if (max > 2147483648.0f)
        Log::Error("{0} max value calculated number too big: {1}", MemberName(StatType), max);
    return std::max(0, ToInt(max));
}

void Stat::ChangeMax(int before) {
    int after = RecalculateMaxCache();
    // A lower maximum gives a delta of 0, which still does work: ApplyDelta clamps. At 120 of 120,
    // losing a modifier of +20 brings the current value down to 100.
    ApplyDelta(std::max(0, after - before));
}

void Stat::AddModifier(const StatModifier* statModifier) {
    // Has to be taken before the list changes, or ChangeMax would see no gain. At 60 of 100, a
    // factor of 1.5 raises the maximum to 150 and the current value to 110.
    int before = CalculateMaxWithModifiers();
    bool isFactor = statModifier->ModifierType == StatModifierType::Multiplicative;
    (isFactor ? _multiplicativeModifiers : _additiveModifiers).push_back(statModifier);
    ChangeMax(before);
}

void Stat::RemoveModifier(const StatModifier* statModifier) {
    int before = CalculateMaxWithModifiers();
    // Modifiers are found by address, not by content, so pass the pointer that was added. One
    // occurrence goes per call; an unknown pointer removes nothing.
    for (auto* modifiers : {&_multiplicativeModifiers, &_additiveModifiers})
        if (auto found = std::ranges::find(*modifiers, statModifier); found != modifiers->end())
            modifiers->erase(found);
    ChangeMax(before);
}

void Stat::BakeModifiers() {
    // The result must be taken before the lists are cleared. The current value is written
    // directly, so OnStatUpdated isn't invoked.
    _current = _maxBase = CalculateMaxWithModifiers();
    _multiplicativeModifiers.clear();
    _additiveModifiers.clear();
    RecalculateMaxCache();
}
