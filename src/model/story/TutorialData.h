#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/data/StaticDataReference.h"
#include "model/story/UIPanelReference.h"

ENUM(TutorialConditionType, BattleNextAvailable, CurrencyCheck, PanelOpen, EncounterParameter, TotalOwnedCharacters,
     BattleCompleted, CampaignSelectOpen)
ENUM(TutorialSpecialCase, KeepManageCharactersPanelLocked = 1, ScrollToBattle, NoWindow)
ENUM(TutorialAlignment, Center, Left, Right)

/// Each type reads its own fields. Amounts must be met exactly.
struct TutorialCondition {
    RECORD(TutorialCondition)
    TutorialConditionType _tutorialConditionType = TutorialConditionType::BattleNextAvailable;
    UIPanelReference _panelReference = UIPanelReference::GachaShopPanel;  // PanelOpen
    bool _isNotBusy = false;                       // PanelOpen: and not while something moves or waits there
    BattleDataReference _battleDataReference;      // BattleNextAvailable, BattleCompleted
    bool _mustBeBattleReady = false;               // BattleNextAvailable: if the player's heroes may go
    CurrencyDataReference _currencyDataReference;  // CurrencyCheck
    int _currencyAmount = 0;
    std::string _encounterPameterName;  // EncounterParameter
    int _encounterParameterValue = 0;
    int _totalOwnedCharacters = 0;  // TotalOwnedCharacters
};

/// Something that is explained to the player in a chat, and when.
struct TutorialData : StaticData, ISpritePreloadable {
    RECORD(TutorialData, StaticData)
    TutorialAlignment _alignment = TutorialAlignment::Center;
    std::vector<TutorialCondition> _conditions;  // all must hold; of several tutorials the last one of the list comes
    std::string _header;
    std::vector<StoryDialogChatDataReference> _storyDialogMessage;
    float _delayseconds = 0;                            // seconds before its window opens
    bool _onlyShowOnce = false;                         // else whenever its conditions hold
    bool _forceHomeStateAndCloseUI = false;             // leads home first
    bool _forceHomeStateAndCloseUIAfterViewed = false;  // leads home after it was read
    bool _allowInCombat = false;
    std::vector<TutorialSpecialCase> _tutorialSpecialCases;
    BattleDataReference _specialCaseBattle;                      // ScrollToBattle
    std::vector<std::string> _uiElementTags;                     // what is highlighted meanwhile
    bool _clearUIElementsOnClick = false;                        // until one of them is pressed
    BattleDataReference _unlockInTavernBookAfterBattleComplete;  // none: it is there from the start
    bool _hideInTavernBook = false;

    void PopulateSpriteAssets(AssetSet&) const override {}
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
