#include "battle/listeners/EncounterParameterPlayAnimationClip.h"
#include "engine/base/Time.h"

FIELDS(EncounterParameterPlayAnimationClip, _animation, _animationName, _startDelayMin, _startDelayMax)

void EncounterParameterPlayAnimationClip::DoAction(bool conditionMet) {
    _startTime = conditionMet ? TimeAfterDelay(_startDelayMin, _startDelayMax) : NEVER;
}

void EncounterParameterPlayAnimationClip::OnFrame() {
    if (Time::Now() <= _startTime)
        return;
    _startTime = NEVER;
    _animation->_clip = _animationName;
    _animation->Stop();
    _animation->Play();
}
