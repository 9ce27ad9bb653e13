/*
 * Lists the fields that describe someone's behaviour in the home scene.
 */
#include "model/units/MacroStateAIData.h"

FIELDS(MacroStateAIData, _locationTimeMin, _locationTimeMax, _idleTimeMin, _idleTimeMax, _totalLifetime, _animationEmotes,
       _onTapEmotes, _canSpeechBubble)
