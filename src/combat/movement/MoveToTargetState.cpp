/*
 * Walks a unit along the corners of a navmesh path to a command's destination, leading it round
 * hazards and other units. EnterMoveState stores the command before changing state, and Enter
 * plans the path. Each Update checks that path and then ends on arrival, cancels, or takes one
 * step. A step advances _pathIndex along the corners and leaves its direction in _headingVector
 * for UpdateHeading. Exit completes the command and reports the outcome to the
 * GroundPositionFocus, if the command has one.
 */
#include "combat/movement/MoveToTargetState.h"
#include "assets/MathUtility.h"
#include "battle/encounters/EncounterManager.h"
#include "combat/abilities/Hazard.h"
#include "combat/abilities/HazardManager.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/clock/BattleTime.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/movement/NavMeshUtility.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/UnitAnimationController.h"
#include "engine/base/Ground.h"
#include "model/abilities/BuffData.h"
#include "model/data/Records.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"
#include "services/VisualDebugger.h"

static constexpr Color FOUND{0, 1, 0, 1}, MISSED{1, 0, 0, 1};  // the marks of a path
static constexpr float MARK_SECONDS = 1;
static constexpr float DETOUR_MARGIN = 0.15f, DETOUR_TURN = 30;  // metres, degrees

MoveToTargetState::MoveToTargetState()
    : _combatGlobals(Records().Globals()->_combatGlobals) {
    ServiceLocator::Populate(_encounterManager, _hazardManager);
}

void MoveToTargetState::EnterMoveState(std::shared_ptr<MoveCommand> command) {
    if (_stateMachine->CurrentState() == this)
        _stateMachine->ChangeState(nullptr);  // or leaving would complete the new command instead of the old
    _command = std::move(command);
    _targetPosition = _command->TargetDestination;
    _range = _command->AcceptableDistanceToDestination;
    _stateMachine->ChangeState(this);
}

void MoveToTargetState::Enter() {
    _moveSpeedDivider = _combatGlobals->_moveSpeedDivider;
    // A smaller divider means a faster walk: with a divider of 100 and a multiplier of 2, a speed
    // of 300 gives 6 a second instead of 3. This is settled once on entering, so a change in the
    // fight doesn't alter a walk already begun.
    if (_unit->PlayerControlled && _encounterManager->BattleData() && !_unitManager->AnyEnemiesAlive)
        _moveSpeedDivider /= _combatGlobals->_moveSpeedOutOfCombatMultiplier;
    const bool found = CalculatePath(_targetPosition);
    _unit->SetStuck(!found);
    if (found)
        return _unit->UnitAnimationController()->SetIsMoving(true);
    // Both marks matter, because Exit cancels the whole focus only for a cancelled command that
    // also failed to path.
    _command->FailedToPath = true;
    _command->MarkCanceled(*_unit);
}

bool MoveToTargetState::CalculatePath(Vec3 destination) {
    const std::optional<Vec3> start = NavMesh::SamplePosition(_unit->Position(), _unit->Radius());
    if (!start) {
        // A unit with no ground within its own radius is put on the nearest ground within 25, but
        // this attempt still counts as failed.
        if (const std::optional<Vec3> ground = NavMesh::SamplePosition(_unit->Position(), 25))
            _unit->Owner().SetPosition(*ground);
        return false;
    }
    _unit->Owner().SetPosition(*start);
    const std::optional<Vec3> goal = NavMesh::SamplePosition(destination, 1);
    VisualDebugger::AddSphere(goal ? FOUND : MISSED, destination, 0.15f, MARK_SECONDS);
    if (!goal) {
        _path.ClearCorners();
        return false;
    }
    // Corner 0 is the start, and GetNextCorner looks one past the index.
    _pathIndex = 0;
    if (!NavMesh::CalculatePath(*start, *goal, _path))
        Log::Error("No valid path could be calculated.");
    // Orders from the player's squad are followed as planned, without detours. A hazard that
    // covers the goal is left out too, since no way round it could reach the goal.
    if (_path.IsComplete() && _unit->UnitData->_moveOutOfHazards && !_command->FromPlayerSquadOrder)
        for (const std::shared_ptr<Hazard>& hazard : _hazardManager->ActiveHazards())
            if (hazard->ShouldAvoid(_unit) && !hazard->InRange(*goal, _unit->Radius()))
                LeadPathRound(*hazard);
    VisualDebugger::AddPath(_path.IsComplete() ? FOUND : MISSED, _path.Corners, MARK_SECONDS);
    return _path.IsComplete();
}

