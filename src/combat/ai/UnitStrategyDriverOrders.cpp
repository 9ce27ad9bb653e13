/*
 * Turns orders from outside the unit's own judgement into commands: active abilities, casts, moves
 * that a cast brings about, marches to a place and teleports. The Try methods and OrderToPosition
 * first build the whole order and touch the queue only once that has succeeded, so a refused order
 * leaves the present commands standing. Moves are queued ahead of the cast they serve.
 * FromPlayerSquadOrder and FromActiveAbility mark where a command came from, and must be set
 * before it is queued.
 */
#include "battle/encounters/EncounterManager.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/ai/Squad.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/movement/MovementStrategyModule.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/Unit.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Object.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/DashAnimationData.h"
#include "model/abilities/GodAbilityData.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/units/AIStrategyData.h"

static constexpr float SUMMONING_GAP = 1.5f;  // metres in front of whom they are sent against

// An ability without active data counts as FixedSelf, which keeps it out of the special handling
// for lines and areas below.
static ActiveAbilityAimType AimTypeOf(const Ability& ability) {
    return ability.ActiveAbilityData ? ability.ActiveAbilityData->AimType() : ActiveAbilityAimType::FixedSelf;
}

// The null test comes first because all that follows reads the ability. One that is already queued
// is refused, so a second order for the same cast fails while the first is waiting.
bool UnitStrategyDriver::CanExecuteActiveAbility(const Ability* ability) const {
    if (!ability || !ability->IsAvailable() || IsDisallowed(*ability))
        return false;
    const auto* god = dynamic_cast<const GodAbilityData*>(ability->ActiveAbilityData);
    // The encounter parameter must be above zero: at 1 the ability may be used, at 0 it may not.
    if (god && god->_usageRestiction == UsageRestrictionType::EncounterParameter &&
        _encounterManager->GetCurrentEncounterParameter(god->_usagesTrackingEncounterParamenter) <= 0)
        return false;
    const Squad* squad = Unit->Squad().get();
    // Mana matters only in a squad whose maximum is above zero. Having exactly the cost is enough:
    // 50 mana pays for a cost of 50.
    if (squad && squad->SquadManaMax() > 0 && squad->SquadManaCurrent() < ability->SquadManaCost)
        return false;
    const BuffSimulation& buffs = *Unit->Buffs;
    return Unit->HasCapability(UnitCapability::CastActiveAbility) && Unit->IsAlive() && !AbilityAlreadyQueued(ability) &&
           !buffs.IsCharmed() && !buffs.IsFrozen() && !buffs.IsStunned();
}

bool UnitStrategyDriver::TryExecuteActiveSuperAbility(const AbilityRef& ability, std::vector<TargetRef> targets,
                                                      bool allowCastInPlace) {
    if (!CanExecuteActiveAbility(ability.get()))
        return false;
    const bool isAimed = ability->RequiresTargets();
    // Targets handed in are taken as they are; a choice is made only when an aimed ability comes
    // without them.
    if (isAimed && targets.empty() && !ChooseActiveAbilityTargets(*ability, allowCastInPlace, targets))
        return false;
    // Has to be read before `targets` is moved into the cast, after which the list can no longer
    // be relied on.
    const auto ground = targets.empty() ? nullptr : targets.front().As<GroundPositionFocus>();
    auto cast =
        isAimed ? std::make_shared<AbilityCommand>(ability, std::move(targets)) : std::make_shared<AbilityCommand>(ability);
    // No value means that the cast cannot be set up and the order fails. An empty list is a
    // success: the unit can cast from where it stands.
    std::optional<UnitCommands> commands = BuildMovesForActiveAbility(*cast, ground.get());
    if (!commands)
        return false;

    commands->push_back(cast);
    for (const auto& command : *commands)
        command->FromPlayerSquadOrder = command->FromActiveAbility = true;
    ClearCurrentCommands();
    Enqueue(*commands);
    return true;
}

