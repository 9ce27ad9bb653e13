/*
 * Checks whether what a unit is doing still makes sense as the battle changes.
 * ValidateCurrentState first lets a unit without a target look at its squad's focus again, then
 * tests the current move against whatever is queued after it, and last looks for dangers to leave.
 * The tests do more than answer: on the way they may redirect the move, aim a queued dash or order
 * an escape. A move that is found to be needless is marked as cancelled.
 */
#include "combat/abilities/Ability.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/CastingState.h"
#include "combat/abilities/Hazard.h"
#include "combat/abilities/HazardManager.h"
#include "combat/ai/Squad.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/movement/DashState.h"
#include "combat/movement/MovementStrategyModule.h"
#include "combat/movement/MoveToTargetState.h"
#include "combat/movement/NavMeshUtility.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/UnitManager.h"
#include "engine/base/Ground.h"
#include "model/units/AIStrategyData.h"
#include "model/units/UnitData.h"
#include "services/DebugUtility.h"
#include "services/ServiceLocator.h"

void UnitStrategyDriver::ValidateCurrentState() {
    const Squad* squad = Unit->Squad().get();
    // Offers the squad's present focus again as if it had just changed. This comes before the
    // command is read, because it may drop that command.
    if (!CurrentFocusAttackableTarget() && !Unit->IsMainTank && squad && squad->FocusAs<Squad>())
        Unit->OnSquadFocusChanged(squad->CurrentFocus(), squad->LockFocus());
    // Everything below relies on there being a command; CheckHazardAvoidance reads it without a
    // test of its own.
    if (!CurrentCommand)
        return;
    auto* move = CommandAs<MoveCommand>(CurrentCommand);
    // While the squad's focus is a hazard, moves are left alone.
    if (move && !move->IsComplete && !(squad && squad->FocusAs<Hazard>()) && !DebugUtility::CombatAISkipValidateCurrentCommand)
        ValidateCurrentMoveState(*move);
    CheckHazardAvoidance();
}

bool UnitStrategyDriver::ValidateCurrentAbilityCommand(const AbilityCommand& abilityCommand) const {
    const AbilityData& data = *abilityCommand.Ability->Data();
    if (abilityCommand.Targets.empty() || !data._recheckAimTargetsAtExecution)
        return true;
    // One target that is still valid is enough to go on. A target that is not a unit, such as a
    // point, counts as long as it is set.
    return std::ranges::any_of(abilityCommand.Targets, [&](const TargetRef& target) {
        const ::Unit* unit = target.AsUnit();
        return unit ? UnitManager::ValidTargetForUnitAbility(*unit, *Unit, data._targetRequirements) : bool(target);
    });
}

// A move usually serves the command after it, so the front of the queue decides which test
// applies. With an empty queue the move is judged by its own strategy, and before any other kind
// of command it is kept.
void UnitStrategyDriver::ValidateCurrentMoveState(MoveCommand& moveCommand) {
    bool isNeeded = true;
    if (CommandQueue.empty())
        isNeeded = IsOwnMoveNeeded(moveCommand);
    else if (auto* dash = CommandAs<DashCommand>(CommandQueue.front()); dash && dash->DashRange > 0)
        isNeeded = IsMoveBeforeDashNeeded(*dash);
    else if (auto* cast = CommandAs<AbilityCommand>(CommandQueue.front()); cast && cast->Target())
        isNeeded = IsMoveBeforeAbilityNeeded(moveCommand, *cast);
    if (!isNeeded)
        moveCommand.MarkCanceled(*Unit);
}

