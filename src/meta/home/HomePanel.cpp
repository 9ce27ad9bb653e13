#include "meta/home/HomePanel.h"
#include "account/AccountManager.h"
#include "assets/ClientStaticDataManager.h"
#include "meta/home/CampaignCard.h"
#include "meta/home/LockNotice.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/alliance/Alliance.h"
#include "model/campaign/CampaignUtility.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "model/story/TutorialData.h"
#include "realtime/ChatHUD.h"
#include "services/DebugMember.h"
#include "tutorials/TutorialManager.h"
#include "tutorials/TutorialUtility.h"
#include "ui/bars/TopBarHUD.h"
#include "ui/boxes/ErrorStingerPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/Lockable.h"
#include "ui/controls/PlayerProfileIconFill.h"
#include "ui/controls/PlayerTitle.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

FIELDS(HomePanel, _raidSelect, _pvpArena, _challenges, _dailyDungeon, _cloneTower, _recruit, _storeButton, _expedition,
       _manageHeroes, _achievements, _ineventory, _news, _mail, _events, _alliances, _accountSettings, _topBarHUD,
       _playerProfileIcon, _playerTitle, _chat, _tavernBook, _battlePass, _campaignSelectionSubPanel,
       _campaignSelectionSubPanelBackButton, _campaignSelectionSubPanelContent, _campaignSelectionCardPrefab,
       _campaignSelectionCardTints)
DEBUG_MEMBER(HomePanel::TestUnlock, DebugKeyPressAttribute{Key::LeftShift, Key::R})

std::vector<HomePanel::Door> HomePanel::Doors() {
    const FeatureUnlockGlobalsData& features = *_staticDataManager->Get<FeatureUnlockGlobalsData>();
    auto to = [](Ref<Lockable> entrance, const FeatureUnlockData* feature, const Screens::Way<>& way) {
        return Door{entrance, feature, way.IsBuilt(), std::cref(way)};
    };
    return {
        to(_pvpArena, features._pvpArena, Screens::PvP),
        {_raidSelect, features._dungeons, true, [this] { OnCampaign(); }},
        to(_challenges, features._challenges, Screens::Challenges),
        to(_expedition, features._expeditions, Screens::Expeditions),
        to(_manageHeroes, features._manageCharactersPanel, Screens::ManageCharacters),
        to(_storeButton, features._itemShop, Screens::Store),
        to(_dailyDungeon, features._dailyDungeon, Screens::DailyDungeon),
        to(_cloneTower, features._cloneTower, Screens::CloneTower),
        {_achievements, features._achievements, Screens::Achievements.IsBuilt(),
         [] { Screens::Achievements(AchievementCategory::Daily); }},
        to(_events, features._events, Screens::Events),
        {_alliances, features._alliances, Screens::AllianceSearch.IsBuilt(), [this] { Start(CheckPendingStatus()); }},
        to(_news, features._news, Screens::News),
        to(_ineventory, features._inventory, Screens::Inventory),
        to(_mail, nullptr, Screens::Mail),
    };
}

void HomePanel::Init() {
    Panel::Init();
    for (const Door& door : Doors()) {
        door.Entrance->Button()->OnClick.AddListener(this, door.Enter);
        door.Entrance->LockButton()->OnClick.AddListener(this, [this, feature = door.Feature] { ExplainLock(feature); });
    }
    _recruit->OnClick.AddListener(this, &HomePanel::OnRecruit);
    _accountSettings->OnClick.AddListener(this, std::cref(Screens::Account));
    _tavernBook->OnClick.AddListener(this, std::cref(Screens::TavernBook));
    _battlePass->OnClick.AddListener(this, std::cref(Screens::BattlePass));
    _campaignSelectionSubPanelBackButton->OnClick.AddListener(this, &HomePanel::CloseCampaignSubMenu);

    _accountManager->OnFeatureUnlock.AddListener(this, &HomePanel::OnFeatureUnlock);
    _accountManager->OnUserInfoUpdated.AddListener(this, &HomePanel::OnFeatureUnlock);
    _accountManager->OnUserAccountUpdated.AddListener(this, &HomePanel::OnFeatureUnlock);
    _accountManager->OnUserAccountAnythingUpdated.AddListener(_playerProfileIcon.Get(), &PlayerProfileIconFill::Init);
    _topBarHUD->Init(_accountManager, _staticDataManager);
    _chat->Init();

    OnPanelClose.AddListener(_animator.Get(), &Animator::Finish);  // the yard behind it is gone at once
    UpdateVisuals();  // before anything wakes: the badges of hidden buttons needn't ask
}

