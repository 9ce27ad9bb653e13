/*
 * Picks what a squad goes after, passes it on to the living members, and judges when that goal is
 * done. UpdateFocus drives the cycle: GetBestFocus proposes an enemy squad with a weight,
 * SetSquadFocus installs it, and IsFocusValid decides whether the present one may stay. A locked
 * focus holds until it stops being valid. Focus, weight and lock are set together, because the
 * next update weighs a new proposal against them.
 */
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/CastingState.h"
#include "combat/abilities/Hazard.h"
#include "combat/ai/Squad.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/UnitVisuals.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/units/AIStrategyData.h"

// A proposal replaces an unlocked focus when its weight is strictly greater, so enemies of equal
// weight do not make the squad waver: from 1 to 2 it switches, from 1 to 1 it stays. A focus that
// is no longer valid goes whatever the weights, even if nothing follows it, and its lock ends with
// it.
void Squad::UpdateFocus() {
    float weight = 0;
    if (!_lockFocus)
        if (auto best = GetBestFocus(weight); best && weight > _currentFocusWeight)
            SetSquadFocus(best, weight, false);
    if (_currentFocus && IsFocusValid(*_currentFocus))
        return;
    auto best = GetBestFocus(weight);
    SetSquadFocus(best, weight, false);
}

// A squad that targets by highest aggro, or that has no leader, gets no common focus and weight 0.
// Otherwise a candidate must compare below the best so far, which means that it comes first in the
// preferred order.
std::shared_ptr<Squad> Squad::GetBestFocus(float& highestWeight) {
    highestWeight = 0;
    const EnemyTargetingPriority priority = AIStrategy ? AIStrategy->_enemyTargetingPriority : EnemyTargetingPriority::None;
    const Unit* leader = GetLeader();
    if (priority == EnemyTargetingPriority::HighestAggro || !leader)
        return nullptr;

    const std::optional<bool> preferBosses = UnitManager::PrefersBosses(priority);
    std::shared_ptr<Squad> best;
    // Sight is asked last, since it costs the most.
    for (const std::shared_ptr<Squad>& other : _unitManager->SquadsInField())
        if (other->IsPlayerControlled != IsPlayerControlled && other->IsAlive() &&
            (!best ||
             UnitManager::SortByNearestPreferedTargets(*leader, *other->GetLeader(), *best->GetLeader(), {}, preferBosses) < 0) &&
            IsSquadFocusable(*other))
            best = other;

    // Where bosses are preferred, a main boss weighs 2 and an ordinary squad 1, so a boss who is
    // found later can still displace the ordinary squad in UpdateFocus.
    if (preferBosses)
        highestWeight = (best && best->GetLeader()->IsMainBoss()) == *preferBosses ? 2 : 1;
    else
        highestWeight = best ? 1 : 0;
    return best;
}

// One member who sees the other squad's leader is enough. IsFocusValid does not ask for sight, so
// a focus outlasts an enemy's step behind cover.
bool Squad::IsSquadFocusable(Squad& other) {
    if (other.IsPlayerControlled == IsPlayerControlled || !other.CanBeTargetedByPlayerSquad() || !other.IsAlive())
        return false;
    const Unit& leader = *other.GetLeader();
    return std::ranges::any_of(Units,
                               [&](const Ref<Unit>& member) { return member && AbilityUtils::HaveLineOfSight(*member, leader); });
}

bool Squad::IsFocusValid(ICombatInteractable& interactable) {
    if (!interactable.CanBeTargetedByPlayerSquad())
        return false;
    if (auto* squad = dynamic_cast<Squad*>(&interactable))
        return squad->IsPlayerControlled != IsPlayerControlled &&
               std::ranges::any_of(squad->Units, [](const Ref<Unit>& member) { return member && member->IsAlive(); });
    if (auto* hazard = dynamic_cast<Hazard*>(&interactable))
        return !hazard->IsDestroyed();
    auto* ground = dynamic_cast<GroundPositionFocus*>(&interactable);
    return ground && IsGroundFocusValid(*ground);
}

/// When the last zone has gone, the danger lasts for one more look: its caster may begin again at once.
static bool IsDangerClear(GroundPositionFocus& focus) {
    if (focus.DangerZones.empty())
        return true;
    auto isActive = [](const DangerZone& zone) { return !zone.AffectedUnits.empty() && !zone.Command->IsComplete; };
    if (std::ranges::any_of(focus.DangerZones, isActive))
        return false;
    // The first look without an active zone finds the counter at 0, raises it to 1 and still
    // reports danger; the next one finds 1 and reports that it is over.
    if (focus.NumFramesDangerZonesGone > 0)
        return true;
    focus.NumFramesDangerZonesGone++;
    return false;
}

