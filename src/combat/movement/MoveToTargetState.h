#pragma once
#include "combat/movement/UnitState.h"
#include "engine/navigation/NavMesh.h"

class EncounterManager;
class Hazard;
class HazardManager;
struct CombatGlobalsData;
struct MoveCommand;

/// A unit walks to where a command sends it: from corner to corner of a path, and round whoever stands in its way.
class MoveToTargetState final : public UnitState {
public:
    MoveToTargetState();

    void EnterMoveState(std::shared_ptr<MoveCommand> command);
    void Enter() override;
    void Update() override;
    void Exit() override;
    bool CanBeInterrupted(InterruptSource source) const override;

    Vec3 TargetPosition() const { return _targetPosition; }
    const NavMeshPath& Path() const { return _path; }
    /// Moves the goal of the walk that is under way.
    void UpdateTargetPosition(Vec3 position);
    void RecalculatePathNextFrame() { _recalculatePathNextFrame = true; }
    bool PathValid() const;
    /// Whether nobody of its side stands at the goal or walks there.
    bool NavAgentCanPath() const;
    bool InRangeForCurrentTarget() const;
    std::optional<Vec3> GetNextCorner() const;
    bool FromPlayerOrder() const;
    /// From where the unit stands.
    std::vector<Vec3> GetUnconsumedPath() const;
    static float PathLength(const NavMeshPath& path);

private:
    bool CalculatePath(Vec3 destination);
    void LeadPathRound(const Hazard& hazard);
    bool UpdatePosition();
    void CutCorner();
    void UpdateHeading();
    Vec3 ModifyMoveVectorLocalAvoidance(Vec3 desired, float step, bool cornerReached);
    Vec3 ModifyMoveVectorToStayOnNavMesh(Vec3 desired, float step, bool cornerReached);
    std::optional<Vec3> GetHazardAvoidanceVector(Vec3 point) const;
    std::optional<Vec3> GetUnitAvoidanceVector(Vec3 point) const;

    const CombatGlobalsData* _combatGlobals;
    EncounterManager* _encounterManager;
    HazardManager* _hazardManager;
    std::shared_ptr<MoveCommand> _command;
    NavMeshPath _path;
    Vec3 _targetPosition{0}, _headingVector{0};
    float _range = 0, _moveSpeedDivider = 1;
    size_t _pathIndex = 0;  // of the corner that it has passed last
    bool _recalculatePathNextFrame = false;
};
