#pragma once
#include "battle/listeners/EncounterParameterConditionalAction.h"
#include "engine/animation/ClipPlayer.h"

/// Plays a clip of the style sheet when its condition is met.
class EncounterParameterPlayAnimationClip final : public EncounterParameterConditionalAction {
    OBJECT(EncounterParameterPlayAnimationClip, EncounterParameterConditionalAction)
protected:
    void DoAction(bool conditionMet) override;
    void OnFrame() override;

private:
    void Play();

    Ref<ClipPlayer> _animation;
    std::string _animationName;
    float _startDelayMin = 0, _startDelayMax = 0;

    float _startTime = NEVER;
};