bool Squad::IsGroundFocusValid(GroundPositionFocus& focus) const {
    if (focus.IsCanceled)
        return false;
    if (focus.WaitForever)
        return true;
    // Both calls come before the results are combined, because both leave notes on the focus.
    // Inside the || chain, the danger count would stand still while somebody was on the way.
    const bool arrived = HasArrived(focus), dangerClear = IsDangerClear(focus);
    return !arrived || !dangerClear || NeedsHealing(focus);
}

// Missing, dead and non-character members hold nobody up, so a squad without living characters
// counts as arrived. Being in range suffices only where exact positions are not needed.
bool Squad::HasArrived(GroundPositionFocus& focus) const {
    for (const Ref<Unit>& member : Units) {
        if (!member || !member->IsAlive() || !member->IsCharacter || focus.HasReachedDestination(*member))
            continue;
        if (!focus.DontNeedToWaitForExactPositions || !focus.InRange(*member))
            return false;
        focus.RegisterUnitComplete(member.Get());
    }
    return true;
}

bool Squad::NeedsHealing(const GroundPositionFocus& focus) const {
    if (!focus.WaitForHealing || !HaveHealCapability())
        return false;
    return std::ranges::any_of(Units, [&](const Ref<Unit>& member) {
        if (!member || !member->IsCharacter)
            return false;
        // Any health below 1, which is full, keeps the squad waiting. A dead character does so
        // only if the focus waits for resurrection and somebody can perform it.
        return member->IsAlive() ? member->NormalizedHealthRemaining() < 1 : focus.WaitForRessurection && HaveResCapability();
    });
}

void Squad::StoreFocus(FocusRef focus) {
    _currentFocus = std::move(focus);
    _focusedPlace = dynamic_cast<const ITargetable*>(_currentFocus.get());
}

void Squad::SetSquadFocus(FocusRef focus, float weight, bool lockFocus) {
    _currentFocusWeight = weight;
    _lockFocus = lockFocus;
    if (!focus && !_currentFocus)
        return;
    // The old point must be unsubscribed before StoreFocus replaces the pointer to it.
    if (auto* before = FocusAs<GroundPositionFocus>(); before && focus != _currentFocus)
        before->UnSubscribe();
    StoreFocus(focus);
    if (auto* ground = FocusAs<GroundPositionFocus>())
        ground->SubscribeToDangerZoneUpdates();

    const bool isSquad = FocusAs<Squad>();
    std::vector<Unit*> targets;
    for (const Ref<Unit>& member : FilterableScope(Units)) {
        if (!member || !member->IsAlive())
            continue;
        const bool accepted = member->OnSquadFocusChanged(focus, lockFocus);
        Unit* target = member->StrategyDriver->CurrentFocusAttackableTarget();
        // Under a lock, a member who refused the order adds no mark. Targets are gathered without
        // duplicates: three members on two enemies give two marks.
        if (isSquad && target && (accepted || !lockFocus) && !std::ranges::count(targets, target))
            targets.push_back(target);
    }
    for (const Unit* target : targets) {
        const CombatGlobalsData& globals = target->CombatGlobals();
        target->Visuals->ShowMark(lockFocus ? globals._playerTargetFocusLockPrefab : globals._playerTargetFocusPrefab);
    }
}

// With null it tells whether a living member has no target.
bool Squad::MemberHasFocusTarget(const Unit* target) const {
    return std::ranges::any_of(Units, [&](const Ref<Unit>& member) {
        return member && member->IsAlive() && member->StrategyDriver->CurrentFocusAttackableTarget() == target;
    });
}

std::vector<DangerZone> Squad::GetCurrentDangerZones() const {
    std::vector<DangerZone> zones;
    for (Unit* enemy : _unitManager->Units()) {
        const auto* cast = !enemy->PlayerControlled && enemy->IsAlive() ? enemy->StateMachine->Current<CastingState>() : nullptr;
        if (!cast || !cast->AnyRenderingTells())
            continue;
        // A zone is listed even if it touches no member; IsDangerClear counts such a zone as
        // inactive.
        DangerZone& zone = zones.emplace_back(cast->Command(), enemy);
        for (const Ref<Unit>& member : Units)
            if (member && member->IsAlive() && cast->InZone(member->Position(), member->Radius(), false))
                zone.AffectedUnits.push_back(member);
    }
    return zones;
}
