/*
 * Works out where a unit should stand and wraps the answer in move or dash commands; carrying them
 * out is left to others. Candidate points come mostly from a ring sampled round a target, are
 * thinned by occupancy, tether to the squad leader, range, sight and red zones, and the nearest
 * survivor wins. The ability, optimal-range and avoidance builders give three answers that callers
 * must keep apart: no value means no place was found, a null command means the unit is already
 * there, and otherwise there is a command to follow. Red zones are gathered afresh for a query,
 * and the working lists are borrowed from a pool.
 */
#include "combat/movement/MovementStrategyModule.h"
#include "assets/VectorUtility.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/CastingState.h"
#include "combat/abilities/Hazard.h"
#include "combat/abilities/HazardManager.h"
#include "combat/ai/Squad.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/clock/BattleTime.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/movement/MoveToTargetState.h"
#include "combat/movement/NavMeshUtility.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/UnitManager.h"
#include "engine/base/Ground.h"
#include "engine/physics/Collider.h"
#include "model/abilities/AbilityData.h"
#include "model/abilities/BuffData.h"
#include "model/data/Records.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/squads/TacticsData.h"
#include "model/units/AIStrategyData.h"
#include "services/ServiceLocator.h"
#include "services/VisualDebugger.h"

using Module = MovementStrategyModule;

static constexpr int RING_POINTS = 16;
static constexpr float RING_SHARE = 0.9f;  // of a range: a target may stir without leaving it
static constexpr float FAR = 100;          // how far ground is looked for where any will do
static constexpr float ESCAPE_MARGIN = 0.1f;

static std::shared_ptr<MoveCommand> MoveTo(Vec3 destination, AIStrategy strategy, bool checkOccupied) {
    auto move = std::make_shared<MoveCommand>();
    move->TargetDestination = destination;
    move->Strategy = strategy;
    move->CheckDestinationOccupiedOnUpdate = checkOccupied;
    return move;
}

static std::shared_ptr<DashCommand> DashTo(Vec3 destination, const AbilityCommand& command) {
    auto dash = std::make_shared<DashCommand>();
    dash->TargetDestination = destination;
    dash->Strategy = command.Strategy;
    dash->AnimationData = command.Ability->Data()->_dashAnimationData;
    return dash;
}

// Counts height as well, unlike FlatDistance, so the two can rank the same points differently on
// sloping ground.
static float DistanceSquared(Vec3 a, Vec3 b) { return glm::dot(a - b, a - b); }
static Vec3 OnGround(Vec2 point) { return {point.x, 0, point.y}; }

/// The first of those that are equally near.
static std::optional<Vec3> NearestOf(const std::vector<Vec3>& points, Vec3 to, float (*measure)(Vec3, Vec3)) {
    auto nearest = std::ranges::min_element(points, {}, [&](Vec3 point) { return measure(point, to); });
    return nearest == points.end() ? std::nullopt : std::optional(*nearest);
}

// Marks a place that was found without asking whether somebody stands there. The move builders
// then leave CheckDestinationOccupiedOnUpdate off, since an occupied goal was accepted from the
// start.
static std::optional<Module::Place> Crowded(std::optional<Vec3> position) {
    return position ? std::optional(Module::Place{*position, true}) : std::nullopt;
}

Module::MovementStrategyModule(Unit* unit)
    : _unit(unit)
    , _combatGlobals(Records().Globals()->_combatGlobals)
    , _spawnPosition(unit->Position()) {
    ServiceLocator::Populate(_unitManager, _hazardManager);
}

bool Module::IsOccupied(Vec3 point) const { return _unitManager->IsOccupied(point, _unit); }
bool Module::CanMove() const { return _unit->MoveSpeed() != 0 && _unit->HasCapability(UnitCapability::Move); }
// Without strategy data the tether is 0, and as InRangeOfSquadLeader compares with a strict
// less-than, such a unit is never in range of a leader other than itself.
float Module::TetherRadius() const { return _unit->AIStrategyData ? _unit->AIStrategyData->_maxDistanceFromSquadLeader : 0; }
// The ground covered in the current frame. A goal nearer than this counts as reached, so no walk
// is started for it.
float Module::FrameStep() const { return float(_unit->MoveSpeed()) / _combatGlobals->_moveSpeedDivider * BattleTime::Delta(); }

