#pragma once
#include "engine/base/Signal.h"
#include "model/stats/StatUtility.h"

/// One number of a unit in a battle: how much there is, and how much there can be.
class Stat {
public:
    explicit Stat(::StatType type, int value = 0, bool isPlayerControlled = false);
    Stat(const Stat&) = delete;

    Signal<Stat*> OnStatUpdated;  // whenever the current value is set
    const ::StatType StatType;
    const bool IsPlayerControlled;

    int Current() const { return _current; }
    void SetCurrent(int value);  // whatever the maximum
    int Max() const { return _maxCached; }
    void SetMax(int value);  // before modifiers
    int MaxBase() const { return _maxBase; }
    float NormalizedValue() const { return float(_current) / float(_maxCached); }
    float Percentage() const { return _maxCached ? NormalizedValue() : 0; }

    /// What a change would come to between 0 and the maximum.
    int PotentialDelta(int delta) const;
    int ApplyDelta(int delta);

    int CalculateMaxWithModifiers() const;
    int RecalculateMaxCache() { return _maxCached = CalculateMaxWithModifiers(); }
    /// What the maximum gains, the current value gains too. The modifier stays its owner's, who keeps it until it is removed or
    /// baked.
    void AddModifier(const StatModifier* statModifier);
    void RemoveModifier(const StatModifier* statModifier);
    /// Makes the modified maximum the base, and fills up.
    void BakeModifiers();

private:
    void ChangeMax(int before);

    int _current;
    int _maxCached;
    int _maxBase;
    StatModifiers _additiveModifiers;
    StatModifiers _multiplicativeModifiers;
};
