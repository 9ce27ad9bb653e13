/*
 * Splits the work between a condition callback, which schedules, and a frame callback, which
 * applies the result to all listed animators. The base class supplies the parameter's last value
 * for the numeric types.
 */
#pragma once
#include "battle/listeners/EncounterParameterConditionalAction.h"
#include "engine/animation/Animator.h"

ENUM(AnimatorParameterType, Float, Int, Bool, Trigger)

/// Hands the parameter, or whether its condition is met, to animators.
class EncounterParameterAnimatorParameterSetter final : public EncounterParameterConditionalAction {
    OBJECT(EncounterParameterAnimatorParameterSetter, EncounterParameterConditionalAction)
protected:
    void DoAction(bool conditionMet) override;
    void OnFrame() override;

private:
    void Apply(Animator& animator) const;

    std::vector<Ref<Animator>> _animators;
    std::string _parameterName;
    AnimatorParameterType ParameterType = AnimatorParameterType::Float;
    float _startDelayMin = 0, _startDelayMax = 0;

    // When the animators are due; NEVER while nothing is pending.
    float _startTime = NEVER;
    // The latest condition result, read when a Bool is applied.
    bool _isOn = false;
};