// Gives up to 16 points, 22.5 degrees apart, in order of angle. Points that cannot be clamped, or
// that are taken when checkOccupied is set, are left out, so the index of a point in the list does
// not tell its angle. The list is empty when there is no navmesh within the radius of the center.
Module::Points Module::SamplePointsOnRangeCircle(float radius, Vec3 center, bool checkOccupied,
                                                 float targetPositionRadius) const {
    Points points = ListPool<Vec3>::Retrieve();
    if (!NavMesh::SamplePosition(center, radius))
        return points;
    for (int i = 0; i < RING_POINTS; i++) {
        auto [point, success] =
            NavMeshUtility::GetClampedPointOnCircle(center, radius, float(i) * (360.f / RING_POINTS), targetPositionRadius);
        const bool isFree = success && !(checkOccupied && IsOccupied(point));
        VisualDebugger::AddSphere(isFree ? Color{1, 1, 1, 1} : Color{0.3f, 0.3f, 0.3f, 1}, point, 0.05f, 0);
        if (isFree)
            points->push_back(point);
    }
    return points;
}

// Spreads a squad over the slots round an ordered position, with offset as the unit's turn. It
// needs a squad, and an offset from 0 to below the squad's size, or the slot index can run past
// the end.
std::shared_ptr<MoveCommand> Module::TryBuildMoveCommandForFocusPosition(Vec3 pos, int offset, const Collider* shape,
                                                                         std::optional<float> overrideRadius,
                                                                         const std::vector<DangerZone>& dangerZones) const {
    if (_unit->MoveSpeed() == 0)
        return nullptr;
    std::shared_ptr<MoveCommand> move = MoveTo(pos, {}, false);
    // DestinationCenterOrigin keeps the ordered position even when the destination is moved to a
    // slot below.
    move->DestinationCenterOrigin = pos;
    // Only offset 0 may claim the exact spot, otherwise the whole squad would head for one point.
    if (offset == 0 && !IsOccupied(pos))
        return move;
    Points slots = GetFocusSlots(pos, shape, overrideRadius);
    for (const DangerZone& zone : dangerZones)
        if (const CastingState* cast = zone.EnemyCastingState())
            std::erase_if(*slots, [&](Vec3 slot) { return cast->InZone(slot, _unit->Radius(), true); });
    // The integer stride spreads the units: 16 slots for 4 units give a stride of 4, so offset 3
    // takes slot 12. With fewer slots than units the stride is 0 and all take slot 0. If no slot
    // is left, the destination stays the ordered position.
    if (!slots->empty())
        move->TargetDestination = slots->at(size_t(offset) * (slots->size() / _unit->Squad()->Units.size()));
    return move;
}

// Faces from the position towards the leader's target, or, if there is none, along the way the
// leader would walk to get there. The squad must exist; a missing leader is allowed for.
Vec3 Module::GetOrderFacing(Vec3 pos) const {
    const Unit* leader = _unit->Squad()->InitialLeader.Get();
    if (!leader)
        return _unit->Forward();
    const Unit* target = leader->StrategyDriver->CurrentFocusPositioningTarget();
    return Normalized(target ? target->Position() - pos : pos - leader->Position());
}

// Lines the slots up on the longer side of the box, turned with its owner. The middle comes first,
// then an end and the halfway point on one side, then the same on the other: a length of 8 gives
// 0, 4, 2, -4 and -2. Low offsets therefore fill the middle first.
static Module::Points SlotsAlong(const BoxCollider& box) {
    const Vec3 axis = box._size.x >= box._size.z ? Vec3(box._size.x / 2, 0, 0) : Vec3(0, 0, box._size.z / 2);
    Module::Points slots = ListPool<Vec3>::Retrieve();
    for (float share : {0.f, 1.f, 0.5f, -1.f, -0.5f})
        slots->push_back(NavMeshUtility::FastClampToNavmesh(box.Owner().Position() + box.Owner().Rotation() * axis * share));
    return slots;
}

// A formation slot takes precedence over the shape. It comes back as a list of one, which suits
// the stride in TryBuildMoveCommandForFocusPosition: for a squad of several the stride is 0, and
// each unit has already been given the slot of its own number.
Module::Points Module::GetFocusSlots(Vec3 pos, const Collider* shape, std::optional<float> overrideRadius) const {
    if (const std::optional<Vec3> slot = TryGetSquadHomePosition(pos, GetOrderFacing(pos)))
        return ListPool<Vec3>::Retrieve({NavMeshUtility::FastClampToNavmesh(*slot)});
    const float spacing = 2 * _unit->Radius();
    // Taking the smaller radius keeps the ring from reaching beyond a sphere that is tighter than
    // the usual spacing.
    if (auto* sphere = dynamic_cast<const SphereCollider*>(shape))
        return SamplePointsOnRangeCircle(std::min(spacing, sphere->_radius), pos, true);
    // A ring is used only if it fits within half the shorter side. A unit of radius 0.5 has a
    // spacing of 1 and needs a box at least 2 wide; in a narrower one the slots go in a line.
    if (auto* box = dynamic_cast<const BoxCollider*>(shape))
        return spacing <= std::min(box->_size.x, box->_size.z) / 2 ? SamplePointsOnRangeCircle(spacing, pos, true)
                                                                   : SlotsAlong(*box);
    // Another kind of shape is logged and then treated like no shape at all. Only these two cases
    // heed overrideRadius.
    if (shape)
        Log::Error("unsupported collider type {0}", shape->Path());
    return SamplePointsOnRangeCircle(overrideRadius.value_or(spacing), pos, true);
}

