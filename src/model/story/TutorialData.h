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
    UIPanelReference _panelReference = UIPanelReference::GachaShopPanel;
    bool _isNotBusy = false;
    BattleDataReference _battleDataReference;
    bool _mustBeBattleReady = false;
    CurrencyDataReference _currencyDataReference;
    int _currencyAmount = 0;
    std::string _encounterPameterName;
    int _encounterParameterValue = 0;
    int _totalOwnedCharacters = 0;
};

/// Something that is explained to the player in a chat, and when.
struct TutorialData : StaticData, ISpritePreloadable {
    RECORD(TutorialData, StaticData)
    TutorialAlignment _alignment = TutorialAlignment::Center;
    std::vector<TutorialCondition> _conditions;
    std::string _header;
    std::vector<StoryDialogChatDataReference> _storyDialogMessage;
    float _delayseconds = 0;
    bool _onlyShowOnce = false;
    bool _forceHomeStateAndCloseUI = false;
    bool _forceHomeStateAndCloseUIAfterViewed = false;
    bool _allowInCombat = false;
    std::vector<TutorialSpecialCase> _tutorialSpecialCases;
    BattleDataReference _specialCaseBattle;
    std::vector<std::string> _uiElementTags;  // what is highlighted meanwhile
    bool _clearUIElementsOnClick = false;
    BattleDataReference _unlockInTavernBookAfterBattleComplete;
    bool _hideInTavernBook = false;

    void PopulateSpriteAssets(AssetSet&) const override {}
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
