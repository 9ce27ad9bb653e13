#pragma once
#include "model/data/StaticData.h"
#include "model/data/StaticDataReference.h"

/// What a help button opens.
struct HelpBoxData {
    RECORD(HelpBoxData)
    std::string Title;
    std::string Content;
};
DICTIONARY(StringHelpBoxDataDictionary, std::string, HelpBoxData)

/// All tutorials and help texts. There is one.
struct TutorialGlobalsData : StaticData {
    RECORD(TutorialGlobalsData, StaticData)
    std::vector<TutorialDataReference> _tutorials;  // a later one goes first
    std::vector<TutorialDataReference> _firstTimeMessages;
    std::string _leaveGuildTitle;
    std::string _leaveGuildText;
    StringHelpBoxDataDictionary _panelHelpBoxes;
    std::string _privacyPolicyText;
    std::string _eulaText;
    bool _showIntroFight = false;
    bool _showTutorialDungeon = false;
};
