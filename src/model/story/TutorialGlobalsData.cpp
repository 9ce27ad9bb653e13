/*
 * Lists the fields of the two tutorial records and marks six of the globals' fields as not being
 * in the JSON.
 */
#include "model/story/TutorialGlobalsData.h"

FIELDS(HelpBoxData, Title, Content)
FIELDS(TutorialGlobalsData, _tutorials, _firstTimeMessages, _leaveGuildTitle, _leaveGuildText, _panelHelpBoxes,
       _privacyPolicyText, _eulaText, _showIntroFight, _showTutorialDungeon)
NOT_IN_JSON(TutorialGlobalsData, _leaveGuildTitle, _leaveGuildText, _privacyPolicyText, _eulaText, _showIntroFight,
            _showTutorialDungeon)
