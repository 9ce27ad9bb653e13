#pragma once
#include "combat/ai/ICombatInteractable.h"
#include "combat/units/TargetRef.h"
#include <optional>

class Ability;
enum class AIStrategy : int;
struct DashAnimationData;

/// One order to one unit, used once: queued by its strategy driver and carried out by the state that suits it.
struct UnitCommand {
    AIStrategy Strategy{};    // the action of the profile that it came from
    bool IsComplete = false;  // whether it went well or not
    bool IsCanceled = false;
    bool FromPlayerSquadOrder = false;  // the unit's own judgement leaves it alone
    bool FromActiveAbility = false;

    virtual ~UnitCommand() = default;
    void MarkComplete() { IsComplete = true; }
    void MarkCanceled(const Unit& unit);
    virtual std::string ToString() const = 0;
};

/// Nothing for a command of another kind, or for none.
template <class Kind> Kind* CommandAs(const std::shared_ptr<UnitCommand>& command) {
    UnitCommand* it = command.get();
    return it && typeid(*it) == typeid(Kind) ? static_cast<Kind*>(it) : nullptr;
}

using UnitCommands = std::vector<std::shared_ptr<UnitCommand>>;

struct AbilityCommand final : UnitCommand {
    explicit AbilityCommand(std::shared_ptr<::Ability> ability);
    AbilityCommand(std::shared_ptr<::Ability> ability, std::vector<TargetRef> targets);

    std::shared_ptr<::Ability> Ability;
    bool RequiresTargets = false;
    std::vector<TargetRef> Targets;  // the best first
    std::vector<TargetRef> TargetsHit;

    void SetTargets(std::vector<TargetRef> targets);
    TargetRef Target() const { return Targets.empty() ? nullptr : Targets.front(); }
    float RequiredRange() const;
    bool BackupToMaxRange() const;
    bool RequireLineOfSight() const;
    std::string ToString() const override { return "AbilityCommand"; }
};

struct MoveCommand final : UnitCommand {
    Vec3 TargetDestination{0};
    float AcceptableDistanceToDestination = 0.04f;
    bool CheckDestinationOccupiedOnUpdate = true;  // gives up when somebody of its side stands or walks there
    FocusRef InformOnComplete;
    std::vector<Ref<Unit>> AvoidingUnits;
    bool CanBeInterrupted = true;
    bool MovingToMoreOptimalRange = false;  // backs away, and keeps facing its target
    Vec3 DestinationCenterOrigin{0};        // what the player pointed at, before the squad was spread round it
    bool FailedToPath = false;

    std::string ToString() const override { return "MoveCommand"; }
};

struct DashCommand final : UnitCommand {
    explicit DashCommand(Vec3 destination = Vec3(0), const DashAnimationData* animation = nullptr)
        : TargetDestination(destination)
        , AnimationData(animation) {}

    Vec3 TargetDestination;
    const DashAnimationData* AnimationData;  // none for the usual dash
    float DashRange = 0;

    std::string ToString() const override { return "DashCommand"; }
};

struct WaitCommand final : UnitCommand {
    std::optional<float> SecondsToWait;
    bool CanBeInterupted = true;

    std::string ToString() const override;
};
