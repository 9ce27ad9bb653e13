/*
 * Shows an event whose quests are grouped by day, with a tab for each day, a list of the chosen
 * day's unlocked quests and a bar towards the featured achievement. Setup must come first, since
 * the drawing reads _eventData; it builds the tabs in SetupSideTabs, which ends in
 * UpdateAchievements, and that redraws the list, bar, tab counts and speech. Choosing another tab
 * or an achievement update runs only UpdateAchievements, while a new day goes through
 * SetupSideTabs again so that locks can change. _currentSelectedDay links the tabs to the list.
 */
#include "meta/events/DailyAchievementEventPanel.h"
#include "account/PlayerAccount.h"
#include "assets/ClientStaticDataManager.h"
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "meta/achievements/AchievementItem.h"
#include "meta/events/DailyAchievementEventSideTab.h"
#include "meta/events/EventQuests.h"
#include "model/account/AchievementInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/loot/LootUtility.h"
#include "model/units/UnitData.h"
#include "rewards/RewardDetailsPanel.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/Breadcrumb.h"
#include "ui/FillRows.h"
#include "ui/goals/AchievementProgress.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/IfThere.h"
#include "ui/Reopen.h"
#include "ui/Screens.h"

FIELDS(DailyAchievementEventPanel, _closeButton, _panelTitle, _eventDescription, _eventCompletedText, _eventProgressSlider,
       _eventProgressNumbers, _eventCompleteRewardButton, _featuredAchievementAcceptRewardButton, _eventTimer, _background,
       _eventCharacterImage, _finalRewardImage, _characterSpeechText, _characterRosterLinkButton, _tabsScrollRect, _tabsContent,
       _tabsPrefab, _eventLockedState, _eventWhenUnlockText, _achievementListScrollRect, _achievementListContent,
       _achievementPrefab)

void DailyAchievementEventPanel::Init() {
    Panel::Init();
    _closeButton->OnClick.AddListener(this, &Panel::Back);
    _eventCompleteRewardButton->OnClick.AddListener(this, &DailyAchievementEventPanel::OnShowFeaturedAchievementLootButton);
    _featuredAchievementAcceptRewardButton->OnClick.AddListener(this, &DailyAchievementEventPanel::OnCompletedAchievementButton);
    _characterRosterLinkButton->OnClick.AddListener(this, &DailyAchievementEventPanel::OnCharacterStatsButton);
    _accountManager->OnAchievementsUpdated.AddListener(this, &DailyAchievementEventPanel::OnAchievementsUpdated);
    _accountManager->DayBegan.AddListener(this, &DailyAchievementEventPanel::OnDayBegan);
}

std::shared_ptr<Breadcrumb> DailyAchievementEventPanel::BreadCrumb() {
    // Keeps the event of this moment, so going back shows the same one even if _eventData has
    // changed since.
    return std::make_shared<BreadcrumbPanel>(this, [this, event = _eventData] { Setup(event); });
}

void DailyAchievementEventPanel::Setup(const ScheduledEventData* eventData) {
    // A different event starts at day 1; the same one, as when the breadcrumb brings it back,
    // keeps the chosen day.
    if (std::exchange(_eventData, eventData) != eventData)
        _currentSelectedDay = 1;
    IfThere::SetSprite(_background, eventData->_largeIconAsset);
    IfThere::SetSprite(_finalRewardImage, eventData->_finalLootImage_AchievementByDayEvent);
    _characterRosterLinkButton->SetActive(eventData->_showCharacterDeepLinkButtonForAchievementByDayEvent);
    SetupSideTabs();
}

bool DailyAchievementEventPanel::IsUnlocked(const AchievementData* achievement) const {
    return ScheduledEventUtility::IsEventAchievementUnlocked(PlayerAccount(), _eventData, achievement);
}

