#pragma once
#include "model/data/Dictionaries.h"
#include "model/data/StaticData.h"

/// How someone spends the time in the home scene. Times are in seconds, emotes are animations by weight.
struct MacroStateAIData : StaticData {
    RECORD(MacroStateAIData, StaticData)
    float _locationTimeMin = 0;  // at one spot
    float _locationTimeMax = 0;
    float _idleTimeMin = 0;  // between two emotes
    float _idleTimeMax = 0;
    float _totalLifetime = 0;
    StringIntDictionary _animationEmotes;
    StringIntDictionary _onTapEmotes;
    bool _canSpeechBubble = false;
};
