/*
 * Condition results set a due time, and the frame update hands the value to the animators once
 * that time has passed. Each due time is used once, then cleared.
 */
#include "battle/listeners/EncounterParameterAnimatorParameterSetter.h"
#include "engine/base/Time.h"

FIELDS(EncounterParameterAnimatorParameterSetter, _animators, _parameterName, ParameterType, _startDelayMin, _startDelayMax)

void EncounterParameterAnimatorParameterSetter::DoAction(bool conditionMet) {
    _isOn = conditionMet;
    if (conditionMet)
        _startTime = TimeAfterDelay(_startDelayMin, _startDelayMax);
    else if (ParameterType == AnimatorParameterType::Bool)
        _startTime = Time::Now();
}

void EncounterParameterAnimatorParameterSetter::OnFrame() {
    if (Time::Now() <= _startTime)
        return;
    _startTime = NEVER;
    for (const Ref<Animator>& animator : _animators)
        if (animator)
            Apply(*animator);
}

void EncounterParameterAnimatorParameterSetter::Apply(Animator& animator) const {
    switch (ParameterType) {
    // This is the parameter's value when the delay ends, not when the condition was met; 0 if it
    // has gone since.
    case AnimatorParameterType::Float: return animator.SetFloat(_parameterName, float(_oldValue.value_or(0)));
    case AnimatorParameterType::Int: return animator.SetInteger(_parameterName, _oldValue.value_or(0));
    case AnimatorParameterType::Bool: return animator.SetBool(_parameterName, _isOn);
    case AnimatorParameterType::Trigger: return animator.SetTrigger(_parameterName);
    }
}