// Expects an ability that requires targets, since after a successful search it reads the first
// one. It may replace the units found with a single point on the ground, and
// BuildMovesForActiveAbility then treats that point differently from a unit.
bool UnitStrategyDriver::ChooseActiveAbilityTargets(const Ability& ability, bool allowCastInPlace,
                                                    std::vector<TargetRef>& targets) const {
    auto aimBefore = [&](const ::Unit& unit, float distance) {
        targets = {GroundPositionFocus::At(unit.Position() + unit.Forward() * distance)};
    };
    // A line needs a direction, and the caster as its own target gives none. It is therefore aimed
    // at a point one metre ahead of the caster.
    const bool isLine = AimTypeOf(ability) == ActiveAbilityAimType::ConeOrLine;
    if (!HasValidTargetForAbility(ability, targets, false, true)) {
        // Without a valid target, only a cone, a line or an area around the caster can still be
        // cast, and only if the caller allows it. The summoning gap plays no part then, as it is
        // measured from a target: before one of radius 0.5 the point lies 0.5 + 1.5 = 2 metres
        // ahead.
        if (!allowCastInPlace || (!isLine && AimTypeOf(ability) != ActiveAbilityAimType::FixedSelfAoe))
            return false;
        aimBefore(*Unit, 1);
    } else if (const ::Unit* first = targets.front().AsUnit(); isLine && first == Unit)
        aimBefore(*Unit, 1);
    else if (ability.AbilityInfo.SpawnsUnits)
        aimBefore(*first, first->Radius() + SUMMONING_GAP);
    return true;
}

std::optional<UnitCommands> UnitStrategyDriver::BuildMovesForActiveAbility(const AbilityCommand& command,
                                                                           const ITargetable* aimPoint) const {
    const ActiveAbilityAimType aimType = AimTypeOf(*command.Ability);
    // An area around the caster has to be carried to the chosen point, so the unit dashes there
    // before it casts.
    if (aimPoint && aimType == ActiveAbilityAimType::FixedSelfAoe)
        return UnitCommands{std::make_shared<DashCommand>(aimPoint->Position())};
    if (!aimPoint || aimType != ActiveAbilityAimType::ConeOrLine)
        return MovementModule->BuildMovementCommandsForAbility(command);

    const auto payloads = AbilityUtils::GetAbilityEffectRadius(*command.Ability, Unit->Scale());
    const Vec3 position = Unit->Position();
    // A cone or line may have to start from somewhere other than where the unit stands. If there
    // are no payloads to measure, or the origin comes back unchanged, no dash is queued.
    const Vec3 origin = payloads.empty() ? position
                                         : AbilityUtils::GetOriginPositionForConeAttack(position, payloads, aimPoint->Position(),
                                                                                        Unit->Scale(), true);
    return origin == position ? UnitCommands{} : UnitCommands{std::make_shared<DashCommand>(origin)};
}

bool UnitStrategyDriver::TryExecuteAbility(const AbilityRef& ability, bool clearCommands, bool nonInteruptable) {
    const std::shared_ptr<AbilityCommand> cast = BuildAbilityCommand(ability, false);
    // A cast that could not be built ends in the same refusal as one for which no movement is
    // found.
    std::optional<UnitCommands> commands = cast ? MovementModule->BuildMovementCommandsForAbility(*cast) : std::nullopt;
    if (!commands)
        return false;
    if (clearCommands) {
        ClearCurrentCommands();
        Unit->Interrupt(InterruptSource::PlayerInput);
    }
    commands->push_back(cast);
    // The moves get the same mark as the cast, so the whole sequence is treated alike.
    for (const auto& command : *commands)
        command->FromPlayerSquadOrder = nonInteruptable;
    Enqueue(*commands);
    return true;
}