std::optional<Vec3> Module::TryGetSquadHomePosition(Vec3 leaderPos, Vec3 leaderForward) const {
    const AIStrategyData* profile = _unit->AIStrategyData;
    const TacticsData* tactic = profile ? profile->_tacticForSquadMovement.Data() : nullptr;
    const glm::ivec2 size = tactic ? tactic->_positionsGrid.GridSize() : glm::ivec2(0);
    if (size.x == 0 || size.y == 0)
        return std::nullopt;
    // Grid cells count units from 1, so 0 is free to mean that the unit has no squad or was not
    // found in it.
    const int number = _unit->Squad() ? _unit->Squad()->IndexOf(_unit) + 1 : 0;
    if (number == 0) {
        Log::Error("failed to find unit in squad!");
        return std::nullopt;
    }
    for (int x = 0; x < size.x; x++)
        for (int y = 0; y < size.y; y++)
            if (tactic->_positionsGrid.GetCell(x, y) == number) {
                // The cell at half the grid size is the leader's own place, and row 0 is the
                // front. In a 3 by 3 grid with a unit radius of 0.5, cell (0, 0) gives (-1, 0, 1),
                // ahead and to one side. The division is whole, so a grid 4 wide runs from -2 to
                // 1. The slot is then turned from +z to the leader's facing.
                const Vec3 slot = 2 * _unit->Radius() * Vec3(x - size.x / 2, 0, size.y / 2 - y);
                return TurnedAboutUp(slot, AngleBetween({0, 0, 1}, leaderForward)) + leaderPos;
            }
    Log::Error("failed to find unit index {0} in formation data {1}", number, profile->_guid);
    return std::nullopt;
}

std::optional<Vec3> Module::TryGetSquadHomePosition() const {
    const Unit* leader = _unit->Squad() ? _unit->Squad()->InitialLeader.Get() : nullptr;
    if (!leader || leader == _unit || !_unit->AIStrategyData || !_unit->AIStrategyData->_tacticForSquadMovement.Data())
        return std::nullopt;
    // While the leader walks, the formation is laid out round his goal instead of where he is now,
    // so that followers do not trail after each of his steps. The facing towards his target is
    // measured from that same point.
    const auto* walk = leader->StateMachine->Current<MoveToTargetState>();
    const Vec3 point = walk ? walk->TargetPosition() : leader->Position();
    const Unit* target = leader->StrategyDriver->CurrentFocusPositioningTarget();
    return TryGetSquadHomePosition(point, target ? Normalized(target->Position() - point) : leader->Forward());
}

// No value means that the ability cannot be brought to bear from anywhere; an empty list means
// that no movement is needed first.
std::optional<UnitCommands> Module::BuildMovementCommandsForAbility(const AbilityCommand& command) const {
    const AbilityData& data = *command.Ability->Data();
    if (!data._dashToTarget) {
        const Built<MoveCommand> move = TryBuildMoveCommandForAbilityCommand(command);
        if (!move || !*move)
            return move ? std::optional(UnitCommands()) : std::nullopt;
        // Backing off from a target that is already in range is done as a dash, even for an
        // ability that does not dash to its target.
        return (*move)->MovingToMoreOptimalRange ? UnitCommands{DashTo((*move)->TargetDestination, command)}
                                                 : UnitCommands{*move};
    }
    const Built<DashCommand> dash = TryBuilDashCommandForAbilityCommand(command);
    if (!dash || !*dash)
        return dash ? std::optional(UnitCommands()) : std::nullopt;
    const Vec3 from = _unit->Position(), to = (*dash)->TargetDestination;
    // A dash that is too long gets a run-up for the excess: for 12 to go and a limit of 8, the
    // unit first walks 4. A limit of 0 means no limit. If no ground is found for the run-up, the
    // dash is sent alone with its range still set.
    if (const float tooFar = FlatDistance(from, to) - data._maxDashDistance; data._maxDashDistance > 0 && tooFar > 0) {
        (*dash)->DashRange = data._maxDashDistance;
        if (const std::optional<Vec3> runUp = NavMesh::SamplePosition(from + Normalized(to - from) * tooFar, FAR))
            return UnitCommands{MoveTo(*runUp, command.Strategy, false), *dash};
    }
    return UnitCommands{*dash};
}

