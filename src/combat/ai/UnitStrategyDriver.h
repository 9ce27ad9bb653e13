#pragma once
#include "combat/movement/UnitCommand.h"
#include "combat/units/FilterableScope.h"
#include "engine/base/OrderedMap.h"

class EncounterManager;
class MovementStrategyModule;
class UnitManager;
enum class AllyTargetingPriority : int;
enum class EnemyTargetingPriority : int;
enum class TargetAffiliation : int;
struct AbilityData;
struct AbilityUsageCondition;
struct AIStrategyEntry;
struct BattleData;

/// A unit's judgement: whom it is after, what it does next, and how an order from outside becomes its commands.
class UnitStrategyDriver : public Referable {
public:
    using AbilityRef = std::shared_ptr<Ability>;
    using UnitScope = FilterableScope<::Unit*>;

    UnitStrategyDriver(::Unit* unit, const ::BattleData* battleData);
    ~UnitStrategyDriver();

    ::Unit* const Unit;
    const ::BattleData* const BattleData;  // none outside a battle
    const std::unique_ptr<MovementStrategyModule> MovementModule;
    bool ManualControlEnabled = false;  // it chooses nothing by itself
    std::shared_ptr<UnitCommand> CurrentCommand;
    UnitCommands CommandQueue;

    void OnAIStrategyChanged();
    /// When its unit is destroyed.
    void Clear();

    /// An unfinished command is handed out again.
    std::shared_ptr<UnitCommand> DetermineNextCommand();
    void FillCommandQueue();
    void ClearCurrentCommands();
    /// Those of the heaviest action above that weight that can act now; perhaps none.
    UnitCommands GetBestUnitCommand(float minWeight);
    bool AbilityAlreadyQueued(const Ability* ability) const;
    /// Its active or its epic one.
    bool HasActiveAbilityQueued() const;
    std::shared_ptr<AbilityCommand> BuildAbilityCommand(const AbilityRef& ability, bool calculateOnlyOneTarget) const;
    /// How far it keeps from its positioning target.
    float GetBestRange() const;
    /// Before the unit's state takes its step.
    void ValidateCurrentState();

    /// All must hold. Otherwise `reason`, if there is one, tells a developer what the last that fails has found.
    static bool CheckAbilityUsageConditions(const std::vector<AbilityUsageCondition>& conditions, const ::Unit& unit,
                                            std::string* reason = nullptr);
    static bool CheckAbilityUsageConditions(const Ability& ability, const ::Unit& unit);
    static bool CanReachValidTargets(const ::Unit& caster, const Ability& ability);
    static bool CanUseAbilityWithTag(const Ability& ability, const ::Unit& unit);

    /// Whom it fights, and by whom it takes its stand. Nobody once they are destroyed.
    ::Unit* CurrentFocusAttackableTarget() const;
    ::Unit* CurrentFocusPositioningTarget() const;
    void UpdateFocuses();
    /// Whether it has dropped its commands for the new focus.
    bool OnSquadFocusChanged(const FocusRef& newFocus, bool hasPriority);

    UnitScope GetTargetsForAbility(const Ability& ability, bool bypassTetherCheck) const;
    UnitScope GetTargetsForAbility(const Ability& ability, bool bypassTetherCheck, UnitScope filteredTargets) const;
    UnitScope PickBestTargets(UnitScope targets, const Ability& ability, int desiredTargetCount, bool bypassAggroCheck) const;
    UnitScope PickBestTargets(AllyTargetingPriority priority, UnitScope targets, int count, bool allowDuplicates) const;
    UnitScope PickBestTargets(EnemyTargetingPriority priority, UnitScope targets, int count, bool allowDuplicates) const;
    /// True, with no targets, for an ability that needs none.
    bool HasValidTargetForAbility(const Ability& ability, std::vector<TargetRef>& bestTargets, bool firstTargetOnly,
                                  bool bypassAggroCheck) const;
    std::vector<TargetRef> GetAdditionalAimTargetsForAbility(const Ability& ability, const ::Unit& caster, Vec3 casterPosition,
                                                             const TargetRef& mainTarget, bool bypassAggroCheck) const;
    std::vector<TargetRef> GetAllAimTargetsForActiveAbility(const ::Unit& caster, const Ability& ability,
                                                            const TargetRef& mainTarget) const;
    bool ValidateCurrentAbilityCommand(const AbilityCommand& abilityCommand) const;