void HomePanel::OnOpen() {
    Panel::OnOpen();
    UpdateVisuals();
    _firstTimeOpen = false;
}

void HomePanel::OnFeatureUnlock() {
    if (State() == PanelState::Open)
        UpdateVisuals();
}

void HomePanel::UpdateVisuals() {
    const UserAccount& account = *_accountManager->UserAccount();
    UpdateDoors();
    if (!_raidSelect->IsLocked())
        _raidSelect->Setlocked(account.UnlockedCharacters().empty(), "");

    const FeatureUnlockData* achievements = _staticDataManager->Get<FeatureUnlockGlobalsData>()->_achievements;
    _tavernBook->SetActive(Screens::TavernBook.IsBuilt() && _accountManager->IsFeatureUnlocked(achievements));
    _battlePass->SetActive(Screens::BattlePass.IsBuilt() &&
                           ScheduledEventUtility::GetActiveEventByLabel(account, ScheduledEventLabel::BattlePass));
    _recruit->SetActive(Screens::Recruit.IsBuilt());
    _accountSettings->SetActive(Screens::Account.IsBuilt());

    _playerProfileIcon->Init();
    _playerTitle->SetTitle(account.UserInfo->UserTitle);
    _topBarHUD->RedrawAll();
}

void HomePanel::UpdateDoors() {
    bool showUnlockAnimations = !_firstTimeOpen;
    if (showUnlockAnimations && !_uiManager->IsHudVisible()) {
        _uiManager->OnHudVisible.AddListenerOneShot(this, &HomePanel::OnFeatureUnlock);
        showUnlockAnimations = false;
    }
    for (const Door& door : Doors()) {
        bool earned = !door.Feature || _accountManager->IsFeatureUnlocked(door.Feature);
        door.Entrance->SetActive(door.LeadsSomewhere || !earned);
        if (door.Feature)
            ChangeLockStatus(door.Feature, door.Entrance.Get(), showUnlockAnimations);
    }
}

void HomePanel::ChangeLockStatus(const FeatureUnlockData* feature, Lockable* button, bool showUnlockAnimations) {
    bool locked = !_accountManager->IsFeatureUnlocked(feature);
    if (!_firstTimeOpen && !showUnlockAnimations && !locked)
        locked = button->IsLocked();  // stays as it is until the player can watch it open
    if (button == _manageHeroes.Get() &&
        TutorialUtility::Has(TutorialUtility::Available(), TutorialSpecialCase::KeepManageCharactersPanelLocked))
        locked = true;
    if (locked || !showUnlockAnimations)
        button->Setlocked(locked, "");
    else if (button->IsLocked())
        button->PlayUnlockAnimation();
}

void HomePanel::TestUnlock() {
    auto* home = ServiceLocator::Get<UIManager>()->Get<HomePanel>();
    if (home->State() != PanelState::Open)
        return;
    for (const Door& door : home->Doors())
        if (!door.Entrance->IsLocked()) {
            door.Entrance->Setlocked(true, "");
            door.Entrance->PlayUnlockAnimation();
        }
}

void HomePanel::ExplainLock(const FeatureUnlockData* feature) {
    if (!_accountManager->IsFeatureUnlocked(feature))
        LockNotice::Show(feature);
    else if (_accountManager->UserAccount()->UnlockedCharacters().empty())
        ErrorStingerPanel::Show("Your guild needs a hero first.");
}

void HomePanel::OnCampaign() {
    const GlobalsData& globals = *_staticDataManager->Globals();
    const UserAccount& account = *_accountManager->UserAccount();
    if (CampaignUtility::IsCampaignUnlocked(account, globals._modCampaignMagic) ||
        CampaignUtility::IsCampaignUnlocked(account, globals._weaponQuestCampaign))
        OpenCampaignSubMenu();
    else
        Screens::CampaignMap(globals._mainCampaign);
}

