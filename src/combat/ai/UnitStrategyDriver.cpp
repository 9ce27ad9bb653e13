/*
 * Decides what one unit does next and keeps the commands that it still has to carry out.
 * DetermineNextCommand retires a finished command, refills an empty queue and hands out the front.
 * Refilling first obeys a place that the squad is after; otherwise the strategy entries compete by
 * weight, and the heaviest one that yields commands wins. Ability entries pass through a cached
 * list, a coarse test, an ordering and a choice of target before movement and cast become one
 * sequence. Finished and cancelled casts are remembered, so that abilities can be rotated.
 */
#include "combat/ai/UnitStrategyDriver.h"
#include "assets/TagUtility.h"
#include "battle/encounters/EncounterManager.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/CastingState.h"
#include "combat/abilities/Hazard.h"
#include "combat/ai/Squad.h"
#include "combat/ai/ThreatTable.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/movement/MovementStrategyModule.h"
#include "combat/movement/NavMeshUtility.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/UnitManager.h"
#include "engine/base/MemberName.h"
#include "engine/navigation/NavMesh.h"
#include "engine/render/Locator.h"
#include "model/abilities/BuffData.h"
#include "model/battle/BattleData.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/units/AIStrategyData.h"
#include "model/units/UnitData.h"
#include "services/DebugUtility.h"
#include "services/ServiceLocator.h"

using enum AIStrategy;

static constexpr size_t REMEMBERED_ABILITIES = 11;
static constexpr float GROUND_REACH = 100, WANDER_RADIUS = 20;  // metres
static constexpr float BEYOND_SIGHT = 1.2f;                     // times the usual sight range

UnitStrategyDriver::UnitStrategyDriver(::Unit* unit, const ::BattleData* battleData)
    : Unit(unit)
    , BattleData(battleData)
    , MovementModule(std::make_unique<MovementStrategyModule>(unit)) {
    // The unit's threat table must exist before its driver. Clear takes this listener off again.
    unit->ThreatTable->OnHighestThreatChanged.AddListener(this, &UnitStrategyDriver::OnHighestThreatChanged);
    ServiceLocator::Populate(_unitManager, _encounterManager);
    OnAIStrategyChanged();
}

UnitStrategyDriver::~UnitStrategyDriver() = default;

void UnitStrategyDriver::Clear() {
    Unit->ThreatTable->OnHighestThreatChanged.RemoveListener(this, &UnitStrategyDriver::OnHighestThreatChanged);
}

// Has to run again when the unit's abilities or strategy data change, because FilterAbilities
// reads the lists built here and not the unit's own. Without strategy data the lists stay empty.
// The history of used abilities starts afresh as well.
void UnitStrategyDriver::OnAIStrategyChanged() {
    _lastUsedAbilities.clear();
    _prefilteredAbilities.clear();
    if (!Unit->AIStrategyData)
        return;
    for (const AIStrategyEntry& entry : Unit->AIStrategyData->_strategies) {
        if (entry._action == MoveToOptimalRange)
            _cachedMoveToOptimalRangeStratWeight = entry._weight;
        if (entry._action == AvoidOtherUnits)
            _cachedAvoidOtherUtilsStratWeight = entry._weight;
        std::vector<AbilityRef> abilities = GetAbilitiesForStrategy(entry._action);
        // The null test comes first: the active and epic abilities are listed without a check, and
        // IsDisallowed dereferences what it gets.
        std::erase_if(abilities, [this](const AbilityRef& ability) { return !ability || IsDisallowed(*ability); });
        _prefilteredAbilities[entry._action] = std::move(abilities);
    }
}