Module::Built<MoveCommand> Module::TryBuildMoveCommandForAbilityCommand(const AbilityCommand& command) const {
    const std::optional<Place> place = TryGetNearestRangePosition(command);
    if (!place)
        return std::nullopt;
    if (IsStandingAt(place->Position))
        return nullptr;
    // The distance itself is not used here. The call only makes sure that a complete path leads to
    // the place.
    if (!NavMeshDistanceToDesination(_unit->Position(), place->Position))
        return std::nullopt;
    std::shared_ptr<MoveCommand> move = MoveTo(place->Position, command.Strategy, !place->MovingToOccupiedLocation);
    // Set only if the unit could already reach the target, which tells backing off apart from
    // closing in.
    move->MovingToMoreOptimalRange =
        command.BackupToMaxRange() && AbilityUtils::TargetInRange(*_unit, *command.Target(), command.RequiredRange());
    return move;
}

// Unlike the walking variant, this asks for no complete path to the place.
Module::Built<DashCommand> Module::TryBuilDashCommandForAbilityCommand(const AbilityCommand& command) const {
    const std::optional<Place> place = TryGetNearestRangePosition(command);
    if (!place)
        return std::nullopt;
    return IsStandingAt(place->Position) ? nullptr : DashTo(place->Position, command);
}

// The tolerance can be tiny because a decision to stay hands back a copy of the unit's own
// position.
bool Module::IsStandingAt(Vec3 point) const { return VectorUtility::Approximately(point, _unit->Position(), 1e-10f); }

// A squad told to wait on a position, or on its way out of danger zones, must not be drawn off by
// ordinary abilities. An ability with ActiveAbilityData is exempt.
bool Module::IsHolding(const AbilityCommand& command) const {
    const auto* focus = _unit->Squad() ? _unit->Squad()->FocusAs<GroundPositionFocus>() : nullptr;
    return !command.Ability->ActiveAbilityData && focus && (focus->WaitForever || focus->IsMovingOutOfDangerZones());
}

// The order of the tests is the policy. An ability without targets is used on the spot, a lost
// target ends the search, and a holding unit acts from where it is or not at all. Only then may
// the unit look for a better place.
std::optional<Module::Place> Module::TryGetNearestRangePosition(const AbilityCommand& command) const {
    const Place here{_unit->Position()};
    if (!command.RequiresTargets)
        return here;
    const TargetRef target = command.Target();
    if (!target)
        return std::nullopt;
    const auto reachesFromHere = [&] {
        return AbilityUtils::TargetInRange(*_unit, *target, command.RequiredRange()) &&
               (!command.RequireLineOfSight() || AbilityUtils::HaveLineOfSight(*_unit, *target));
    };
    if (IsHolding(command))
        return reachesFromHere() ? std::optional(here) : std::nullopt;
    const TargetRef leader = _unit->GetTetherLeader();
    // A unit that cannot move may act from beyond its tether, as it has no way back. With
    // BackupToMaxRange, being in range is not enough, and the search goes on to the ring.
    if (!command.BackupToMaxRange() && reachesFromHere() && (InRangeOfSquadLeader(leader, here.Position) || !CanMove()))
        return GetPlaceOutsideOpponents(command, leader).value_or(here);
    return CanMove() ? GetRingPosition(command, leader) : std::nullopt;
}

/// For one on whom an opponent has been put down, by a spawn, a push or a pull. Nothing for all others.
std::optional<Module::Place> Module::GetPlaceOutsideOpponents(const AbilityCommand& command, const TargetRef& leader) const {
    if (command.Ability->ActiveAbilityData || !CanMove() ||
        !_unitManager->IsOccupied(_unit->Position(), !_unit->PlayerControlled, _unit, _unit->Radius() / 2))
        return std::nullopt;
    const std::optional<Place> place = GetRingPosition(command, leader);
    // A place without room would only exchange one crowded spot for another. The caller then falls
    // back on staying put.
    return place && _unitManager->HasRoomFor(*_unit, place->Position) ? place : std::nullopt;
}

