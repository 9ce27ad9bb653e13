#pragma once
#include "engine/base/Ref.h"
#include "engine/base/Signal.h"

class Unit;

/// How much each opponent has drawn one unit's anger, and who has the most.
class ThreatTable : public Referable {
public:
    struct Entry {
        Ref<Unit> Source;
        int Threat = 0;  // never negative
    };

    Signal<Unit*> OnHighestThreatChanged;  // perhaps to nobody

    Unit* HighestThreatTarget() const;
    int HighestThreatValue() const { return _highestThreatValue; }
    bool EverHadThreat() const { return _everHadThreat; }
    const std::vector<Entry>& GetAll() const { return _table; }
    int GetThreat(const Unit* source) const;

    static int CalculateThreatAmount(const Unit& source, int abilityEffect);
    /// Into the target's table; for help to an ally, into that of the enemy whom he fights.
    static void AddThreatCalculated(Unit& source, Unit& target, int abilityEffectAmount);
    void AddThreat(Unit* source, int delta);
    void SetThreat(Unit* source, int amount);
    /// Raises no signal.
    void Clear();

private:
    Entry* Find(const Unit* source);
    void OnSourceDiedOrRose(Unit*) { CalculateHighestThreat(); }
    void CalculateHighestThreat();
    void SetHighestThreatTarget(Unit* unit);

    std::vector<Entry> _table;
    size_t _lastFound = 0;
    Ref<Unit> _highestThreatTarget;
    int _highestThreatValue = 0;
    bool _everHadThreat = false;
};
