/*
 * Represents a spot on the ground with a radius, and tracks which danger zones an order leads out
 * of and which units have arrived. While subscribed, a Subscription passes the enemies' cast
 * starts on to OnAbilityCastStarted, which puts the new command into the matching zone.
 */
#include "combat/movement/GroundPositionFocus.h"
#include "combat/abilities/Ability.h"
#include "combat/movement/UnitCommand.h"
#include "combat/units/Unit.h"
#include "engine/base/Ground.h"

/// Listens in the focus's place: most points on the ground live for a moment, and needn't be referable.
struct GroundPositionFocus::Subscription : Referable {
    GroundPositionFocus* Focus = nullptr;

    void OnAbilityCastStarted(Unit* caster, std::shared_ptr<AbilityCommand> command) {
        Focus->OnAbilityCastStarted(caster, command);
    }
};

static bool Holds(const std::vector<Ref<Unit>>& units, const Unit& unit) {
    // Compares through UnitOrRemains.
    return std::ranges::any_of(units, [&](const Ref<Unit>& one) { return UnitOrRemains(one) == &unit; });
}

GroundPositionFocus::GroundPositionFocus(Vec3 position, float radius)
    : _position(position)
    , _radius(radius) {}

GroundPositionFocus::~GroundPositionFocus() = default;

std::shared_ptr<GroundPositionFocus> GroundPositionFocus::At(Vec3 position, float radius) {
    return std::make_shared<GroundPositionFocus>(position, radius);
}

// The caller's radius helps it: at distance 5 with radius 1, it is in range once _radius exceeds
// 4. The comparison is strict, so two radii of 0 never match, even on the same spot.
bool GroundPositionFocus::InRange(Vec3 point, float radius) const { return FlatDistance(point, _position) - radius < _radius; }

bool GroundPositionFocus::IsMovingOutOfDangerZones() const {
    return std::ranges::any_of(DangerZones, [](const DangerZone& zone) { return !zone.AffectedUnits.empty(); });
}

bool GroundPositionFocus::IsMovingOutOfDanger(const Unit& unit) const {
    return std::ranges::any_of(DangerZones, [&](const DangerZone& zone) { return Holds(zone.AffectedUnits, unit); });
}

void GroundPositionFocus::SubscribeToDangerZoneUpdates() {
    _subscription = std::make_unique<Subscription>();
    _subscription->Focus = this;
    // Covers the zones present now; one added later isn't heard until this is called again.
    for (const DangerZone& zone : DangerZones)
        if (zone.Enemy)
            zone.Enemy->OnAbilityCastStarted.AddListener(_subscription.get(), &Subscription::OnAbilityCastStarted);
}

void GroundPositionFocus::UnSubscribe() { _subscription.reset(); }

void GroundPositionFocus::OnAbilityCastStarted(Unit* caster, const std::shared_ptr<AbilityCommand>& command) {
    // Each cast brings its own command, so the zone is matched by caster and ability data.
    auto same = std::ranges::find_if(DangerZones, [&](const DangerZone& zone) {
        return zone.Enemy.Get() == caster && zone.Command->Ability->Data() == command->Ability->Data();
    });
    if (same != DangerZones.end())
        same->Command = command;
}

void GroundPositionFocus::RegisterUnitComplete(Unit* unit) {
    // Keeps a unit from being listed twice.
    if (!HasReachedDestination(*unit))
        UnitsReachedDestination.emplace_back(unit);
}

bool GroundPositionFocus::HasReachedDestination(const Unit& unit) const { return Holds(UnitsReachedDestination, unit); }