// Shared by closing in, backing off and stepping out from under an opponent. The target must
// exist, as it is read without a check.
std::optional<Module::Place> Module::GetRingPosition(const AbilityCommand& command, const TargetRef& leader) const {
    const TargetRef target = command.Target();
    // The range counts from the target's edge: a target radius of 1 and a range of 5 give a ring
    // of 1 + 4.5 = 5.5.
    const float range = command.RequiredRange(), ringRadius = target->Radius() + range * RING_SHARE;
    Vec3 center = target->Position();
    // For a unit with no navmesh near its own height, the ring is laid at the height of the ground
    // under this unit; otherwise the sampling could come back empty.
    if (target.AsUnit() && !NavMesh::SamplePosition(center, ringRadius))
        center.y = _unit->GroundPosition.y;
    const auto zones = GetAllRedZones();
    if (InRedzone(*zones, _unit->Position()))
        zones->clear();  // it has nothing to lose

    const Points ring = SamplePointsOnRangeCircle(ringRadius, center, true, target->Radius()), kept = ListPool<Vec3>::Retrieve();
    for (Vec3 onRing : *ring) {
        // The tether may shift a point, so range, sight and red zones are tested on the shifted
        // point and not on the one from the ring.
        const std::optional<Vec3> point = PullIntoTether(leader, onRing, std::max(10.f, range));
        if (point && AbilityUtils::TargetInRange(*point, target.Get(), range) &&
            (!command.RequireLineOfSight() || AbilityUtils::HaveLineOfSight(*point, *target)) && !InRedzone(*zones, *point))
            kept->push_back(*point);
    }
    // An empty list has to skip KeepFarthest, which would answer false for a unit inside the ring
    // and so cut off the fallback below.
    if (command.BackupToMaxRange() && !kept->empty() && !KeepFarthest(*kept, target->Position(), ringRadius))
        return std::nullopt;
    PreferRoom(*kept);
    if (const std::optional<Vec3> nearest = NearestOf(*kept, _unit->Position(), FlatDistance))
        return Place{*nearest};
    // The fallback does not test sight, so it is no use to an ability that needs it.
    if (command.RequireLineOfSight())
        return std::nullopt;
    return Crowded(TryGetClosestPositionInRange(*zones, target->Position(), ringRadius));
}

/// Opponents never step aside for each other, so whoever takes a place inside one stays there.
void Module::PreferRoom(std::vector<Vec3>& points) const {
    // Cramped points go only if a roomy one remains. When every point is cramped, remove_if moves
    // nothing, so the list is still whole. The order of the survivors is kept, which matters for
    // ties in NearestOf.
    const auto cramped = std::ranges::remove_if(points, [this](Vec3 point) { return !_unitManager->HasRoomFor(*_unit, point); });
    if (cramped.size() < points.size())
        points.erase(cramped.begin(), cramped.end());
}

/// False if the unit is as far out as any of the points.
bool Module::KeepFarthest(std::vector<Vec3>& points, Vec3 target, float ringRadius) const {
    const float now = FlatDistance(_unit->Position(), target);
    // From outside the ring the unit has to come in anyway, so every point stays a candidate.
    if (now >= ringRadius)
        return true;
    float farthest = 0;
    for (Vec3 point : points)
        farthest = std::max(farthest, FlatDistance(point, target));
    if (now / ringRadius >= farthest / ringRadius)
        return false;
    // Keeps the outer band without letting the unit lose distance. With the farthest point at 5.4
    // the bound is 4.86, but a unit already at 5 raises it to 5. The nearest point of this band is
    // chosen later, which saves walking.
    std::erase_if(points, [&](Vec3 point) { return FlatDistance(point, target) < std::max(now, farthest * 0.9f); });
    return true;
}

// A point beyond the tether is moved to the rim in the same direction from the leader. Having no
// leader counts as in range, so he can be read after the first test. Occupancy is asked again
// because the earlier answer was for another spot.
std::optional<Vec3> Module::PullIntoTether(const TargetRef& leader, Vec3 point, float searchRadius) const {
    if (InRangeOfSquadLeader(leader, point))
        return point;
    const Vec3 anchor = Flat(leader->Position());
    const std::optional<Vec3> pulled =
        NavMesh::SamplePosition(anchor + Normalized(point - anchor) * TetherRadius(), searchRadius);
    return pulled && !IsOccupied(*pulled) ? pulled : std::nullopt;
}

Module::Built<MoveCommand> Module::TryBuiildOptimalMoveCommand(Unit& target, float range) const {
    const std::optional<Place> place = CanMove() ? TryGetOptimalPosition(target, range) : std::nullopt;
    // The place must have navmesh within 1 of it, as the searches behind it may have looked much
    // farther afield.
    if (!place || !NavMesh::SamplePosition(place->Position, 1))
        return std::nullopt;
    if (FlatDistance(_unit->Position(), place->Position) < FrameStep())
        return nullptr;
    std::shared_ptr<MoveCommand> move = MoveTo(place->Position, AIStrategy::MoveToOptimalRange, !place->MovingToOccupiedLocation);
    move->MovingToMoreOptimalRange = AbilityUtils::TargetInRange(*_unit, target, range);
    return move;
}