void DailyAchievementEventPanel::SetupSideTabs() {
    const auto& days = _eventData->_achievementsByDay;
    // Without days there is no tab to select, and the index below would reach into an empty list.
    if (days.empty())
        return Back();
    while (_tabsPrefabList.size() < days.size())
        _tabsPrefabList.push_back(_tabsPrefab.Instantiate(_tabsContent.Get()));
    int number = 0;
    bool isNext = true;
    FillRows(_tabsPrefabList, days, [&](DailyAchievementEventSideTab& tab, const AchievementDataList& day) {
        // A day is locked when none of its quests is unlocked, which holds for a day without
        // quests too.
        const bool isLocked = std::ranges::none_of(day.list, [this](const AchievementData* quest) { return IsUnlocked(quest); });
        // isNext is used up by the first locked day, because && skips the exchange for open ones.
        // With days 1 and 2 open and 3 to 5 locked, only day 3 gets the timer.
        tab.Setup(++number, isLocked, isLocked && std::exchange(isNext, false));
        tab.OnSelected.AddListener(this, &DailyAchievementEventPanel::OnTabSelected);
    });
    DailyAchievementEventSideTab& selected = *_tabsPrefabList[size_t(_currentSelectedDay) - 1];
    // If selecting leads to OnTabSelected, the day is unchanged there, so the list is drawn once,
    // by the call below.
    if (!selected.IsSelected())
        selected.SetSelected();
    _tabsScrollRect->ScrollToCenter(*selected.Owner().Get<Widget>());
    UpdateAchievements();
}

void DailyAchievementEventPanel::OnTabSelected(DailyAchievementEventSideTab* tab) {
    // Compares the old day with the new one: choosing the tab that is already chosen draws
    // nothing.
    if (std::exchange(_currentSelectedDay, tab->DayNumber()) != tab->DayNumber())
        UpdateAchievements();
}

void DailyAchievementEventPanel::UpdateAchievements() {
    _eventWhenUnlockText->SetText(std::to_string(_currentSelectedDay));
    _panelTitle->SetText(_eventData->_panelTitleName);
    _eventDescription->SetText(_eventData->_helpTextShort);
    IfThere::SetSprite(_eventCharacterImage, _eventData->_panelBannerImageAsset);

    // The featured achievement has its own button and bar, so it is left out of the list. Locked
    // quests go too, and only then is the rest put in order.
    auto quests = WithoutFeatured(_eventData->_achievementsByDay[size_t(_currentSelectedDay) - 1], *_eventData);
    std::erase_if(quests, [this](const AchievementData* quest) { return !IsUnlocked(quest); });
    quests = InDisplayOrder(quests);
    while (_achievementPrefabList.size() < quests.size())
        _achievementPrefabList.push_back(_achievementPrefab.Instantiate(_achievementListContent.Get()));
    FillRows(_achievementPrefabList, quests, [](AchievementItem& row, const AchievementData* quest) { row.Init(quest); });
    // With no quest left to show, the locked notice takes the place of the list.
    _eventLockedState->SetActive(quests.empty());
    _achievementListScrollRect->SetActive(!quests.empty());
    UpdateProgressBar();
    UpdateTabNumbers();
    UpdateCharacterSpeech();
}

void DailyAchievementEventPanel::UpdateProgressBar() {
    const AchievementData* featured = _eventData->_featuredAchievement;
    // The bar's end is the number of quests over all days without the featured one, and its
    // position is the featured achievement's own progress. Three days of 4 such quests and a
    // progress of 5 give 5/12.
    int total = 0;
    for (const AchievementDataList& day : _eventData->_achievementsByDay)
        total += int(WithoutFeatured(day, *_eventData).size());
    const int progress = featured ? AchievementProgress(*featured).Progress : 0;
    const bool isDone =
        featured && AchievementUtility::StateOf(PlayerAccount(), featured->_guid) == AchievementState::ReadyToCollect;
    _featuredAchievementAcceptRewardButton->SetActive(isDone);
    // ClaimFeatured turns the button off; this turns it on again, so a claim that failed can be
    // repeated.
    _featuredAchievementAcceptRewardButton->SetInteractable(true);
    _eventCompletedText->SetActive(isDone);
    _eventDescription->SetActive(!isDone);
    IfThere::Show(_eventProgressSlider, !isDone);
    IfThere::Show(_eventProgressNumbers, !isDone);
    if (_eventProgressSlider)
        _eventProgressSlider->SetRange(0, float(total));
    IfThere::SetValue(_eventProgressSlider, float(progress));
    IfThere::SetText(_eventProgressNumbers, Format("{0}/{1}", progress, total));
}

