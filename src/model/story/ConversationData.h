#pragma once
#include "model/abilities/TargetingFilter.h"
#include "model/battle/DialogEvent.h"
#include "model/data/StaticData.h"

ENUM(SpeakerType, Anyone, UnitData, Role)

/// A part in a conversation, and which units may speak it.
struct Speaker {
    RECORD(Speaker)
    std::string SpeakerId;
    ::SpeakerType SpeakerType = ::SpeakerType::Anyone;
    UnitDataReference SpeakerUnitReference;
    ClassRoleType _role = ClassRoleType::Tank;
    std::vector<TargetingFilter> Filters;
};

/// A line. Without a text it is a pause.
struct DialogElement {
    RECORD(DialogElement)
    std::string SpeakerId;
    std::string Dialog;
    bool OverrideDuration = false;
    float Duration = 0;
    bool ClearPreviousSpeachBubbles = true;
    std::string FaceEmote;
};

/// What units say to one another in speech bubbles, and when.
struct ConversationData : StaticData {
    RECORD(ConversationData, StaticData)
    DialogEvent _dialogEvent = DialogEvent::None;
    std::string _tag;
    Speaker _eventSpeaker;  // the unit that caused the event
    std::vector<Speaker> _speakers;
    std::vector<DialogElement> _dialog;
    BattleDataReference _battleData;
    bool _firstTimeBattle = false;
    bool _cancelOtherConversations = false;
};

/// A line of the scene that opens the game.
struct SpeechBubbleNarrative {
    RECORD(SpeechBubbleNarrative)
    std::string Dialog;
    float StartTime = 0;
    bool LeaderCharacter = false;  // or else another of the player's units says it
};
