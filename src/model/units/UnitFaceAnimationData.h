#pragma once
#include "engine/base/Fields.h"

/// One expression: where on the sheets of eyes and mouths its frames lie.
struct UnitFaceAnimationState {
    RECORD(UnitFaceAnimationState)
    std::string Name;
    std::vector<Vec2> EyeFrames;
    std::vector<Vec2> MouthFrames;
    bool UseEmoteSheet = false;
    float Duration = 0;  // 0 and less play the frames once
    float FrameLength = 0;

    bool IsValid() const { return !EyeFrames.empty() && !MouthFrames.empty(); }
};

/// The face of a figure.
struct UnitFaceAnimationData {
    RECORD(UnitFaceAnimationData)
    float _blinkRateMin = 0;
    float _blinkRateMax = 0;
    UnitFaceAnimationState _blinkState;
    UnitFaceAnimationState _defaultState;
    std::vector<UnitFaceAnimationState> _emotes;
};