// Works on a copy of the unit's abilities and erases those that do not suit. Movement strategies
// and UpdateAttackFocus have no abilities and give an empty list, while a value without a case
// throws.
std::vector<UnitStrategyDriver::AbilityRef> UnitStrategyDriver::GetAbilitiesForStrategy(AIStrategy strategy) const {
    auto those = [this](auto suits) {
        std::vector<AbilityRef> abilities = Unit->Abilities();
        std::erase_if(abilities, [&](const AbilityRef& ability) { return !suits(*ability); });
        return abilities;
    };
    switch (strategy) {
    case UseBasicAttack: return those([](const Ability& a) { return a.TargetsEnemies && a.IsBasicSkill; });
    case UseAttackSkills: return those([](const Ability& a) { return a.TargetsEnemies && !a.IsBasicSkill; });
    case UseHealingAbilities: return those([](const Ability& a) { return a.AbilityInfo.Heals; });
    case UseSquadTargetedAbilities: return those([](const Ability& a) { return a.AbilityInfo.TargetsSquad || a.TargetsSquad; });
    case UseAllyBuffingAbilities:
        // A plain heal is no buff, but one that also resurrects is let through.
        return those([](const Ability& a) { return a.TargetsAllies && (!a.AbilityInfo.Heals || a.AbilityInfo.Resurrects); });
    case UseAnyAvailableSkill: return Unit->Abilities();
    case SpawnAdds: return those([](const Ability& a) { return a.AbilityInfo.SpawnsUnits; });
    case UseSelfTargetedAbilities: return those([](const Ability& a) { return a.AbilityInfo.TargetsSelf; });
    case UseActiveAbilityIfLeaderOnly:
    case UseActiveAbility: return {Unit->ActiveAbility, Unit->EpicAbility};
    case UseNonBasicAbilities: return those([](const Ability& a) { return !a.IsBasicSkill; });
    case MoveToRandomPoint:
    case MoveToOptimalRange:
    case AvoidOtherUnits:
    case MoveToNextObjective:
    case MoveToSpawnPosition:
    case MoveToSquadHomePos:
    case UpdateAttackFocus: return {};
    }
    throw NotImplemented(strategy);
}

bool UnitStrategyDriver::IsDisallowed(const Ability& ability) const {
    // Without battle data nothing is disallowed.
    return BattleData && TagUtility::ContainsAnyTag(ability.Data()->_tags, BattleData->_disallowAbilityTags);
}

// The queue is refilled as soon as it is empty, even while the current command is still running.
// The running one is not interrupted: the front of the queue moves up only once CurrentCommand is
// null. The result is null if there is nothing to do.
std::shared_ptr<UnitCommand> UnitStrategyDriver::DetermineNextCommand() {
    if (CurrentCommand && CurrentCommand->IsComplete)
        RegisterLastUsedCommand(std::exchange(CurrentCommand, nullptr));
    if (CommandQueue.empty()) {
        Unit->ClearPreviousTargets();
        FillCommandQueue();
    }
    if (!CurrentCommand && !CommandQueue.empty()) {
        CurrentCommand = std::move(CommandQueue.front());
        CommandQueue.erase(CommandQueue.begin());
    }
    return CurrentCommand;
}

void UnitStrategyDriver::ClearCurrentCommands() {
    // CurrentCommand is already null when MarkCanceled runs. A cancelled cast enters the history
    // like a finished one, so rotation moves on to another ability.
    if (const auto command = std::exchange(CurrentCommand, nullptr)) {
        command->MarkCanceled(*Unit);
        RegisterLastUsedCommand(command);
    }
    CommandQueue.clear();
    Unit->ClearPreviousTargets();
}

void UnitStrategyDriver::RegisterLastUsedCommand(const std::shared_ptr<UnitCommand>& command) {
    const auto* cast = CommandAs<AbilityCommand>(command);
    if (!cast || !cast->Ability)
        return;
    // The oldest entry makes room: the twelfth cast pushes out the first. Repeated casts of one
    // ability are kept as separate entries.
    if (_lastUsedAbilities.size() == REMEMBERED_ABILITIES)
        _lastUsedAbilities.erase(_lastUsedAbilities.begin());
    _lastUsedAbilities.push_back(cast->Ability);
}

// Looks in three places, since an ability may be waiting in the queue, be the current command, or
// be in the middle of its casting state. Null gives false, so a unit without an epic ability does
// not seem to have one queued.
bool UnitStrategyDriver::AbilityAlreadyQueued(const Ability* ability) const {
    if (!ability)
        return false;
    auto casts = [&](const std::shared_ptr<UnitCommand>& command) {
        const auto* cast = CommandAs<AbilityCommand>(command);
        return cast && cast->Ability.get() == ability;
    };
    const auto* casting = Unit->StateMachine->Current<CastingState>();
    return casts(CurrentCommand) || (casting && casting->Ability().get() == ability) || std::ranges::any_of(CommandQueue, casts);
}

bool UnitStrategyDriver::HasActiveAbilityQueued() const {
    return AbilityAlreadyQueued(Unit->ActiveAbility.get()) || AbilityAlreadyQueued(Unit->EpicAbility.get());
}

