/*
 * Names the fields of conversations, their speakers and lines, and of the opening scene's bubbles,
 * in the order of their declarations.
 */
#include "model/story/ConversationData.h"

FIELDS(Speaker, SpeakerId, SpeakerType, SpeakerUnitReference, _role, Filters)
FIELDS(DialogElement, SpeakerId, Dialog, OverrideDuration, Duration, ClearPreviousSpeachBubbles, FaceEmote)
FIELDS(ConversationData, _dialogEvent, _tag, _eventSpeaker, _speakers, _dialog, _battleData, _firstTimeBattle,
       _cancelOtherConversations)
FIELDS(SpeechBubbleNarrative, Dialog, StartTime, LeaderCharacter)
