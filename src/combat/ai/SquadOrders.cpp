/*
 * Turns orders for the whole squad into a locked focus and separate orders for its members, and
 * passes ability orders to the unit that casts for the squad. The move orders fill in a
 * GroundPositionFocus, install it through SetSquadFocus, and then let DistributeMove decide who
 * walks. A successful cast may drop a ground focus again, which leaves the next UpdateFocus to
 * choose a new goal.
 */
#include "combat/abilities/Ability.h"
#include "combat/ai/Squad.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/UnitVisuals.h"
#include "engine/navigation/NavMesh.h"
#include "engine/physics/Collider.h"
#include "model/abilities/IActiveAbility.h"
#include "model/data/Records.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/units/AIStrategyData.h"
#include "services/DebugUtility.h"

static constexpr float WAIT_POINT_REACH = 10;  // metres from the middle of its zone to the walkable ground

void Squad::OrderUnitsToMoveToPoint(Vec3 point, float radius, bool hold) {
    auto focus = GroundPositionFocus::At(point, radius);
    focus->WaitForever = hold;
    // The zones must be stored before IsMovingOutOfDangerZones is asked below, and all the
    // settings before SetSquadFocus, which hands the focus to the members.
    focus->DangerZones = GetCurrentDangerZones();
    focus->DontNeedToWaitForExactPositions = !hold;
    focus->DontNeedToMoveIfWithinLeaderTether = focus->IsMovingOutOfDangerZones() && DebugUtility::CombatLessCharacterMovement;
    SetSquadFocus(focus, 0, true);
    DistributeMove(point, focus, true);
}

void Squad::OrderUnitsToMoveToWaitPoint(Vec3 point, Collider* collider, bool waitForHealing, bool waitForever) {
    const Bounds bounds = collider->WorldBounds();
    point = NavMesh::SamplePosition(bounds.Center(), WAIT_POINT_REACH).value_or(point);
    // The radius is half the shorter horizontal side, so the circle does not reach past the bounds
    // on either axis when centred: a box of 12 by 8 gives 4.
    auto focus = GroundPositionFocus::At(point, std::min(bounds.Size().x, bounds.Size().z) / 2);
    focus->Shape = collider;
    focus->WaitForever = waitForever;
    focus->WaitForHealing = focus->DontNeedToWaitForExactPositions = waitForHealing;
    SetSquadFocus(focus, 0, true);
    DistributeMove(point, focus, false);
}

void Squad::OrderUnitsToFocusInteractable(const FocusRef& interactable, std::optional<Vec3> point) {
    // An invalid target leaves the present focus and its lock as they were. The reference itself
    // must not be null.
    if (!IsFocusValid(*interactable))
        return;
    SetSquadFocus(interactable, 0, true);
    if (point)
        DistributeMove(*point, interactable, true);
}

static float TetherOf(const Unit& unit) { return unit.AIStrategyData ? unit.AIStrategyData->_maxDistanceFromSquadLeader : 0; }

void Squad::DistributeMove(Vec3 point, const FocusRef& focus, bool showMoveArrows) {
    const Unit* leader = GetLeader();
    if (!leader)
        return;
    auto* ground = dynamic_cast<GroundPositionFocus*>(focus.get());
    // The leader may stay if he is in no danger and the point lies within his own tether. With a
    // tether of 8 and a point 5 away, he stays and the others measure from him; at 9 away they
    // measure from the point.
    const bool leaderStays =
        ground && !ground->IsMovingOutOfDanger(*leader) && TetherOf(*leader) >= leader->DistanceToPosition(point);
    const Vec3 anchor = leaderStays ? leader->Position() : point;
    // Staying is possible only for a ground focus that allows it. A member with radius 0.5 and
    // tether 8 must walk at 8.5 from the anchor, since 8.5 - 0.5 reaches 8, but may stay at 8.4.
    auto mustMove = [&](const Unit& member) {
        return !ground || !ground->DontNeedToMoveIfWithinLeaderTether || ground->IsMovingOutOfDanger(member) ||
               (&member == leader && !leaderStays) || member.DistanceToPosition(anchor) - member.Radius() >= TetherOf(member);
    };

    // Offsets are used up by those who walk, so no gap is left for those who stay. The latter are
    // registered as complete at once, and ground cannot be null there because mustMove is true
    // without it.
    int offset = 0;
    for (const Ref<Unit>& member : FilterableScope(Units)) {
        if (!member || !member->IsAlive())
            continue;
        if (mustMove(*member))
            member->OrderToPosition(point, offset++, focus);
        else
            ground->RegisterUnitComplete(member.Get());
    }
    if (showMoveArrows)
        ShowMoveArrows(point, ground && ground->WaitForever);
}

bool Squad::OrderUseLeaderAbility(const std::vector<TargetRef>& targets, bool allowCastInPlace) {
    Unit* caster = ActiveAbilityUnit();
    if (!caster || !caster->AttemptActiveAbility(allowCastInPlace, targets))
        return false;
    // The focus is touched only after the attempt succeeded; a refused cast leaves the squad's
    // goal alone.
    DropGroundFocusAfterAbility(*caster);
    return true;
}

bool Squad::OrderUseEpicAbility(const std::vector<TargetRef>& targets, bool allowCastInPlace) {
    Unit* caster = EpicAbilityUnit();
    if (!caster || !caster->AttemptEpicAbility(allowCastInPlace, targets))
        return false;
    DropGroundFocusAfterAbility(*caster);
    return true;
}

// StoreFocus empties FocusedPlace along with the focus, so members are no longer sent back to the
// point.
void Squad::DropGroundFocusAfterAbility(const Unit& caster) {
    if (caster.AIStrategyData && caster.AIStrategyData->_usingLeaderAbilityClearsCurrentFocus && FocusAs<GroundPositionFocus>())
        StoreFocus(nullptr);
}

void Squad::TryAutoExecuteActiveAbility(Unit& unit, bool isEpic) {
    const UnitStrategyDriver& driver = *unit.StrategyDriver;
    const Ability* ability = (isEpic ? unit.EpicAbility : unit.ActiveAbility).get();
    if (!driver.CanExecuteActiveAbility(ability) || driver.HasActiveAbilityQueued())
        return;
    const bool healsAllies =
        ability->ActiveAbilityData->PrimaryTargetType() == TargetAffiliation::Ally && ability->AbilityInfo.Heals;
    auto isHurt = [](const Unit* ally) { return ally->NormalizedHealthRemaining() < 1; };
    // A heal for allies is held back until one of the player's units is below full health.
    if (healsAllies && !_unitManager->PlayerUnits().FirstOrDefault(isHurt))
        return;
    if (isEpic)
        OrderUseEpicAbility({}, false);
    else
        OrderUseLeaderAbility({}, false);
}

void Squad::ShowMoveArrows(Vec3 pos, bool hold) const {
    const CombatGlobalsData& globals = *Records().Globals()->_combatGlobals;
    UnitVisuals::ShowMarkAt(hold ? globals._moveArrowHoldPrefab : globals._moveArrowPrefab, pos);
}