// Looks for a good fighting distance without regard to sight. It differs from
// TryGetNearestRangePosition in that being too close is also a reason to move.
std::optional<Module::Place> Module::TryGetOptimalPosition(Unit& target, float range) const {
    const Vec3 position = _unit->Position();
    const TargetRef leader = _unit->GetTetherLeader();
    if (IsCurrentlyInAcceptableRange(AbilityUtils::DistanceToTarget(target, position) / range, range) &&
        InRangeOfSquadLeader(leader, position))
        return Place{position};

    const float ringRadius = range * RING_SHARE + target.Radius();
    const Vec3 center = AtHeight(target.Position(), _unit->GroundPosition.y);
    const auto zones = GetAllRedZones();
    const Points ring = SamplePointsOnRangeCircle(ringRadius, center, true, target.Radius()), kept = ListPool<Vec3>::Retrieve();
    for (Vec3 onRing : *ring) {
        const std::optional<Vec3> point = PullIntoTether(leader, onRing, FAR);
        // Clamping or the tether can drag a point in towards the target. With a ring of 10,
        // whatever ends up at 7.5 or nearer is dropped.
        if (point && !InRedzone(*zones, *point) && glm::distance(Flat(*point), center) / ringRadius > 0.75f)
            kept->push_back(*point);
    }
    if (const std::optional<Vec3> nearest = NearestOf(*kept, position, FlatDistance))
        return Place{*nearest};
    return Crowded(TryGetClosestPositionInRange(*zones, center, ringRadius));
}

// Takes the distance as a share of the range. Most units must be in the outer tenth: with a range
// of 10, 9.5 will do but 8 is too close. Main tanks and those with a very short range accept
// anything up to 1 except 0 itself.
bool Module::IsCurrentlyInAcceptableRange(float currentNormalizedRange, float range) const {
    const bool fightsClose = range < _unit->Radius() + 0.5f || _unit->IsMainTank;
    return currentNormalizedRange <= 1 && currentNormalizedRange > (fightsClose ? 0 : RING_SHARE);
}

bool Module::IsBetterRange(float currentNormalizedRange, float normalizedRange, float deltaPercentageBetter) {
    return normalizedRange <= 1 &&
           (currentNormalizedRange > 1 || currentNormalizedRange - normalizedRange > deltaPercentageBetter);
}

// The last resort when the ring yields nothing; occupancy is not asked. It tries the point
// straight between target and unit, then one that satisfies both tether and range, and finally, if
// the strategy data allows leaving the tether, the side of the target that faces the leader.
std::optional<Vec3> Module::TryGetClosestPositionInRange(const Zones& redzones, Vec3 targetPosition, float range) const {
    const TargetRef leader = _unit->GetTetherLeader();
    const std::optional<Vec3> direct =
        NavMesh::SamplePosition(Flat(targetPosition) + FlatDirection(targetPosition, _unit->Position()) * range, FAR);
    if (direct && InRangeOfSquadLeader(leader, *direct) && !InRedzone(redzones, *direct))
        return direct;
    if (const auto crossing = leader ? GetTetherCrossing(redzones, leader->Position(), targetPosition, range) : std::nullopt)
        return crossing;
    if (!_unit->AIStrategyData || !_unit->AIStrategyData->_allowAttackingOutsideOfTetherRaidus)
        return std::nullopt;
    return TryGetClosestPositionInRangeInSquadLeadersDirection(redzones, targetPosition, range);
}

// Crosses the tether circle round the leader with the range circle round the target. With a tether
// of 5, a range of 6 and 12 between them, the circles never meet and there is no answer.
std::optional<Vec3> Module::GetTetherCrossing(const Zones& redzones, Vec3 leader, Vec3 target, float range) const {
    const Vec3 position = _unit->Position();
    const float tether = TetherRadius();
    Vec2 first, second;
    int count = MathUtility::FindCircleCircleIntersections(leader.x, leader.z, tether, target.x, target.z, range, first, second);
    if (count == 0 && FlatDistance(leader, target) >= range)
        return std::nullopt;
    // Here the leader himself is within range of the target but the circles do not cross, for
    // example with a tether of 3, a range of 8 and 2 between them. The line from unit to target is
    // cut with the tether instead; if it misses, the rim point on the unit's side is taken.
    if (count == 0)
        count = MathUtility::FindLineCircleIntersections(leader.x, leader.z, tether, xz(position), xz(target), first, second);
    if (count == 0) {
        const Vec3 rim = leader + FlatDirection(leader, position) * tether;
        return InRedzone(redzones, rim) ? std::nullopt : NavMesh::SamplePosition(rim, FAR);
    }
    // With a single crossing only first is used, so it is passed twice and second is not read.
    const std::optional<Vec3> nearest =
        GetClosestPointAfterClamping(*ListPool<Vec3>::Retrieve({OnGround(first), OnGround(count == 2 ? second : first)}));
    return nearest && !InRedzone(redzones, *nearest) ? nearest : std::nullopt;
}