// Finds the point of the leg nearest to the middle. From (0, 0) to (10, 0) with the middle at (4,
// 3), nearest is 40 / 100 = 0.4 and the distance 3, so a radius of 4 is crossed and one of 3 is
// not. A leg without length is measured from its start, which avoids dividing by zero.
static bool IsCrossed(Vec3 middle, float radius, Vec3 from, Vec3 to) {
    const Vec3 leg = Flat(to - from);
    const float square = glm::dot(leg, leg);
    const float nearest = square > 0 ? std::clamp(glm::dot(Flat(middle - from), leg) / square, 0.f, 1.f) : 0;
    return FlatDistance(from + leg * nearest, middle) < radius;
}

/// In chords that stay outside the circle.
static std::vector<Vec3> WayRound(Vec3 middle, float radius, Vec3 from, Vec3 to, float turn) {
    // The corners lie further out than the circle, so that the middle of each chord still clears
    // it by the margin. For a radius of 2 and a turn of 30 degrees, that is 2.15 / cos 15°, about
    // 2.23.
    const float reach = (radius + DETOUR_MARGIN) / std::cos(glm::radians(turn / 2));
    const Vec3 end = FlatDirection(middle, to);
    std::vector<Vec3> way{from};
    // Swings from the start towards the end, with the sign of the turn choosing the side, and
    // stops within one turn of the end. The size limit of 360 / 30 = 12 ends it after 11 points at
    // the latest.
    for (Vec3 spoke = FlatDirection(middle, from); way.size() < 360 / std::abs(turn) && AngleBetween(spoke, end) > std::abs(turn);
         way.push_back(AtHeight(middle + spoke * reach, from.y)))
        spoke = TurnedAboutUp(spoke, turn);
    way.push_back(to);
    // Drops points next to the start, and below next to the end, for as long as the shortcut past
    // them stays outside the circle.
    while (way.size() > 2 && !IsCrossed(middle, radius, way[0], way[2]))
        way.erase(way.begin() + 1);
    while (way.size() > 2 && !IsCrossed(middle, radius, way.end()[-3], way.back()))
        way.erase(way.end() - 2);
    return way;
}

// The points of a detour come from geometry alone, so each leg has to be tested against the
// navmesh.
static bool IsWalkable(const std::vector<Vec3>& way) {
    for (size_t i = 1; i < way.size(); i++)
        if (NavMesh::Raycast(way[i - 1], way[i]).Blocked)
            return false;
    return true;
}

/// Whoever walks straight at a hazard is sent back at its edge, and would stand there until it ends.
void MoveToTargetState::LeadPathRound(const Hazard& hazard) {
    std::vector<Vec3>& corners = _path.Corners;
    const Vec3 middle = hazard.Position();
    // Adding the unit's radius lets the rest treat the unit as a point.
    const float radius = hazard.Radius() + _unit->Radius();
    // Narrows the path to the stretch that crosses the circle. If only the leg from corner 2 to
    // corner 3 of five corners crosses it, first ends at 2 and last at 3. If none does, the two
    // meet and the path stays as it is.
    size_t first = 0, last = corners.size() - 1;
    while (first < last && !IsCrossed(middle, radius, corners[first], corners[first + 1]))
        first++;
    while (first < last && !IsCrossed(middle, radius, corners[last - 1], corners[last]))
        last--;
    if (first == last)
        return;
    NavMeshPath best;
    // Tries both sides and keeps the shorter one that can be walked. If neither can, the path
    // isn't changed.
    for (float turn : {DETOUR_TURN, -DETOUR_TURN}) {
        NavMeshPath way;
        way.Corners = WayRound(middle, radius, corners[first], corners[last], turn);
        if (IsWalkable(way.Corners) && (best.Corners.empty() || PathLength(way) < PathLength(best)))
            best = std::move(way);
    }
    if (best.Corners.empty())
        return;
    // Removes both end corners as well, because the detour begins and ends with them and they
    // would otherwise appear twice.
    corners.erase(corners.begin() + long(first), corners.begin() + long(last) + 1);
    corners.insert(corners.begin() + long(first), best.Corners.begin(), best.Corners.end());
}

