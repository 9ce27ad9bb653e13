#pragma once
#include "combat/movement/UnitState.h"
#include "engine/base/Math.h"

struct PushpullAnimationData;

/// A unit slides away from something or towards it, as far as there is ground, and then takes a moment to recover.
class PushpullState final : public UnitState {
public:
    void EnterPushPullState(const PushpullAnimationData& data, Vec3 sourcePosition, float sourceRadius);
    void Enter() override;
    void Update() override;
    bool CanBeInterrupted(InterruptSource source) const override { return source == InterruptSource::Stun; }

    Vec3 Source() const { return _sourcePosition; }
    Vec3 Destination() const { return _destinationPos; }
    Vec3 Start() const { return _startPosition; }

private:
    Vec3 GetOffset();
    void Slide();

    const PushpullAnimationData* _pushPullData = nullptr;
    Vec3 _sourcePosition{0}, _destinationPos{0}, _startPosition{0};
    float _sourceRadius = 0, _time = 0;
    bool _reachedDestination = false;
};
