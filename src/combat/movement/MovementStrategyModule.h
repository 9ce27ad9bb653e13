#pragma once
#include "combat/movement/UnitCommand.h"
#include "engine/base/ObjectPool.h"

class CastingState;
class Collider;
class Hazard;
class HazardManager;
class IZone;
class UnitManager;
struct AbilityPayload;
struct CombatGlobalsData;
struct DangerZone;

/// Decides where one unit should stand, and makes the commands that take it there. It changes nothing.
class MovementStrategyModule {
public:
    using Zones = std::vector<const IZone*>;
    using Points = ListPool<Vec3>::List;
    /// Nothing if the unit can't get there; an empty pointer if it stands there already.
    template <class Command> using Built = std::optional<std::shared_ptr<Command>>;
    struct Place {
        Vec3 Position{0};
        bool MovingToOccupiedLocation = false;  // no free place was found
    };

    explicit MovementStrategyModule(Unit* unit);

    /// Where the unit stood when this was made.
    Vec3 SpawnPosition() const { return _spawnPosition; }

    /// For the player's order; `offset` is the unit's number among those who got it. Empty for a unit without speed.
    std::shared_ptr<MoveCommand> TryBuildMoveCommandForFocusPosition(Vec3 pos, int offset, const Collider* shape,
                                                                     std::optional<float> overrideRadius,
                                                                     const std::vector<DangerZone>& dangerZones) const;
    /// What comes before the cast: none, one or two commands. Nothing if the target can't be reached.
    std::optional<UnitCommands> BuildMovementCommandsForAbility(const AbilityCommand& command) const;
    Built<MoveCommand> TryBuildMoveCommandForAbilityCommand(const AbilityCommand& command) const;
    Built<DashCommand> TryBuilDashCommandForAbilityCommand(const AbilityCommand& command) const;
    std::optional<Place> TryGetNearestRangePosition(const AbilityCommand& command) const;

    Built<MoveCommand> TryBuiildOptimalMoveCommand(Unit& target, float range) const;
    std::optional<Place> TryGetOptimalPosition(Unit& target, float range) const;
    bool IsCurrentlyInAcceptableRange(float currentNormalizedRange, float range) const;
    static bool IsBetterRange(float currentNormalizedRange, float normalizedRange, float deltaPercentageBetter);
    std::optional<Vec3> TryGetClosestPositionInRange(const Zones& redzones, Vec3 targetPosition, float range) const;
    std::optional<Vec3> TryGetClosestPositionInRangeInSquadLeadersDirection(const Zones& redzones, Vec3 targetPosition,
                                                                            float range) const;
    std::optional<Vec3> GetClosestPointAfterClamping(const std::vector<Vec3>& points) const;

    Built<MoveCommand> TryBuildAvoidanceMoveCommand() const;
    /// Those whom it overlaps are added to `avoidingUnits`.
    std::optional<Vec3> TryGetAvoidancePosition(float avoidanceFactor, std::vector<Ref<Unit>>* avoidingUnits = nullptr) const;
    std::optional<Vec3> TryGetEscapePoint(const AbilityPayload& payload, const CastingState& enemyCastingState,
                                          float enemyScale) const;
    std::optional<Vec3> TryGetEscapePoint(const Hazard& hazard) const;

    /// Its place in the formation, by where the squad's leader stands or is going.
    std::optional<Vec3> TryGetSquadHomePosition() const;
    std::optional<Vec3> TryGetSquadHomePosition(Vec3 leaderPos, Vec3 leaderForward) const;
    /// Whether it would run ahead of those who can't keep up.
    bool IsOutOfRangeOfSquad(Vec3 destination) const;
    bool InRangeOfSquadLeader(const TargetRef& leader, Vec3 point) const;
    /// No length, but good for comparing: the sum of the squares of a complete path's legs.
    static std::optional<float> NavMeshDistanceToDesination(Vec3 start, Vec3 destination);

    /// Only the player's units mind any. The list is good for this tick alone.
    ListPool<const IZone*>::List GetAllRedZones() const;
    bool InRedzone(const Zones& zones, Vec3 point, bool ignoreWarnings = false) const;
    bool InRedzone(Vec3 point, bool ignoreWarnings) const;
    Points SamplePointsOnRangeCircle(float radius, Vec3 center, bool checkOccupied, float targetPositionRadius = 0) const;

private:
    Points GetFocusSlots(Vec3 pos, const Collider* shape, std::optional<float> overrideRadius) const;
    Vec3 GetOrderFacing(Vec3 pos) const;
    bool IsHolding(const AbilityCommand& command) const;
    std::optional<Place> GetRingPosition(const AbilityCommand& command, const TargetRef& leader) const;
    std::optional<Place> GetPlaceOutsideOpponents(const AbilityCommand& command, const TargetRef& leader) const;
    void PreferRoom(std::vector<Vec3>& points) const;
    bool KeepFarthest(std::vector<Vec3>& points, Vec3 target, float ringRadius) const;
    std::optional<Vec3> PullIntoTether(const TargetRef& leader, Vec3 point, float searchRadius) const;
    std::optional<Vec3> GetTetherCrossing(const Zones& redzones, Vec3 leader, Vec3 target, float range) const;
    std::optional<Vec3> GetNearestOutside(std::vector<Vec3>& points, const IZone& zone) const;
    bool IsOccupied(Vec3 point) const;
    bool IsStandingAt(Vec3 point) const;
    bool CanMove() const;
    float TetherRadius() const;
    float FrameStep() const;

    Unit* _unit;
    UnitManager* _unitManager;
    HazardManager* _hazardManager;
    const CombatGlobalsData* _combatGlobals;
    Vec3 _spawnPosition;
};