// The order of precedence lies here: a dead or unprovoked unit plans nothing, and the squad's
// place comes before the unit's own strategies. A charmed unit skips the squad's wishes and goes
// straight to its strategies.
void UnitStrategyDriver::FillCommandQueue() {
    if (!Unit->IsAlive() || Unit->IsUnprovoked())
        return;
    if (!Unit->Buffs->IsCharmed() && FollowSquadFocus())
        return;
    // The position is corrected before planning, because moves and ranges are worked out from
    // where the unit stands.
    ReturnToNavMesh();
    Enqueue(GetBestUnitCommand(0));
}

void UnitStrategyDriver::Enqueue(const UnitCommands& commands) {
    CommandQueue.insert(CommandQueue.end(), commands.begin(), commands.end());
}

/// Whether it has yet to get to the place that its squad is after.
bool UnitStrategyDriver::FollowSquadFocus() {
    const Squad* squad = Unit->Squad().get();
    if (!squad || !squad->FocusedPlace())
        return false;
    // Reports true even when no walkable point was found within reach. The unit then does not fall
    // back on its own strategies for this round, and the error is logged.
    auto walkThere = [&](const FocusRef& informed, const char* complaint) {
        if (const auto point = NavMesh::SamplePosition(squad->FocusedPlace()->Position(), GROUND_REACH))
            OrderToPosition(*point, 0, informed, 0.f);
        else
            Log::Error(Unit->Owner().Name() + complaint);
        return true;
    };
    if (auto* hazard = squad->FocusAs<Hazard>();
        hazard && hazard->CanBeTargetedByPlayerSquad() && !hazard->IsUnitEncompassed(*Unit))
        return walkThere(nullptr, " wants to move to hazard focus, but its not on the nav mesh");
    const auto* ground = squad->FocusAs<GroundPositionFocus>();
    // Where the squad holds a point for good, being in range now is what counts, so a member who
    // leaves it walks back. Otherwise the focus is asked whether this unit has reached its
    // destination.
    if (ground && !(ground->WaitForever ? ground->InRange(*Unit) : ground->HasReachedDestination(*Unit)))
        return walkThere(squad->CurrentFocus(), " wants to move to ground focus, but its not on the nav mesh");
    return false;
}

// Sets the position directly instead of ordering a walk. A unit without speed is left alone, as is
// one with walkable ground within its own radius; if there is none within GROUND_REACH, it stays
// where it is.
void UnitStrategyDriver::ReturnToNavMesh() {
    if (Unit->MoveSpeed() <= 0 || NavMesh::SamplePosition(Unit->Position(), Unit->Radius()))
        return;
    if (const auto point = NavMesh::SamplePosition(Unit->Position(), GROUND_REACH))
        Unit->Owner().SetPosition(*point);
}

// An entry raises the bar only if it yields commands, and must then be beaten by a strictly
// greater weight. With weights 3, 5 and 5 that all succeed, the first 5 wins and the second is not
// even built. Since planning starts from 0, entries of weight 0 or less are ignored.
UnitCommands UnitStrategyDriver::GetBestUnitCommand(float minWeight) {
    UnitCommands best;
    if (ManualControlEnabled || !Unit->AIStrategyData)
        return best;
    for (const AIStrategyEntry& entry : Unit->AIStrategyData->_strategies) {
        if (entry._weight <= minWeight)
            continue;
        if (UnitCommands commands = TryBuildUnitCommandForStrat(entry); !commands.empty()) {
            best = std::move(commands);
            minWeight = entry._weight;
        }
    }
    return best;
}

UnitCommands UnitStrategyDriver::TryBuildUnitCommandForStrat(const AIStrategyEntry& entry) {
    if (!CheckAbilityUsageConditions(entry._additionalConditions.list, *Unit))
        return {};
    std::shared_ptr<UnitCommand> move;
    switch (entry._action) {
    case MoveToRandomPoint: move = BuildRandomMove(); break;
    case MoveToOptimalRange: move = BuildOptimalRangeMove(); break;
    case AvoidOtherUnits: move = BuildAvoidanceMove(); break;
    case MoveToNextObjective: move = BuildMoveToNextObjective(); break;
    case MoveToSpawnPosition: move = BuildMoveToSpawnPosition(); break;
    case MoveToSquadHomePos: move = BuildMoveToSquadHome(); break;
    case UpdateAttackFocus:
        // Refreshes the focus as a side effect and returns no command, so this entry cannot win or
        // raise the bar. Entries after it in the list already work with the new target. A living
        // target is kept.
        if (!_currentFocusAttackableTarget || !_currentFocusAttackableTarget->IsAlive())
            UpdateFocuses();
        break;
    default: return BuildAbilityAction(entry._action);
    }
    if (!move)
        return {};
    move->Strategy = entry._action;
    return {move};
}

