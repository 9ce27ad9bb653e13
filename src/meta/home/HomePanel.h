#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class CampaignCard;
class ChatHUD;
class Lockable;
class PlayerProfileIconFill;
class PlayerTitle;
class TopBarHUD;
struct CampaignData;
struct FeatureUnlockData;

/// The hub over the home scene: a door to every feature, locked until the player has earned it.
class HomePanel : public Panel {
    OBJECT(HomePanel, Panel)
public:
    void Init() override;
    void UpdateVisuals();

    void OpenCampaignSubMenu();
    void CloseCampaignSubMenu();
    bool CampaignSelectSubPanelOpen() const;

    /// For a developer's key: all open doors are unlocked once more.
    static void TestUnlock();

protected:
    void OnOpen() override;

private:
    struct Door {
        Ref<Lockable> Entrance;
        const FeatureUnlockData* Feature;  // none: never locked
        bool LeadsSomewhere;
        Action Enter;
    };

    std::vector<Door> Doors();
    void OnFeatureUnlock();
    void UpdateDoors();
    void ChangeLockStatus(const FeatureUnlockData* feature, Lockable* button, bool showUnlockAnimations);
    void ExplainLock(const FeatureUnlockData* feature);

    void OnCampaign();
    void OnCampaignCardPressed(CampaignCard* card);
    void OnRecruit();
    Task<> CheckPendingStatus();

    Ref<Lockable> _raidSelect, _pvpArena, _challenges, _dailyDungeon, _cloneTower, _storeButton, _expedition, _manageHeroes;
    Ref<Lockable> _achievements, _ineventory, _news, _mail, _events, _alliances;
    Ref<Button> _recruit, _accountSettings, _tavernBook, _battlePass;
    Ref<TopBarHUD> _topBarHUD;
    Ref<PlayerProfileIconFill> _playerProfileIcon;  // with portrait and level
    Ref<PlayerTitle> _playerTitle;
    Ref<ChatHUD> _chat;
    Ref<Object> _campaignSelectionSubPanel, _campaignSelectionSubPanelContent;
    Ref<Button> _campaignSelectionSubPanelBackButton;
    TemplateOf<CampaignCard> _campaignSelectionCardPrefab;
    std::vector<Color> _campaignSelectionCardTints;

    bool _campaignSelectionOpenLastFrame = false;
    bool _firstTimeOpen = true;
};
