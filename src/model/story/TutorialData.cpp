/*
 * Names the fields of tutorials and their conditions, and keeps the highlighted elements and their
 * click setting out of the JSON.
 */
#include "model/story/TutorialData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(TutorialCondition, _tutorialConditionType, _panelReference, _isNotBusy, _battleDataReference, _mustBeBattleReady,
       _currencyDataReference, _currencyAmount, _encounterPameterName, _encounterParameterValue, _totalOwnedCharacters)
FIELDS(TutorialData, _alignment, _conditions, _header, _storyDialogMessage, _delayseconds, _onlyShowOnce,
       _forceHomeStateAndCloseUI, _forceHomeStateAndCloseUIAfterViewed, _allowInCombat, _tutorialSpecialCases, _specialCaseBattle,
       _uiElementTags, _clearUIElementsOnClick, _unlockInTavernBookAfterBattleComplete, _hideInTavernBook)
NOT_IN_JSON(TutorialData, _uiElementTags, _clearUIElementsOnClick)

std::string_view TutorialData::GetPreferedSpriteSheet(const AssetReference&) const {
    // The asset makes no difference: the default sheet is given for each. PopulateSpriteAssets
    // adds nothing for a tutorial.
    return PreloadableUtility::KEY_SPRITE_SHEET_DEFAULT;
}