void MoveToTargetState::Update() {
    if (_command->IsComplete || !_unit->HasCapability(UnitCapability::Move))
        return _stateMachine->ChangeToSearching();
    // Taking the flag clears it, so one request leads to one new calculation.
    bool good = std::exchange(_recalculatePathNextFrame, false) ? CalculatePath(_command->TargetDestination) : PathValid();
    // Set before the check for an occupied destination, so that being crowded out cancels this
    // unit's command without counting as a missing path, which would make Exit cancel the focus
    // for the squad.
    _command->FailedToPath = !good;
    if (good && _command->CheckDestinationOccupiedOnUpdate)
        good = NavAgentCanPath();

    if (good && InRangeForCurrentTarget())
        return _stateMachine->ChangeToSearching();
    if (good && UpdatePosition())
        return UpdateHeading();
    // Cancelled before the state changes, because Exit reads the mark to decide whether the unit
    // has arrived.
    _command->MarkCanceled(*_unit);
    _stateMachine->ChangeToSearching();
}

void MoveToTargetState::Exit() {
    _command->MarkComplete();
    if (auto* focus = dynamic_cast<GroundPositionFocus*>(_command->InformOnComplete.get())) {
        if (!_command->IsCanceled)
            focus->RegisterUnitComplete(_unit);
        else if (_command->FailedToPath)
            focus->IsCanceled = true;
    }
    if (!_unit->IsDestroyed())
        _unit->UnitAnimationController()->SetIsMoving(false);
}

// A stun gets through regardless, and units the player doesn't control can be interrupted by
// anything; for the others the command decides.
bool MoveToTargetState::CanBeInterrupted(InterruptSource source) const {
    return source == InterruptSource::Stun || !_unit->PlayerControlled || _command->CanBeInterrupted;
}

void MoveToTargetState::UpdateTargetPosition(Vec3 position) {
    _targetPosition = position;
    CalculatePath(position);
}

bool MoveToTargetState::PathValid() const {
    // A partial path will do if it ends close enough: a last corner 1.5 from the target passes
    // with an acceptable distance of 2.
    if (_path.Status == NavMeshPath::PathStatus::Partial)
        return glm::distance(_path.Corners.back(), _targetPosition) <= _command->AcceptableDistanceToDestination;
    return _path.IsComplete();
}

bool MoveToTargetState::NavAgentCanPath() const { return !_unitManager->IsOccupied(_targetPosition, _unit); }
bool MoveToTargetState::InRangeForCurrentTarget() const { return FlatDistance(_unit->Position(), _targetPosition) <= _range; }
bool MoveToTargetState::FromPlayerOrder() const { return _command->FromPlayerSquadOrder; }

std::optional<Vec3> MoveToTargetState::GetNextCorner() const {
    // Adds to the index instead of subtracting from the size, which would wrap around for an empty
    // path.
    return _pathIndex + 1 < _path.Corners.size() ? std::optional(_path.Corners[_pathIndex + 1]) : std::nullopt;
}

std::vector<Vec3> MoveToTargetState::GetUnconsumedPath() const {
    // Begins at the unit and not at the corner behind it, so only the way still ahead is returned.
    std::vector<Vec3> points{_unit->Position()};
    for (size_t i = _pathIndex + 1; i < _path.Corners.size(); i++)
        points.push_back(_path.Corners[i]);
    return points;
}

float MoveToTargetState::PathLength(const NavMeshPath& path) {
    float length = 0;
    for (size_t i = 1; i < path.Corners.size(); i++)
        length += glm::distance(path.Corners[i - 1], path.Corners[i]);
    return length;
}

// Returns false once no corner is left, which makes Update cancel the command.
bool MoveToTargetState::UpdatePosition() {
    const std::optional<Vec3> corner = GetNextCorner();
    if (!corner)
        return false;
    const Vec3 toCorner = *corner - _unit->Position();
    float step = float(_unit->MoveSpeed()) / _moveSpeedDivider * BattleTime::Delta();
    const bool cornerReached = glm::length(toCorner) <= step;
    // The step is cut to what remains, so the unit doesn't overshoot the corner. The index moves
    // on before the avoidance code runs, which has to allow for it.
    if (cornerReached) {
        _pathIndex++;
        step = glm::length(toCorner);
    }
    const Vec3 point = ModifyMoveVectorLocalAvoidance(Normalized(toCorner), step, cornerReached);
    _unit->GroundPosition = NavMesh::SamplePosition(point, 5).value_or(point);
    _unit->Owner().SetPosition(_unit->GroundPosition);
    // CutCorner reads two corners beyond the index, so both must exist.
    if (!cornerReached && _pathIndex + 2 < _path.Corners.size())
        CutCorner();
    return true;
}

