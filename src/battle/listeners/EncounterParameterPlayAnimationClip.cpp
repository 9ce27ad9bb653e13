/*
 * Plays the clip at once when there is no delay, or else from the frame update after a random
 * wait.
 */
#include "battle/listeners/EncounterParameterPlayAnimationClip.h"
#include "engine/base/Time.h"

FIELDS(EncounterParameterPlayAnimationClip, _animation, _animationName, _startDelayMin, _startDelayMax)

void EncounterParameterPlayAnimationClip::DoAction(bool conditionMet) {
    // A condition that fails during the wait cancels the pending start; a clip already playing
    // goes on.
    _startTime = conditionMet && _startDelayMax > 0 ? TimeAfterDelay(_startDelayMin, _startDelayMax) : NEVER;
    if (conditionMet && _startDelayMax <= 0)  // in the battle's very step, since it may move the ground
        Play();
}

void EncounterParameterPlayAnimationClip::OnFrame() {
    if (Time::Now() > _startTime)
        Play();
}

void EncounterParameterPlayAnimationClip::Play() {
    // Cleared first, so that a delayed start plays once and not on every frame.
    _startTime = NEVER;
    _animation->_clip = _animationName;
    _animation->Stop();
    _animation->Play();
}