bool UnitStrategyDriver::IsMoveBeforeDashNeeded(DashCommand& dash) {
    // Looks through the whole queue for the first ability, since that is what the dash is meant to
    // bring into reach. Without one there is nothing to measure, and the walk goes on.
    auto found = std::ranges::find_if(CommandQueue, CommandAs<AbilityCommand>);
    if (found == CommandQueue.end())
        return true;
    const AbilityCommand& cast = *CommandAs<AbilityCommand>(*found);
    if (!ValidateCurrentAbilityCommand(cast))
        return false;
    const TargetRef target = cast.Target();
    // Dash and cast together must cover the distance: with a dash of 6 and a required range of 4,
    // the unit walks on until the target is within 10. It also walks on while the target's
    // position is too far from the squad leader.
    if (!AbilityUtils::TargetInRange(Unit->Position(), target.Get(), dash.DashRange + cast.RequiredRange()) ||
        !MovementModule->InRangeOfSquadLeader(Unit->GetTetherLeader(), target->Position()))
        return true;
    // If a spot to cast from is found, the dash is aimed at it and the walk is over. If not, the
    // walk continues and the search is repeated at the next check.
    const auto place = MovementModule->TryGetNearestRangePosition(cast);
    if (place)
        dash.TargetDestination = place->Position;
    return !place;
}

bool UnitStrategyDriver::IsMoveBeforeAbilityNeeded(MoveCommand& move, const AbilityCommand& command) {
    if (!ValidateCurrentAbilityCommand(command))
        return false;
    const TargetRef target = command.Target();
    auto canCastFrom = [&](Vec3 point) {
        return AbilityUtils::TargetInRange(point, target.Get(), command.RequiredRange()) &&
               (!command.RequireLineOfSight() || AbilityUtils::HaveLineOfSight(point, *target));
    };
    const Vec3 position = Unit->Position();
    // The walk ends early if the unit can cast from here, is near enough to its leader, is outside
    // any red zone and has room. Lack of room is accepted if the destination has none either, as
    // walking on would gain nothing. A move to a more optimal range is exempt, since it may go on
    // although the unit could already cast.
    if (!move.MovingToMoreOptimalRange && canCastFrom(position) &&
        MovementModule->InRangeOfSquadLeader(Unit->GetTetherLeader(), position) && !MovementModule->InRedzone(position, false) &&
        (_unitManager->HasRoomFor(*Unit, position) || !_unitManager->HasRoomFor(*Unit, move.TargetDestination)))
        return false;
    // The target may have moved since the destination was chosen. If no better place is found, the
    // old destination stays.
    if (!canCastFrom(move.TargetDestination))
        if (const auto place = MovementModule->TryGetNearestRangePosition(command))
            Redirect(move, place->Position, place->MovingToOccupiedLocation);
    return true;
}

void UnitStrategyDriver::Redirect(MoveCommand& move, Vec3 destination, bool movingToOccupiedLocation) {
    move.TargetDestination = destination;
    // A destination that is already known to be occupied must not be checked for that again on the
    // way.
    move.CheckDestinationOccupiedOnUpdate = !movingToOccupiedLocation;
    // The walking state is told as well, or it would go on to the old point. If the walk has not
    // begun, changing the command is enough.
    if (auto* walk = Unit->StateMachine->Current<MoveToTargetState>())
        walk->UpdateTargetPosition(destination);
}

bool UnitStrategyDriver::IsOwnMoveNeeded(MoveCommand& move) {
    switch (move.Strategy) {
    case AIStrategy::MoveToOptimalRange: return IsOptimalRangeMoveNeeded(move);
    case AIStrategy::AvoidOtherUnits: return IsAvoidanceMoveNeeded(move);
    // The objective is given up once its centre is out of the squad's range.
    case AIStrategy::MoveToNextObjective: return !MovementModule->IsOutOfRangeOfSquad(move.DestinationCenterOrigin);
    case AIStrategy::MoveToSquadHomePos: {
        const std::optional<Vec3> home = MovementModule->TryGetSquadHomePosition();
        // Kept while the home position is unknown or still lies within AT_HOME of the destination;
        // once home has shifted farther, the walk leads to the wrong place.
        return !home || FlatDistance(*home, move.TargetDestination) <= AT_HOME;
    }
    default: return true;
    }
}

