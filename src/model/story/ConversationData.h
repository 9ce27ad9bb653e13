#pragma once
#include "model/abilities/TargetingFilter.h"
#include "model/battle/DialogEvent.h"
#include "model/data/StaticData.h"

ENUM(SpeakerType, Anyone, UnitData, Role)

/// A part in a conversation, and which units may speak it.
struct Speaker {
    RECORD(Speaker)
    std::string SpeakerId;  // by which the lines name him
    ::SpeakerType SpeakerType = ::SpeakerType::Anyone;
    UnitDataReference SpeakerUnitReference;     // UnitData
    ClassRoleType _role = ClassRoleType::Tank;  // Role
    std::vector<TargetingFilter> Filters;       // all must pass; seen from the unit that caused the event
};

/// A line. Without a text it is a pause.
struct DialogElement {
    RECORD(DialogElement)
    std::string SpeakerId;
    std::string Dialog;
    bool OverrideDuration = false;           // else it lasts as long as its text needs
    float Duration = 0;                      // seconds, with OverrideDuration
    bool ClearPreviousSpeachBubbles = true;  // off: the line before is still read
    std::string FaceEmote;                   // a motion or a face of the speaker's
};

/// What units say to one another in speech bubbles, and when.
struct ConversationData : StaticData {
    RECORD(ConversationData, StaticData)
    DialogEvent _dialogEvent = DialogEvent::None;  // any that fits may be drawn when this happens
    std::string _tag;                              // by which encounters and effects ask for it
    Speaker _eventSpeaker;                         // the unit that caused the event
    std::vector<Speaker> _speakers;                // without a unit for each of them it isn't held
    std::vector<DialogElement> _dialog;
    BattleDataReference _battleData;         // only there, and once in a battle; none: anywhere
    bool _firstTimeBattle = false;           // until that battle is won, such go before all others
    bool _cancelOtherConversations = false;  // else it isn't held while another one is
};

/// A line of the scene that opens the game.
struct SpeechBubbleNarrative {
    RECORD(SpeechBubbleNarrative)
    std::string Dialog;
    float StartTime = 0;
    bool LeaderCharacter = false;  // or else another of the player's units says it
};