// True for a point on the ground or a hazard, not for an enemy squad. The moves for range and
// avoidance ask this, so that they do not pull a unit away from the place it was sent to.
bool UnitStrategyDriver::SquadHoldsPlace() const { return Unit->Squad() && Unit->Squad()->FocusedPlace(); }

std::shared_ptr<UnitCommand> UnitStrategyDriver::BuildRandomMove() const {
    if (!Unit->HasCapability(UnitCapability::Move))
        return nullptr;
    auto move = std::make_shared<MoveCommand>();
    move->TargetDestination = NavMeshUtility::RandomNavmeshLocation(WANDER_RADIUS);
    return move;
}

std::shared_ptr<UnitCommand> UnitStrategyDriver::BuildOptimalRangeMove() {
    if (!Unit->HasCapability(UnitCapability::Move) || SquadHoldsPlace())
        return nullptr;
    // The focuses are refreshed first, because both the target and GetBestRange below depend on
    // them.
    UpdateFocuses();
    ::Unit* target = CurrentFocusPositioningTarget();
    return target ? MovementModule->TryBuiildOptimalMoveCommand(*target, GetBestRange()).value_or(nullptr) : nullptr;
}

std::shared_ptr<UnitCommand> UnitStrategyDriver::BuildAvoidanceMove() const {
    return SquadHoldsPlace() ? nullptr : MovementModule->TryBuildAvoidanceMoveCommand().value_or(nullptr);
}

std::shared_ptr<MoveCommand> UnitStrategyDriver::BuildMoveTo(Vec3 position, int offset) const {
    return MovementModule->TryBuildMoveCommandForFocusPosition(position, offset, nullptr, {}, {});
}

std::shared_ptr<UnitCommand> UnitStrategyDriver::BuildMoveToNextObjective() const {
    const Squad* squad = Unit->Squad().get();
    // Heading for the exit is for quiet times: no target of its own, no squad focus, and an
    // encounter in progress.
    if (CurrentFocusAttackableTarget() || (squad && squad->HasFocus()) || !_encounterManager->CurrentEncounter())
        return nullptr;
    const Locator* exit = _encounterManager->GetLocatorForEncounter("exit");
    // A unit does not set out for an exit that lies too far from its squad.
    if (!exit || MovementModule->IsOutOfRangeOfSquad(exit->Position()))
        return nullptr;
    // The index in the squad serves as the offset, so that members do not all ask for the same
    // spot.
    return BuildMoveTo(exit->Position(), squad ? squad->IndexOf(Unit) : 0);
}

std::shared_ptr<UnitCommand> UnitStrategyDriver::BuildMoveToSpawnPosition() const {
    const Vec3 home = MovementModule->SpawnPosition();
    // Closer than its own radius counts as home; otherwise the unit would keep ordering tiny
    // corrections.
    if (Unit->DistanceToPosition(home) < Unit->Radius())
        return nullptr;
    if (DebugUtility::Debug_DashToHomeState)
        return std::make_shared<DashCommand>(home);
    return BuildMoveTo(home, 0);
}

std::shared_ptr<UnitCommand> UnitStrategyDriver::BuildMoveToSquadHome() const {
    const std::optional<Vec3> home = MovementModule->TryGetSquadHomePosition();
    if (!home || Unit->DistanceToPosition(*home) < AT_HOME)
        return nullptr;
    return BuildMoveTo(NavMeshUtility::FastClampToNavmesh(*home), 0);
}

// With a target to attack, the unit's own optimal range applies. Without one, a unit that is not
// the main tank keeps behind the tank: if he is 3 from the positioning target and this unit's
// radius is 0.5, the range is 3 + 2 * 0.5 = 4. With no tank or no such target, and for the main
// tank himself, it is just out of sight: a sight range of 10 gives 12.
float UnitStrategyDriver::GetBestRange() const {
    if (CurrentFocusAttackableTarget())
        return Unit->UnitData->_optimalRange;
    const ::Unit* target = Unit->IsMainTank ? nullptr : CurrentFocusPositioningTarget();
    const ::Unit* tank = target ? _unitManager->Units().FirstOrDefault(&::Unit::IsMainTank) : nullptr;
    return tank ? tank->DistanceToTarget(*target) + 2 * Unit->Radius() : BEYOND_SIGHT * Unit->CombatGlobals()._defaultSightRange;
}