bool UnitStrategyDriver::IsOptimalRangeMoveNeeded(MoveCommand& move) {
    // The walk gives way as soon as there is a command worth more to the unit.
    if (!GetBestUnitCommand(_cachedMoveToOptimalRangeStratWeight).empty())
        return false;
    ::Unit* target = CurrentFocusPositioningTarget();
    if (!target)
        return true;
    const float range = GetBestRange();
    if (!move.MovingToMoreOptimalRange && AbilityUtils::TargetInRange(*Unit, *target, range) &&
        !MovementModule->InRedzone(Unit->Position(), false))
        return false;
    // Runs only if the unit has to keep walking: when the target has left the reach of the
    // destination, a new position is sought.
    if (!AbilityUtils::TargetInRange(move.TargetDestination, target, range))
        if (const auto place = MovementModule->TryGetOptimalPosition(*target, range))
            Redirect(move, place->Position, place->MovingToOccupiedLocation);
    return true;
}

bool UnitStrategyDriver::IsAvoidanceMoveNeeded(const MoveCommand& move) {
    if (move.AvoidingUnits.empty())
        return true;
    // A unit that no longer exists counts as out of the way.
    auto overlaps = [this](const Ref<::Unit>& other) { return other && NavMeshUtility::AreOverlapping(*other, *Unit); };
    if (std::ranges::none_of(move.AvoidingUnits, overlaps))
        return false;
    // With the debug switch off, the unit steps aside until nothing overlaps. With it on, any
    // better command ends the move sooner.
    return !DebugUtility::CombatCancelAvoidUnitsAction || GetBestUnitCommand(_cachedAvoidOtherUtilsStratWeight).empty();
}

void UnitStrategyDriver::CheckHazardAvoidance() {
    // A way out that is found in mid-leap would be walked from where the leap ends, back through the danger.
    if (!Unit->PlayerControlled || CurrentCommand->FromPlayerSquadOrder || Unit->StateMachine->Current<DashState>())
        return;
    if (Unit->UnitData->_moveOutOfTells)
        EscapeTells();
    if (Unit->UnitData->_moveOutOfHazards)
        EscapeHazards();
}

void UnitStrategyDriver::EscapeTells() {
    const ::Unit* enemy = CurrentFocusAttackableTarget();
    const CastingState* cast = enemy ? enemy->StateMachine->Current<CastingState>() : nullptr;
    if (!cast || !cast->AnyRenderingTells())
        return;
    // Payloads without targeting data have no zone to test. The unit's radius is passed along, so
    // the zone is tested against its body and not just its centre.
    for (const AbilityPayload* payload : cast->CurrentlyRenderingTells())
        if (payload->_abilityTargeting && cast->InZone(Unit->Position(), *payload->_abilityTargeting, {}, Unit->Radius()))
            if (const auto escape = MovementModule->TryGetEscapePoint(*payload, *cast, enemy->Scale()))
                OrderToPosition(*escape, 0, nullptr, 0.f);
}

void UnitStrategyDriver::EscapeHazards() {
    for (const std::shared_ptr<Hazard>& hazard : ServiceLocator::Get<HazardManager>()->ActiveHazards()) {
        if (!hazard->ShouldAvoid(Unit))
            continue;
        // Read afresh for each hazard, because an escape ordered for an earlier one may have
        // replaced the command.
        const auto* move = CommandAs<MoveCommand>(CurrentCommand);
        // A move of the unit's own that would end in the hazard is diverted even before the unit
        // has stepped into it.
        const bool walksIn = move && !move->FromPlayerSquadOrder && hazard->InRange(move->TargetDestination, Unit->Radius());
        if (walksIn || hazard->InRange(*Unit))
            if (const auto escape = MovementModule->TryGetEscapePoint(*hazard))
                OrderToPosition(*escape, 0, nullptr, 0.f);
    }
}
