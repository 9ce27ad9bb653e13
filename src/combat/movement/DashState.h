#pragma once
#include "combat/movement/UnitState.h"
#include "engine/base/Math.h"

class EffectContextStatTracker;
class Object;
struct AbilityPayload;
struct DashAnimationData;
struct DashCommand;

/// A unit is carried along a straight line in a given time: a leap, a charge, a hop back or a teleport, perhaps with payloads.
class DashState final : public UnitState {
public:
    void EnterDashState(std::shared_ptr<DashCommand> command);
    void Enter() override;
    void Update() override;
    void Exit() override;
    bool CanBeInterrupted(InterruptSource) const override { return false; }

    const std::shared_ptr<DashCommand>& Command() const { return _command; }

private:
    void StartVisuals();
    void MoveAlong(float progress);
    void UpdateTicks();
    void Tick();
    void PlayFXForPayload(const AbilityPayload& payload) const;
    void ApplyEffects(const std::vector<AbilityPayload>& payloads, bool applyAlongPreviousPath);
    void Finsh();

    std::shared_ptr<DashCommand> _command;
    const DashAnimationData* _animationData = nullptr;
    std::shared_ptr<EffectContextStatTracker> _effectContextStatTracker;
    std::vector<Vec3> _previousPositions;  // of its ticks
    Ref<Object> _trailFx;
    Vec3 _startingPos{0}, _moveDirection{0}, _lastTickPos{0};
    float _distance = 0, _time = 0, _lastTickTime = 0;
    int _randomSeed = 0;
    bool _hasArrived = false;
};