UnitCommands UnitStrategyDriver::BuildAbilityAction(AIStrategy action) {
    if (!Unit->HasCapability(UnitCapability::CastBasicAbility))
        return {};
    auto candidates = FilterAbilities(action).OrderBy([this](auto* x, auto* y) { return SortByTimeUntilCast(**x, **y); });
    if (!candidates.Any() || !MayUseActiveAbility(action))
        return {};
    if (Unit->AIStrategyData->_cycleAbilities) {
        // Counts from the old end of the history to the latest use, and gives 0 for an ability
        // that is not in it. After casts of A, B, A the values are A 3, B 2 and C 0, so the order
        // is C, B, A: the one unused for longest goes first.
        auto lastUse = [this](const AbilityRef* ability) {
            return _lastUsedAbilities.rend() - std::find(_lastUsedAbilities.rbegin(), _lastUsedAbilities.rend(), *ability);
        };
        candidates = std::move(candidates).OrderBy([&](auto* x, auto* y) { return Compare(lastUse(x), lastUse(y)); });
    }
    for (const AbilityRef* ability : candidates) {
        // Active abilities must pass a further test here. An ability that fails it, or for which
        // no commands can be built, gives way to the next candidate.
        if ((*ability)->ActiveAbilityData && !CanExecuteActiveAbility(ability->get()))
            continue;
        if (UnitCommands commands = BuildCommandsForAbility(*ability, action); !commands.empty())
            return commands;
    }
    return {};
}

/// A squad casts one active ability at a time.
bool UnitStrategyDriver::MayUseActiveAbility(AIStrategy action) const {
    if (action != UseActiveAbilityIfLeaderOnly && action != UseActiveAbility)
        return true;
    const Squad* squad = Unit->Squad().get();
    // The leader-only variant needs a squad whose chosen caster is this unit. The other variant is
    // open to a unit without a squad.
    if (action == UseActiveAbilityIfLeaderOnly && (!squad || squad->ActiveAbilityUnit() != Unit))
        return false;
    // The unit's own queue is searched too, as it is one of the members, and epic abilities count
    // like active ones.
    return !squad || std::ranges::none_of(squad->Units, [](const Ref<::Unit>& member) {
        return member && member->StrategyDriver->HasActiveAbilityQueued();
    });
}

// The result points into _prefilteredAbilities, so it must not be kept beyond a call of
// OnAIStrategyChanged, which rebuilds those lists.
FilterableScope<const UnitStrategyDriver::AbilityRef*> UnitStrategyDriver::FilterAbilities(AIStrategy action) const {
    auto usable = ListPool<const AbilityRef*>::Retrieve();
    if (const auto* abilities = _prefilteredAbilities.Find(action))
        for (const AbilityRef& ability : *abilities)
            if (PassesCoarseTest(*ability))
                usable->push_back(&ability);
    return FilterableScope<const AbilityRef*>(std::move(usable));
}

bool UnitStrategyDriver::PassesCoarseTest(const Ability& ability) const {
    const AbilityData* data = ability.Data();
    // The data is tested for null first, because the later checks read it. The global cooldown
    // blocks just those abilities that are subject to it. The search for targets stands near the
    // end, so a failed cheaper test spares it.
    return data && ability.IsAvailable() && (Unit->GlobalAbilityCoolDown <= 0 || data->_offGlobalCooldown) &&
           Unit->Stats.Current(StatType::ManaPoints) >= data->_manaCost && CheckAbilityUsageConditions(ability, *Unit) &&
           CanReachValidTargets(*Unit, ability) && CanUseAbilityWithTag(ability, *Unit);
}

bool UnitStrategyDriver::CanReachValidTargets(const ::Unit& caster, const Ability& ability) {
    // A caster who can move may still walk into range, so distance is no reason to reject the
    // ability yet. One with speed 0 needs a valid target within reach of where it stands.
    if (!ability.RequiresTargets() || caster.MoveSpeed() != 0)
        return true;
    return caster.StrategyDriver->GetTargetsInRange(ability, caster, caster.Position()).Any();
}

bool UnitStrategyDriver::CanUseAbilityWithTag(const Ability& ability, const ::Unit& unit) {
    // The prevented tags matter only while the unit lacks the capability to cast tagged abilities.
    return unit.HasCapability(UnitCapability::CastTaggedAbilities) ||
           !TagUtility::ContainsAnyTag(ability.Data()->_tags, unit.Buffs->PreventedAbilityTags);
}

