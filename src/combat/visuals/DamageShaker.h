#pragma once
#include "engine/base/Color.h"
#include "engine/base/Curve.h"
#include "engine/scene/Component.h"

class MaterialColorBoost;
class StatEffect;
class Unit;

/// Shakes and flashes its widget when a unit's hit points change. It goes by real time, so also in a pause.
class DamageShaker : public Component {
    OBJECT(DamageShaker, Component)
public:
    std::vector<Ref<MaterialColorBoost>> _colorBoosts;  // or else one on its own widget
    Gradient _damageGradient{{{0, {1, 1, 1, 0.7f}}, {0.3f, {1, 0.25f, 0.2f, 0.45f}}, {1, {1, 0.25f, 0.2f, 0}}}};
    Gradient _healGradient{{{0, {0.6f, 1, 0.6f, 0}}, {0.25f, {0.6f, 1, 0.6f, 0.45f}}, {1, {0.6f, 1, 0.6f, 0}}}};
    Curve _damageShakeAmplitudeOverTime = Curve::Linear(0, 6, 1, 0), _critShakeAmplitudeOverTime = Curve::Linear(0, 11, 1, 0);
    float _damageShakeFrequency = 70;                                            // radians a second
    float _damageDuration = 0.25f, _healDuration = 0.45f, _critDuration = 0.4f;  // seconds
    Vec2 _shakeDirection{1, 0}, _critShakeDirection{1, 0};

    void Init(Unit* unit);
    void ClearUnit();
    /// Stands still, in its own colours.
    void ResetState();

protected:
    void OnCreated() override;
    void OnEnabled() override { ResetState(); }
    void OnDisabled() override { ResetState(); }

private:
    void OnHitPointsChanged(const StatEffect& effect, float amount);
    /// Without a curve it only flashes.
    Task<> Play(float duration, const Gradient* colors, const Curve* amplitude, Vec2 reach);
    void MoveBy(Vec2 shift) const;

    Routine _routine;
    float _phaseShift = 0;
    Ref<Unit> _unit;
    std::vector<Color> _originalColors;  // one for each boost
};
