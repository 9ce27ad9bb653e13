/*
 * Tints and shakes its owner when the hit points of a unit change. Init ties it to the unit's
 * signal, and each change then stops the effect that is running, restores the resting state and
 * starts Play anew. Play sets colours and shift frame by frame and restores them at its end.
 */
#include "combat/visuals/DamageShaker.h"
#include "assets/visuals/MaterialColorBoost.h"
#include "combat/effects/StatEffect.h"
#include "combat/units/Unit.h"
#include "engine/base/Random.h"
#include "engine/canvas/Widget.h"
#include "engine/scene/Object.h"

FIELDS(DamageShaker, _colorBoosts, _damageGradient, _healGradient, _damageShakeAmplitudeOverTime, _damageShakeFrequency,
       _damageDuration, _healDuration, _critShakeAmplitudeOverTime, _critDuration, _shakeDirection, _critShakeDirection)

static constexpr float FULL_SHAKE_SHARE = 0.05f;  // of the most hit points

void DamageShaker::OnCreated() {
    if (_colorBoosts.empty())
        _colorBoosts.emplace_back(Owner().GetOrAdd<MaterialColorBoost>());
    // Index for index with _colorBoosts; ResetState relies on that to give the colours back.
    for (const Ref<MaterialColorBoost>& boost : _colorBoosts)
        _originalColors.push_back(boost->Color());
}

void DamageShaker::Init(Unit* unit) {
    // Lets go of the former unit, so a second Init doesn't leave two listeners.
    ClearUnit();
    _unit = unit;
    unit->OnRecieveHpStatEffect.AddListener(this, &DamageShaker::OnHitPointsChanged);
    // A random phase between -180 and 180 degrees keeps several shakers hit together from swinging
    // in step.
    _phaseShift = glm::radians(float(Random::Cosmetic().NextDouble()) * 360 - 180);
}

void DamageShaker::ClearUnit() {
    if (_unit)
        _unit->OnRecieveHpStatEffect.RemoveListener(this, &DamageShaker::OnHitPointsChanged);
    _unit = nullptr;
}

void DamageShaker::ResetState() {
    _routine.Stop();
    MoveBy({0, 0});
    for (size_t i = 0; i < _originalColors.size(); i++)
        if (_colorBoosts[i])
            _colorBoosts[i]->SetColor(_originalColors[i]);
}

void DamageShaker::OnHitPointsChanged(const StatEffect& effect, float amount) {
    if (!ActiveAndEnabled())
        return;
    // Also runs for an amount of 0, which then starts nothing new.
    ResetState();
    if (amount > 0)
        _routine = StartRoutine(Play(_healDuration, &_healGradient, nullptr, {0, 0}));
    else if (amount < 0 && effect.IsCrit)
        _routine = StartRoutine(Play(_critDuration, &_damageGradient, &_critShakeAmplitudeOverTime, _critShakeDirection));
    else if (amount < 0) {
        // A loss of 25 out of 1000 is 0.025, half of the full share, so the shake has half its
        // reach; from 50 on it is full. Critical hits skip this scaling.
        const float potency = std::min(1.f, -amount / float(_unit->HitPointsStat()->Max()) / FULL_SHAKE_SHARE);
        _routine =
            StartRoutine(Play(_damageDuration, &_damageGradient, &_damageShakeAmplitudeOverTime, _shakeDirection * potency));
    }
}

Task<> DamageShaker::Play(float duration, const Gradient* colors, const Curve* amplitude, Vec2 reach) {
    // Unscaled time keeps the effect at its own pace when the game is slowed. A duration of 0
    // skips the loop, so nothing is divided by it.
    for (float time = 0; time < duration; time += Time::UnscaledDelta()) {
        const float share = time / duration;
        for (const Ref<MaterialColorBoost>& boost : _colorBoosts)
            boost->SetColor(colors->Evaluate(share));
        if (amplitude)
            MoveBy(reach * float(std::sin(Time::Unscaled() * _damageShakeFrequency + _phaseShift)) * amplitude->Evaluate(share));
        co_await NextFrame();
    }
    ResetState();
}

void DamageShaker::MoveBy(Vec2 shift) const {
    // The shift replaces the last one rather than adding to it, so {0, 0} means rest. Without a
    // widget there is no shake, just the tint.
    if (auto* widget = Owner().Get<Widget>())
        widget->SetMotion(1, 1, shift);
}