    bool CanExecuteActiveAbility(const Ability* ability) const;
    /// Without targets it chooses its own.
    bool TryExecuteActiveSuperAbility(const AbilityRef& ability, std::vector<TargetRef> targets, bool allowCastInPlace);
    bool TryExecuteAbility(const AbilityRef& ability, bool clearCommands, bool nonInteruptable);
    void DoMoveCommandFromCastEffect(std::optional<Vec3> position, const DashAnimationData* animData, bool fromActiveAbility,
                                     const AbilityData* nextAbilityData, bool reverseMoveAfterwards,
                                     const DashAnimationData* reverseAnimtionData, bool forceInterrupt,
                                     const Ability* sourceAbility);
    /// `offset` is its number among those who got the order together.
    bool OrderToPosition(Vec3 position, int offset, const FocusRef& focus, std::optional<float> waitTime);
    void TeleportToTarget(Vec3 target);

private:
    static constexpr float AT_HOME = 0.1f;  // metres from its place in the formation

    std::vector<AbilityRef> GetAbilitiesForStrategy(AIStrategy strategy) const;
    bool IsDisallowed(const Ability& ability) const;
    void RegisterLastUsedCommand(const std::shared_ptr<UnitCommand>& command);
    void Enqueue(const UnitCommands& commands);
    bool FollowSquadFocus();
    void ReturnToNavMesh();
    UnitCommands TryBuildUnitCommandForStrat(const AIStrategyEntry& entry);
    bool SquadHoldsPlace() const;
    std::shared_ptr<MoveCommand> BuildMoveTo(Vec3 position, int offset) const;
    std::shared_ptr<UnitCommand> BuildRandomMove() const;
    std::shared_ptr<UnitCommand> BuildOptimalRangeMove();
    std::shared_ptr<UnitCommand> BuildAvoidanceMove() const;
    std::shared_ptr<UnitCommand> BuildMoveToNextObjective() const;
    std::shared_ptr<UnitCommand> BuildMoveToSpawnPosition() const;
    std::shared_ptr<UnitCommand> BuildMoveToSquadHome() const;
    UnitCommands BuildAbilityAction(AIStrategy action);
    bool MayUseActiveAbility(AIStrategy action) const;
    FilterableScope<const AbilityRef*> FilterAbilities(AIStrategy action) const;
    bool PassesCoarseTest(const Ability& ability) const;
    int SortByTimeUntilCast(const Ability& x, const Ability& y) const;
    UnitCommands BuildCommandsForAbility(const AbilityRef& ability, AIStrategy action);
    UnitCommands TryBuildFinalCommandStackForAbility(const std::shared_ptr<AbilityCommand>& abilityCommand);

    void SetFocuses(::Unit* attackTarget, ::Unit* positioningTarget);
    void OnHighestThreatChanged(::Unit* unit);
    ::Unit* ChooseAttackTarget() const;
    ::Unit* ChooseInTargetedSquad() const;
    ::Unit* ChoosePositioningTarget(::Unit* attackTarget) const;
    ::Unit* Nearest(TargetAffiliation affiliation) const;
    bool WaitsForMainTank() const;
    UnitScope GetTargetsInRange(const Ability& ability, const ::Unit& caster, Vec3 casterPosition) const;
    UnitScope PickByOverride(UnitScope targets, const AbilityData& data, int count) const;

    void ValidateCurrentMoveState(MoveCommand& moveCommand);
    bool IsMoveBeforeDashNeeded(DashCommand& dash);
    bool IsMoveBeforeAbilityNeeded(MoveCommand& move, const AbilityCommand& command);
    bool IsOwnMoveNeeded(MoveCommand& move);
    bool IsOptimalRangeMoveNeeded(MoveCommand& move);
    bool IsAvoidanceMoveNeeded(const MoveCommand& move);
    void Redirect(MoveCommand& move, Vec3 destination, bool movingToOccupiedLocation);
    void CheckHazardAvoidance();
    void EscapeTells();
    void EscapeHazards();

    bool ChooseActiveAbilityTargets(const Ability& ability, bool allowCastInPlace, std::vector<TargetRef>& targets) const;
    std::optional<UnitCommands> BuildMovesForActiveAbility(const AbilityCommand& command, const ITargetable* aimPoint) const;

    UnitManager* _unitManager = nullptr;
    EncounterManager* _encounterManager = nullptr;
    Ref<::Unit> _currentFocusAttackableTarget, _currentFocusPositioningTarget;
    OrderedMap<AIStrategy, std::vector<AbilityRef>> _prefilteredAbilities;
    std::vector<AbilityRef> _lastUsedAbilities;  // the oldest first
    float _cachedMoveToOptimalRangeStratWeight = 0, _cachedAvoidOtherUtilsStratWeight = 0;
};