void HomePanel::OpenCampaignSubMenu() {
    const GlobalsData& globals = *_staticDataManager->Globals();
    const std::pair<const CampaignData*, BadgeQuery> campaigns[] = {
        {globals._mainCampaign, BadgeQuery::CampaignPanelStoryProgress},
        {globals._mainCampaignHard, BadgeQuery::CampaignPanelStoryHardProgress},
        {globals._modCampaignMagic, BadgeQuery::CampaignPanelModMagicProgress},
        {globals._modCampaignPhysical, BadgeQuery::CampaignPanelModPhysicalProgress},
        {globals._weaponQuestCampaign, BadgeQuery::WeaponQuestAvailable},
        {globals._epicCharactersCampaign, BadgeQuery::CampaignPanelEpicCharacterPorogress}};

    _campaignSelectionSubPanelContent->DestroyChildren();
    std::vector<Ref<CampaignCard>> closed;
    for (size_t i = 0; i < std::size(campaigns); i++) {
        const auto& [campaign, badge] = campaigns[i];
        Ref<CampaignCard> card = _campaignSelectionCardPrefab.Instantiate(_campaignSelectionSubPanelContent.Get());
        card->Initialise(campaign, {badge});
        card->SetTint(_campaignSelectionCardTints.at(i));
        card->OnSelected.AddListener(this, &HomePanel::OnCampaignCardPressed);
        if (!CampaignUtility::IsCampaignUnlocked(*_accountManager->UserAccount(), campaign))
            closed.push_back(card);
    }
    for (const auto& card : closed)
        card->MoveToLast();

    if (_animator->ActiveAndEnabled())
        _animator->SetBool("campaign", true);
    _campaignSelectionOpenLastFrame = true;
    if (auto* tutorialManager = ServiceLocator::Get<TutorialManager>())
        tutorialManager->OnCampaignSelectOpen();
}

void HomePanel::CloseCampaignSubMenu() {
    _animator->SetBool("campaign", false);
    _campaignSelectionSubPanelContent->DestroyChildren();
    _campaignSelectionOpenLastFrame = false;
}

bool HomePanel::CampaignSelectSubPanelOpen() const {
    return _campaignSelectionOpenLastFrame || _campaignSelectionSubPanel->ActiveInHierarchy() ||
           (_animator->ActiveAndEnabled() && _animator->GetBool("campaign"));
}

void HomePanel::OnCampaignCardPressed(CampaignCard* card) {
    const CampaignData* campaign = card->CampaignToGoTo();
    CloseCampaignSubMenu();
    Screens::CampaignMap(campaign);
}

void HomePanel::OnRecruit() {
    const UserAccount& account = *_accountManager->UserAccount();
    auto offersSomeone = [&](const StoreCatalogData* catalog) {
        return StoreUtility::AnyAvailableEntry(
            catalog, account, [&](const StoreEntryData& entry) { return StoreUtility::ShouldShowStoreCard(&entry, account); });
    };
    if (_raidSelect->IsLocked() ||
        std::ranges::none_of(_staticDataManager->Get<StoreGlobalsData>()->_gachaStoreTabs, offersSomeone))
        MessageBoxPanel::ShowMessageBox("Notice", "Nothing to recruit! Play more campaign battles!");
    else
        Screens::Recruit();
}

/// To the hall or to the search. A request to join may have been accepted meanwhile.
Task<> HomePanel::CheckPendingStatus() {
    const AllianceMemberInfo* member = _accountManager->AllianceMemberInfo();
    if (member && member->GroupUserInfo.state == int(AllianceRole::PendingRequest)) {
        WaitingGuard waiting;
        co_await _accountManager->GetAlliance(true);
        if (_accountManager->IsInAlliance())
            co_await _accountManager->RefreshAccount();  // since when, for the cooldown
    }
    if (_accountManager->IsInAlliance())
        Screens::AllianceHall();
    else
        Screens::AllianceSearch();
}
