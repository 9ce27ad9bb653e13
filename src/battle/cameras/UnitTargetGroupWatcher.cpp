/*
 * Mirrors the unit manager's living units into a camera target group, each through its ground
 * circle. Signals for added, dead and resurrected units lead to AddTarget and RemoveTarget, and
 * units that are there already are added at creation.
 */
#include "battle/cameras/UnitTargetGroupWatcher.h"
#include "battle/encounters/EncounterManager.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/UnitGroundCircle.h"
#include "combat/visuals/UnitVisuals.h"
#include "services/ServiceLocator.h"

FIELDS(UnitTargetGroupWatcher, TargetGroup, _clearTargetGroupOnAwake, _characterWeight, _bossWeight, _mobWeight)

void UnitTargetGroupWatcher::OnCreated() {
    if (!TargetGroup)
        TargetGroup = Owner().GetOrAdd<::TargetGroup>();
    if (_clearTargetGroupOnAwake)
        TargetGroup->Clear();
    auto* units = ServiceLocator::IsBound<UnitManager>() ? ServiceLocator::Get<UnitManager>() : nullptr;
    if (!units)  // the scene is only drawn
        return;
    units->OnUnitAdded.AddListener(this, &UnitTargetGroupWatcher::AddTarget);
    units->OnUnitDeath.AddListener(this, &UnitTargetGroupWatcher::RemoveTarget);
    for (Unit* unit : units->Units())
        AddTarget(unit);
}

void UnitTargetGroupWatcher::AddTarget(Unit* unit) {
    if (unit->IsDestroyed() || !unit->IsAlive())
        return;
    // Death takes the unit out of the group, and its resurrection comes back through here with all
    // the checks.
    unit->OnResurrect.AddListener(this, &UnitTargetGroupWatcher::AddTarget);
    RemoveTarget(unit);  // one who rises amid his last deed is still there
    const Unit* summoner = UnitOrRemains(unit->SummonedBy);
    // Summoned units are left out, except those that the encounter's director has summoned.
    if (summoner && !ServiceLocator::Get<EncounterManager>()->IsEncounterDirector(summoner))
        return;
    const UnitGroundCircle* circle = unit->Visuals->GroundCircle();
    if (!circle)
        return Log::Error(unit->Owner().Name() + " can't add target to camera watch group because it has no ground circle");
    // Being a character is asked first, then being the main boss. By default a boss weighs ten
    // times as much as a mob, and a character five times.
    const float weight = unit->IsCharacter ? _characterWeight : unit->IsMainBoss() ? _bossWeight : _mobWeight;
    TargetGroup->AddMember(circle->Owner(), weight, unit->Radius());
}

void UnitTargetGroupWatcher::RemoveTarget(Unit* unit) {
    // A unit without a circle was never added, so there is nothing to take out.
    if (const UnitGroundCircle* circle = unit->Visuals->GroundCircle())
        TargetGroup->RemoveMember(circle->Owner());
}