// Clamps before comparing, because the navmesh can shift points by different amounts and so change
// which is nearest. Points without ground are dropped.
std::optional<Vec3> Module::GetClosestPointAfterClamping(const std::vector<Vec3>& points) const {
    const Points clamped = ListPool<Vec3>::Retrieve();
    for (Vec3 point : points)
        if (const std::optional<Vec3> ground = NavMesh::SamplePosition(point, FAR))
            clamped->push_back(*ground);
    return NearestOf(*clamped, _unit->Position(), DistanceSquared);
}

std::optional<Vec3> Module::TryGetClosestPositionInRangeInSquadLeadersDirection(const Zones& redzones, Vec3 targetPosition,
                                                                                float range) const {
    const TargetRef leader = _unit->GetTetherLeader();
    const Vec3 side = FlatDirection(targetPosition, leader ? leader->Position() : _unit->Position());
    const std::optional<Vec3> point = NavMesh::SamplePosition(Flat(targetPosition) + side * range, FAR);
    return point && !InRedzone(redzones, *point) ? point : std::nullopt;
}

Module::Built<MoveCommand> Module::TryBuildAvoidanceMoveCommand() const {
    std::vector<Ref<Unit>> avoidingUnits;
    // The factor of 2 moves the unit by two of its radii. The units it gives way to are collected
    // by the same query and handed on with the command.
    const std::optional<Vec3> point = CanMove() ? TryGetAvoidancePosition(2, &avoidingUnits) : std::nullopt;
    if (!point)
        return std::nullopt;
    if (FlatDistance(_unit->Position(), *point) < FrameStep())
        return nullptr;
    std::shared_ptr<MoveCommand> move = MoveTo(*point, AIStrategy::AvoidOtherUnits, false);
    move->AvoidingUnits = std::move(avoidingUnits);
    return move;
}

std::optional<Vec3> Module::TryGetAvoidancePosition(float avoidanceFactor, std::vector<Ref<Unit>>* avoidingUnits) const {
    const Vec3 position = _unit->Position();
    const std::optional<Vec3> away = NavMeshUtility::GetAvoidanceVector(*_unit, *_unitManager, position, avoidingUnits);
    if (!away)
        return std::nullopt;
    Vec3 point = position + Normalized(*away) * _unit->Radius() * avoidanceFactor;
    // A squad bound to a place must not be pushed out of it. The sidestep is cut with a circle
    // smaller by the unit's radius, so that its whole body stays inside: a place of radius 5 and a
    // unit of 0.5 leave 4.5. If the line misses that circle, there is no sidestep.
    if (const ITargetable* place = _unit->Squad() ? _unit->Squad()->FocusedPlace() : nullptr;
        place && !place->InRange(point, 0)) {
        const Vec3 middle = place->Position();
        const float room = std::max(0.f, place->Radius() - _unit->Radius());
        Vec2 farther, nearer;
        if (MathUtility::FindLineCircleIntersections(middle.x, middle.z, room, xz(position), xz(point), farther, nearer) == 0)
            return std::nullopt;
        point = OnGround(farther);
    }
    return NavMesh::SamplePosition(point, FAR);
}

std::optional<Vec3> Module::TryGetEscapePoint(const AbilityPayload& payload, const CastingState& enemyCastingState,
                                              float enemyScale) const {
    const AbilityTargeting& targeting = *payload._abilityTargeting;
    const Vec3 origin = enemyCastingState.GetOriginPosition(targeting);
    const Points points =
        SamplePointsOnRangeCircle(targeting.GetAbilityRange(enemyScale) + _unit->Radius() + ESCAPE_MARGIN, origin, true);
    // Out of a cone the short way may be sideways. At 3 from the origin of a cone with a range of
    // 10, the outer ring means a walk of more than 7, so points at the unit's present distance are
    // offered too. Those still inside the cone are sifted out below.
    if (targeting._coneAngle < 360) {
        const Points sideways = SamplePointsOnRangeCircle(glm::distance(_unit->Position(), origin), origin, true);
        points->insert(points->end(), sideways->begin(), sideways->end());
    }
    return GetNearestOutside(*points, enemyCastingState);
}