void MoveToTargetState::CutCorner() {
    const Vec3 position = _unit->Position();
    const Vec3 last = _path.Corners[_pathIndex], corner = _path.Corners[_pathIndex + 1], next = _path.Corners[_pathIndex + 2];
    // Avoidance can push a unit wide of a corner, and going back for it would look wrong. It
    // counts as past when it is nearer to the next corner than this one is, say 4.5 against 5, or
    // when the corner lies more than 45 degrees off the leg's direction. The corner is skipped
    // only if the straight way on is clear.
    const bool isPast = glm::distance(position, next) < glm::distance(corner, next) ||
                        AngleBetween(Flat(corner - last), Flat(corner - position)) > 45;
    if (isPast && !NavMesh::Raycast(position, next).Blocked)
        _pathIndex++;
}

Vec3 MoveToTargetState::ModifyMoveVectorLocalAvoidance(Vec3 desired, float step, bool cornerReached) {
    const Vec3 position = _unit->Position();
    if (_unit->UnitData->_moveOutOfHazards)
        if (const std::optional<Vec3> away = GetHazardAvoidanceVector(Flat(position + desired * _unit->Radius())))
            if (const Vec3 target = position + *away * step;
                NavMesh::Raycast(position, target).Blocked) {  // else its path leads round
                _headingVector = *away;
                return target;
            }
    if (const std::optional<Vec3> away = GetUnitAvoidanceVector(Flat(position))) {
        // The desired direction outweighs the push of 0.8, so even a neighbour straight ahead
        // can't turn the unit back. Wanting (1, 0, 0) with a push of (0, 0, 1) gives about (0.78,
        // 0, 0.62). If that step is blocked, the push is ignored.
        const Vec3 combined = Normalized(Normalized(desired) + Normalized(*away) * 0.8f);
        if (const Vec3 target = position + combined * step; !NavMesh::Raycast(position, target).Blocked) {
            _headingVector = combined;
            return target;
        }
    }
    // The unit keeps facing its desired direction even if the step below is bent to stay on the
    // navmesh.
    _headingVector = desired;
    return position + ModifyMoveVectorToStayOnNavMesh(desired, step, cornerReached) * step;
}

Vec3 MoveToTargetState::ModifyMoveVectorToStayOnNavMesh(Vec3 desired, float step, bool cornerReached) {
    const Vec3 position = _unit->Position();
    VisualDebugger::AddLine({0, 1, 1, 1}, position, position + desired * _unit->Radius(), 0);
    if (!NavMesh::Raycast(position, position + desired * step).Blocked)
        return desired;
    // After the last corner is reached the index has no leg ahead of it, so the final leg is used:
    // with four corners and index 3, that is leg 2. UpdatePosition has already found a next
    // corner, so there are at least two.
    const size_t leg = std::min(_pathIndex, _path.Corners.size() - 2);
    const Vec3 toLine =
        Normalized(MathUtility::GetClosestPointOnLine(_path.Corners[leg], _path.Corners[leg + 1], position) - position);
    if (toLine == Vec3(0))
        return desired;
    // If the way back to the path's line is blocked too, the unit stands still for this step and
    // the next Update plans a new path.
    if (!cornerReached && NavMesh::Raycast(position, position + toLine * step).Blocked) {
        _recalculatePathNextFrame = true;
        return Vec3(0);
    }
    return toLine;
}

// No value means that no hazard overlaps, which differs from pushes that add up to zero. Hazards
// that cover the destination are left out, or they would keep the unit from ever arriving.
std::optional<Vec3> MoveToTargetState::GetHazardAvoidanceVector(Vec3 point) const {
    std::optional<Vec3> sum, aside;
    const float radius = _unit->Radius();
    for (const std::shared_ptr<Hazard>& hazard : _hazardManager->ActiveHazards())
        if (hazard->ShouldAvoid(_unit) && !hazard->InRange(_command->TargetDestination, radius) &&
            NavMeshUtility::AreOverlapping(*hazard, point, radius))
            sum = sum.value_or(Vec3(0)) + NavMeshUtility::AwayFrom(hazard->Position(), point, radius, aside);
    return sum;
}

std::optional<Vec3> MoveToTargetState::GetUnitAvoidanceVector(Vec3 point) const {
    return NavMeshUtility::GetAvoidanceVector(*_unit, *_unitManager, point);
}

void MoveToTargetState::UpdateHeading() {
    // While seeking a better range the unit keeps its eyes on its target, even if it walks
    // backwards. Without such a target it turns the way it walks.
    if (const Unit* target =
            _command->MovingToMoreOptimalRange ? _unit->StrategyDriver->CurrentFocusPositioningTarget() : nullptr)
        _unit->LookAt(target->Position());
    else
        _unit->TurnToward(_headingVector);
}