static std::shared_ptr<UnitCommand> DashOrWalk(Vec3 destination, const DashAnimationData* animation) {
    if (animation)
        return std::make_shared<DashCommand>(destination, animation);
    auto walk = std::make_shared<MoveCommand>();
    walk->TargetDestination = destination;
    // Such a walk is to be carried through: it does not yield to interruption, nor look for
    // another place if its destination becomes occupied.
    walk->CanBeInterrupted = walk->CheckDestinationOccupiedOnUpdate = false;
    return walk;
}

// Queues up to three steps in order: the move, the next ability, the way back. Each is optional,
// and they go behind whatever the queue still holds.
void UnitStrategyDriver::DoMoveCommandFromCastEffect(std::optional<Vec3> position, const DashAnimationData* animData,
                                                     bool fromActiveAbility, const AbilityData* nextAbilityData,
                                                     bool reverseMoveAfterwards, const DashAnimationData* reverseAnimtionData,
                                                     bool forceInterrupt, const Ability* sourceAbility) {
    auto enqueue = [&](std::shared_ptr<UnitCommand> command) {
        command->FromActiveAbility = command->FromPlayerSquadOrder = fromActiveAbility;
        CommandQueue.push_back(std::move(command));
    };
    const InterruptSource source = fromActiveAbility ? InterruptSource::PlayerInputHighPri : InterruptSource::PlayerInput;
    // If the present state does not give way to this source, the old commands stay and the new
    // ones wait behind them.
    if (forceInterrupt && Unit->StateMachine->CanBeInterrupted(source))
        ClearCurrentCommands();
    if (position)
        enqueue(DashOrWalk(*position, animData));
    if (nextAbilityData) {
        // A failed build is logged but does not stop the rest, so the way back is still queued.
        if (auto cast = BuildAbilityCommand(Unit->FindOrCreateAbilityByData(nextAbilityData, sourceAbility), false))
            enqueue(cast);
        else
            Log::Error("Failed to build abililty command for " + nextAbilityData->_guid + " for unit " + Unit->Owner().Name());
    }
    // The position is read now, while the steps are merely queued. A unit standing at 0 and sent
    // to 5 therefore returns to 0.
    if (reverseMoveAfterwards)
        enqueue(DashOrWalk(Unit->Position(), reverseAnimtionData));
}

bool UnitStrategyDriver::OrderToPosition(Vec3 position, int offset, const FocusRef& focus, std::optional<float> waitTime) {
    auto* ground = dynamic_cast<GroundPositionFocus*>(focus.get());
    const std::shared_ptr<MoveCommand> move =
        ground ? MovementModule->TryBuildMoveCommandForFocusPosition(position, offset, ground->Shape.Get(), ground->Radius(),
                                                                     ground->DangerZones)
               : BuildMoveTo(position, offset);
    if (!move) {
        // No move will exist to report to the ground focus on completion, so the unit is reported
        // as done at once.
        if (ground)
            ground->RegisterUnitComplete(Unit);
        return false;
    }
    // The old focuses are dropped only now that a move exists; a failed order leaves them as they
    // were.
    SetFocuses(nullptr, nullptr);
    move->FromPlayerSquadOrder = true;
    move->InformOnComplete = focus;
    ClearCurrentCommands();
    CommandQueue.push_back(move);
    // What counts is whether a time was given, not its size: a wait of zero seconds is queued too.
    if (waitTime) {
        auto wait = std::make_shared<WaitCommand>();
        wait->SecondsToWait = waitTime;
        CommandQueue.push_back(wait);
    }
    return true;
}

void UnitStrategyDriver::TeleportToTarget(Vec3 target) {
    ClearCurrentCommands();
    auto dash = std::make_shared<DashCommand>(target, Unit->CombatGlobals()._defaultAreaLockoutTeleportAnimation);
    dash->FromPlayerSquadOrder = true;
    dash->Strategy = AIStrategy::MoveToNextObjective;
    CommandQueue.push_back(dash);
    // Comes last, so that the dash is already in the queue when the state changes.
    Unit->StateMachine->ChangeToSearching();
}
