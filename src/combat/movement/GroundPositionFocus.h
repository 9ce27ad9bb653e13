#pragma once
#include "combat/ai/ICombatInteractable.h"
#include "combat/movement/DangerZone.h"
#include "combat/units/ITargetable.h"

class Collider;

/// A point on the ground: where a squad was ordered to, what an ability is aimed at, or a unit's place in the formation.
class GroundPositionFocus final : public ICombatInteractable, public ITargetable {
public:
    GroundPositionFocus(Vec3 position, float radius);
    ~GroundPositionFocus() override;
    static std::shared_ptr<GroundPositionFocus> At(Vec3 position, float radius = 0);

    bool IsCanceled = false;  // somebody found no way there
    Ref<Collider> Shape;      // to spread the squad over
    bool WaitForHealing = false;
    bool WaitForRessurection = false;
    bool WaitForever = false;
    bool DontNeedToMoveIfWithinLeaderTether = false;
    bool DontNeedToWaitForExactPositions = false;
    std::vector<DangerZone> DangerZones;  // that the order leads out of
    int NumFramesDangerZonesGone = 0;
    std::vector<Ref<Unit>> UnitsReachedDestination;

    void EnableSelectionFx(bool) override {}
    bool CanBeTargetedByPlayerSquad() override { return true; }
    Vec3 Position() const override { return _position; }
    void SetPosition(Vec3 position) { _position = position; }
    float Radius() const override { return _radius; }
    void SetRadius(float radius) { _radius = radius; }
    float Height() const override { return 0; }
    bool IsDestroyed() const override { return false; }
    bool InRange(Vec3 point, float radius) const override;
    using ITargetable::InRange;

    bool IsMovingOutOfDangerZones() const;
    bool IsMovingOutOfDanger(const Unit& unit) const;
    /// From now on an enemy who casts the same ability again keeps his zone alive.
    void SubscribeToDangerZoneUpdates();
    void UnSubscribe();
    void RegisterUnitComplete(Unit* unit);
    bool HasReachedDestination(const Unit& unit) const;

private:
    struct Subscription;
    void OnAbilityCastStarted(Unit* caster, const std::shared_ptr<AbilityCommand>& command);

    Vec3 _position;
    float _radius;
    std::unique_ptr<Subscription> _subscription;
};
