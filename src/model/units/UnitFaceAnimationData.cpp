#include "model/units/UnitFaceAnimationData.h"

FIELDS(UnitFaceAnimationState, Name, EyeFrames, MouthFrames, UseEmoteSheet, Duration, FrameLength)
FIELDS(UnitFaceAnimationData, _blinkRateMin, _blinkRateMax, _blinkState, _defaultState, _emotes)
