#pragma once
#include "combat/units/Unit.h"

/// Lets the rules of abilities measure an area from where nobody stands.
class DummyCaster final : public ICaster {
public:
    Vec3 Position() const override { return _position; }
    Vec3 Forward() const override { return _forward; }
    Unit* Source() const override { return UnitOrRemains(_source); }
    const std::vector<Ref<Unit>>* PreviousTargets() const override { return &_previousTargets; }
    float Scale() const override { return _scale; }

    void SetPosition(Vec3 position) { _position = position; }
    void SetForward(Vec3 forward) { _forward = forward; }
    void SetSource(Unit* source) { _source = source; }
    void SetPreviousTargets(std::vector<Ref<Unit>> targets) { _previousTargets = std::move(targets); }
    void SetScale(float scale) { _scale = scale; }

private:
    Vec3 _position{0}, _forward{0};
    Ref<Unit> _source;
    std::vector<Ref<Unit>> _previousTargets;
    float _scale = 0;
};