void DailyAchievementEventPanel::UpdateTabNumbers() {
    for (size_t i = 0; i < _eventData->_achievementsByDay.size(); i++) {
        const auto day = WithoutFeatured(_eventData->_achievementsByDay[i], *_eventData);
        auto count = [&](AchievementState state) {
            return int(std::ranges::count_if(day, [&](const AchievementData* quest) {
                return AchievementUtility::StateOf(PlayerAccount(), quest->_guid) == state;
            }));
        };
        DailyAchievementEventSideTab& tab = *_tabsPrefabList[i];
        tab.SetProgressNumbers(count(AchievementState::Claimed), int(day.size()));
        // Rewards on a locked day give no badge, since the list would not show those quests.
        tab.SetBadge(!tab.IsLocked() && count(AchievementState::ReadyToCollect) > 0);
    }
}

void DailyAchievementEventPanel::UpdateCharacterSpeech() {
    if (!_characterSpeechText)
        return;
    const std::string hero = GetCharacterGuid();
    if (hero.empty())
        return _characterSpeechText->SetText("Finish the Event!");
    const auto talks =
        ServiceLocator::Get<SpeechBubbleManager>()->GetConversationsForUnit(hero, false, true, true, true, true, true);
    const ConversationData* talk =
        talks.empty() ? nullptr : talks[size_t(SpeechBubbleManager::GetRandomValue(int(talks.size())))];
    _characterSpeechText->SetText(talk && !talk->_dialog.empty() ? talk->_dialog.front().Dialog : "");
}

/// The last hero among all that the final reward may give.
std::string DailyAchievementEventPanel::GetCharacterGuid() const {
    const AchievementData* featured = _eventData->_featuredAchievement;
    if (!featured)
        return "";
    // Event loot is appended after the plain loot, and each match below overwrites the one before,
    // so a hero from the event loot wins over one from the first list.
    std::vector<LootData> loot = LootUtility::AllPossibleLoot(featured->_loot, true, true);
    std::ranges::move(
        LootUtility::AllPossibleEventLoot(featured->_loot, PlayerAccount(), *_staticDataManager, nullptr, true, true),
        std::back_inserter(loot));
    // Loot of another type, or whose data is no UnitData, is passed over. The result stays empty
    // if nothing fits, and the callers test for that.
    std::string hero;
    for (const LootData& entry : loot)
        if (entry._lootType == LootType::Character || entry._lootType == LootType::CharacterShards)
            if (const auto* unit = dynamic_cast<const UnitData*>(entry._data.Data()))
                hero = unit->_guid;
    return hero;
}

void DailyAchievementEventPanel::OnFrame() {
    if (State() != PanelState::Open)
        return;
    if (!ClientScheduledEventUtility::ShowTimeLeft(_eventData, *_eventTimer))
        Back();
}

void DailyAchievementEventPanel::OnDayBegan() {
    // Setup draws everything when the panel is shown again, so a new day can be ignored while it
    // is closed.
    if (State() == PanelState::Open)
        SetupSideTabs();
}

void DailyAchievementEventPanel::OnAchievementsUpdated() {
    if (State() == PanelState::Open)
        UpdateAchievements();
}

Task<> DailyAchievementEventPanel::ClaimFeatured() {
    // The panel goes back before the request is sent, so the reward state is entered from whatever
    // lies behind it. Without a result no reward state is entered.
    _featuredAchievementAcceptRewardButton->SetInteractable(false);
    Back();
    WaitingGuard waiting;
    if (const auto loot = co_await _accountManager->CollectAchievement(_eventData->_featuredAchievement._guid, false))
        _gameStateManager->GetState<RewardState>()->EnterState(*loot, {}, {}, false);  // he has gone back already
}

void DailyAchievementEventPanel::OnShowFeaturedAchievementLootButton() {
    if (const AchievementData* featured = _eventData->_featuredAchievement)
        Reopen<RewardDetailsPanel>()->Initialize(featured->_loot, "", true, true, true, "Rewards");
}

void DailyAchievementEventPanel::OnCharacterStatsButton() {
    // An empty guid leads to the list of characters instead of one hero's page.
    const std::string hero = GetCharacterGuid();
    Close(true);
    Screens::Events.Close(true);
    hero.empty() ? Screens::ManageCharacters() : Screens::ManageCharacter(hero);
}
