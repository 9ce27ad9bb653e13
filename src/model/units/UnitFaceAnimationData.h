#pragma once
#include "engine/base/Fields.h"

/// One expression. A face has forms in place of sheets, so its frames say what these do; between two they glide.
/// Eyes: how far they are open (0 to 1, wide above), and the brows (-1 angry, 1 worried). Mouth: the smile (1 as made, below 0 it
/// hangs), and how far it is open (1, wide above; at -1 it is drawn to one side, and a brow goes up).
struct UnitFaceAnimationState {
    RECORD(UnitFaceAnimationState)
    std::string Name;
    std::vector<Vec2> EyeFrames;
    std::vector<Vec2> MouthFrames;
    bool UseEmoteSheet = false;  // arcs in place of eyes: 1 laughs, -1 sleeps
    float Duration = 0;          // 0 and less play the frames once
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
