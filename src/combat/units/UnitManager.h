#pragma once
#include "combat/units/Unit.h"
#include "model/abilities/TargetingFilter.h"

/// Knows all units that there are, and answers what is asked about them together.
class UnitManager : public Component {
    OBJECT(UnitManager, Component)
public:
    Signal<Unit*> OnUnitAdded, OnUnitRemoved;

    /// In the order in which they came.
    std::vector<Ref<Unit>> Units() const { return _units; }
    /// Twice is as good as once, as with the next.
    void RegisterUnit(Unit* unit);
    void DeregisterUnit(Unit* unit);

    /// Whether somebody else stands there whom `source` must keep clear of: those of its side, and for the player's side all
    /// characters.
    bool IsOccupied(Vec3 point, const Unit* source) const;

    /// Whether the target passes all filters. Those that ask about a battle (buffs, squads, roles, chains of casts) throw.
    static bool ValidTargetForUnitAbility(Unit& target, const Unit& caster, const std::vector<TargetingFilter>& filters);
    static bool MatchesAffiliation(const Unit& target, const Unit& caster, TargetAffiliation affiliation);

protected:
    int FramePhase() const override;
    void OnFrame() override;

private:
    std::vector<Ref<Unit>> _units;
};