std::optional<Vec3> Module::TryGetEscapePoint(const Hazard& hazard) const {
    const float reach = hazard.Radius() + _unit->Radius() + ESCAPE_MARGIN;
    // The borrowed list lives until the end of this statement, long enough for GetNearestOutside
    // to thin it in place.
    return GetNearestOutside(*SamplePointsOnRangeCircle(reach, hazard.Position(), true), hazard);
}

std::optional<Vec3> Module::GetNearestOutside(std::vector<Vec3>& points, const IZone& zone) const {
    std::erase_if(points, [&](Vec3 point) { return zone.InZone(point, _unit->Radius(), false); });
    return NearestOf(points, _unit->Position(), DistanceSquared);
}

// A leader is in range of himself, and so is a unit without one. For others the rim itself is
// already outside.
bool Module::InRangeOfSquadLeader(const TargetRef& leader, Vec3 point) const {
    return !leader || leader.AsUnit() == _unit || FlatDistance(leader->Position(), point) < TetherRadius();
}

/// Nearer both as the crow flies and on foot.
static bool IsAhead(Vec3 one, Vec3 other, Vec3 destination) {
    // The straight comparison comes first because it is cheap and often spares two path searches.
    // If either path is incomplete, nobody counts as ahead.
    if (DistanceSquared(one, destination) >= DistanceSquared(other, destination))
        return false;
    const std::optional<float> near = Module::NavMeshDistanceToDesination(one, destination);
    const std::optional<float> far = Module::NavMeshDistanceToDesination(other, destination);
    return near && far && *near < *far;
}

// Tells whether the unit has run ahead of its squad. A follower compares itself with the leader.
// The leader looks for any living character that has fallen out of its own tether and is farther
// from the goal, and asks that member's module because the tether radius comes from the member's
// strategy data.
bool Module::IsOutOfRangeOfSquad(Vec3 destination) const {
    const TargetRef leader = _unit->GetTetherLeader();
    const Vec3 position = _unit->Position();
    if (leader.AsUnit() != _unit)
        return !InRangeOfSquadLeader(leader, position) && IsAhead(position, leader->Position(), destination);
    return std::ranges::any_of(_unit->Squad()->Units, [&](const Ref<Unit>& member) {
        return member && member.Get() != _unit && member->IsAlive() && member->IsCharacter &&
               !member->StrategyDriver->MovementModule->InRangeOfSquadLeader(leader, member->Position()) &&
               IsAhead(position, member->Position(), destination);
    });
}

// Adds up the squares of the legs, so the result serves for comparison and as a sign of
// reachability, not as a length: legs of 3 and 4 give 25, not 7. The static path is shared by all
// callers, so this must not run on two threads at once.
std::optional<float> Module::NavMeshDistanceToDesination(Vec3 start, Vec3 destination) {
    static NavMeshPath path;  // for its memory
    NavMesh::CalculatePath(start, destination, path);
    if (!path.IsComplete())
        return std::nullopt;
    float measure = 0;
    for (size_t i = 1; i < path.Corners.size(); i++)
        measure += DistanceSquared(path.Corners[i - 1], path.Corners[i]);
    return measure;
}

// Only player-controlled units heed red zones; for others the list is empty and every test against
// it passes. It holds bare pointers to casts and hazards that belong to others, so use it at once
// and do not store it.
ListPool<const IZone*>::List Module::GetAllRedZones() const {
    auto zones = ListPool<const IZone*>::Retrieve();
    if (!_unit->PlayerControlled)
        return zones;
    for (const Unit* enemy : _unitManager->Units())
        if (!enemy->PlayerControlled && enemy->IsAlive())
            if (const CastingState* cast = enemy->StateMachine->Current<CastingState>(); cast && cast->AnyRenderingTells())
                zones->push_back(cast);
    for (const std::shared_ptr<Hazard>& hazard : _hazardManager->ActiveHazards())
        if (hazard->ShouldAvoid(_unit))
            zones->push_back(hazard.get());
    return zones;
}

// The unit's radius is passed along, so that its body counts and not just its middle.
bool Module::InRedzone(const Zones& zones, Vec3 point, bool ignoreWarnings) const {
    return std::ranges::any_of(zones, [&](const IZone* zone) { return zone->InZone(point, _unit->Radius(), ignoreWarnings); });
}

// Gathers the zones anew on each call. To test many points, fetch the list once and use the other
// overload.
bool Module::InRedzone(Vec3 point, bool ignoreWarnings) const { return InRedzone(*GetAllRedZones(), point, ignoreWarnings); }