int UnitStrategyDriver::SortByTimeUntilCast(const Ability& x, const Ability& y) const {
    auto order = [this](const Ability& ability) {
        const float global = ability.Data()->_offGlobalCooldown ? 0 : Unit->GlobalAbilityCoolDown;
        // The pair is compared by time first. On a tie false sorts before true, so a skill goes
        // ahead of a basic attack. With 2 left on its own cooldown and 1 on the global one, an
        // ability counts as 3, or as 2 if it is off the global cooldown.
        return std::pair(ability.AbilityInfo.CooldownRemaining + global, ability.IsBasicSkill);
    };
    return Compare(order(x), order(y));
}

UnitCommands UnitStrategyDriver::BuildCommandsForAbility(const AbilityRef& ability, AIStrategy action) {
    auto stackFor = [&](std::shared_ptr<AbilityCommand> command) {
        command->Strategy = action;
        return TryBuildFinalCommandStackForAbility(command);
    };
    if (!ability->RequiresTargets())
        return stackFor(std::make_shared<AbilityCommand>(ability));
    UnitScope targets = GetTargetsForAbility(*ability, false);
    // The best target may be impossible to reach or to hit, so the next best is tried until none
    // is left. The choice is made on a clone, which keeps the full list for the next round.
    // Removing the failed target is what ends the loop: otherwise the same one would be picked
    // again.
    while (::Unit* target = PickBestTargets(targets.Clone(), *ability, 1, false).FirstOrDefault()) {
        if (UnitCommands commands = stackFor(std::make_shared<AbilityCommand>(ability, std::vector<TargetRef>{target}));
            !commands.empty())
            return commands;
        targets.Remove(target);
    }
    return {};
}

// Finds where the unit will stand after these commands: the last walk or dash decides, other
// commands are passed over, and without a move it is the start.
static Vec3 EndOf(const UnitCommands& moves, Vec3 start) {
    for (const auto& command : moves)
        if (const auto* walk = CommandAs<MoveCommand>(command))
            start = walk->TargetDestination;
        else if (const auto* dash = CommandAs<DashCommand>(command))
            start = dash->TargetDestination;
    return start;
}

// A missing result from the movement module means that the ability cannot be brought about; an
// empty list means that no movement is needed. The cast goes in last, after the moves that lead up
// to it.
UnitCommands UnitStrategyDriver::TryBuildFinalCommandStackForAbility(const std::shared_ptr<AbilityCommand>& abilityCommand) {
    std::optional<UnitCommands> commands = MovementModule->BuildMovementCommandsForAbility(*abilityCommand);
    if (!commands)
        return {};
    // Range is judged from the end of the movement, not from the present position. A target 12
    // away with a required range of 5 is accepted if the walk ends 4 from it.
    const Vec3 castPosition = EndOf(*commands, Unit->Position());
    const Ability& ability = *abilityCommand->Ability;
    if (ability.Data()->_aimTargetCount > 1) {
        // With several aim targets, the first one serves as the starting point and the list is
        // worked out anew from the cast position. If nothing remains, the whole sequence is given
        // up, moves included.
        abilityCommand->SetTargets(
            GetAdditionalAimTargetsForAbility(ability, *Unit, castPosition, abilityCommand->Target(), false));
        if (abilityCommand->Targets.empty())
            return {};
    } else if (ability.RequiresTargets() &&
               !AbilityUtils::TargetInRange(castPosition, abilityCommand->Target().Get(), abilityCommand->RequiredRange()))
        return {};
    commands->push_back(abilityCommand);
    // The explicit move is needed, because returning the content of an optional would otherwise
    // copy the list.
    return std::move(*commands);
}

// Gives the bare cast without movement. Null means that the ability needs a target and none is
// valid, so callers must test for it; an ability that needs no target gets a command with an empty
// list.
std::shared_ptr<AbilityCommand> UnitStrategyDriver::BuildAbilityCommand(const AbilityRef& ability,
                                                                        bool calculateOnlyOneTarget) const {
    if (!ability->RequiresTargets())
        return std::make_shared<AbilityCommand>(ability);
    std::vector<TargetRef> targets;
    if (!HasValidTargetForAbility(*ability, targets, calculateOnlyOneTarget, false))
        return nullptr;
    return std::make_shared<AbilityCommand>(ability, std::move(targets));
}
