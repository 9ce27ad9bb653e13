/*
 * Shows the running battle pass on two tabs, its levels and its experience missions, and starts
 * claims and purchases through the account manager. OnOpen looks up the event first, because the
 * redraw methods read _currentBattlePassEventData without checking it. Account signals merely mark
 * the panel stale, and OnFrame then looks the event up again and redraws both tabs. The tabs share
 * one collect-all button, and whether _dailyQuestObject is active decides which of them sets it.
 * Claims and purchases run as coroutines that show the reward screen once the reply brings loot.
 */
#include "meta/events/BattlePassPanel.h"
#include "account/PlayerAccount.h"
#include "account/PrefsWrapper.h"
#include "assets/ClientStaticDataManager.h"
#include "meta/achievements/AchievementItem.h"
#include "meta/events/BattlePassColumn.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/costs/CostUtility.h"
#include "model/data/Records.h"
#include "model/events/BattlePassUtility.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/bars/TopBarHUD.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/Breadcrumb.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/FillRows.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/IfThere.h"
#include "ui/Screens.h"

FIELDS(BattlePassPanel, _topBar, _backButton, _title, _eventTimer, _battlePassToggle, _xpMissionsToggle, _battlePassToggleBadge,
       _xpMissionsToggleBadge, _xpMissionsToggleNewQuestBadge, _mainBodyObject, _totalLevel, _collectAllButton,
       _purchasePassButton, _scrollBattlePassToMax, _battlePassScrollRect, _battlePassContent, _battlePassColumPrefab,
       _dailyQuestObject, _dailyQuestTimeUntiRefresh, _dailyQuestList, _quickPurchConfirmObject, _targetLevel,
       _purchaseLevelButton, _closeQuickPurchaseButton)

static constexpr double DAY = 86'400;

// Listeners are added here and not in OnOpen, which would add them again at each opening.
void BattlePassPanel::Init() {
    Panel::Init();
    _topBar->Init(_accountManager, _staticDataManager);
    _backButton->OnClick.AddListener(this, &Panel::Back);
    _battlePassToggle->OnValueChanged.AddListener(this, &BattlePassPanel::OnBattlePassTab);
    _xpMissionsToggle->OnValueChanged.AddListener(this, &BattlePassPanel::OnXPMissionsTab);
    _scrollBattlePassToMax->OnClick.AddListener(this, &BattlePassPanel::OnScrollMaxButton);
    _purchasePassButton->OnClick.AddListener(this, &BattlePassPanel::OnBuyPremiumButton);
    _collectAllButton->OnClick.AddListener(this, &BattlePassPanel::OnCollectAllButton);
    _purchaseLevelButton->OnClick.AddListener(this, &BattlePassPanel::OnConfirmQuickUnlockPurchaseButton);
    _closeQuickPurchaseButton->OnClick.AddListener(this, &BattlePassPanel::OnQuickUnlockPanelClose);
    _accountManager->OnAchievementsUpdated.AddListener(this, &BattlePassPanel::OnGameDataUpdated);
    _accountManager->CurrencyUpdated.AddListener(this, &BattlePassPanel::OnGameDataUpdated);  // he may have bought the pass
    _accountManager->DayBegan.AddListener(this, &BattlePassPanel::OnGameDataUpdated);
}

/// False if no pass runs.
bool BattlePassPanel::UpdateEventData() {
    // The account's own entry gives the id, and Records gives the data behind it. On failure
    // _currentBattlePassEventData keeps its former value, which OnFrame goes on reading.
    const auto own = ScheduledEventUtility::GetActiveEventByLabel(PlayerAccount(), ScheduledEventLabel::BattlePass);
    const auto* event = own ? Records().Get<ScheduledEventData>(own->EventId) : nullptr;
    if (!event || ClientScheduledEventUtility::IsOver(event))
        return false;
    _currentBattlePassEventData = event;
    return true;
}

void BattlePassPanel::OnOpen() {
    Panel::OnOpen();
    _topBar->RedrawAll();
    // A purchase box left open earlier would otherwise still stand over the levels.
    OnQuickUnlockPanelClose();
    if (!UpdateEventData())
        return Close(false);
    // The levels are drawn through the toggle's handler. The missions are filled separately below,
    // since that handler doesn't touch them.
    OpenBattlePassTab();
    UpdateXPMissions();
    UpdateToggleBadges();
}

std::shared_ptr<Breadcrumb> BattlePassPanel::BreadCrumb() {
    // The tab is noted when the breadcrumb is made, not when it is followed. OnOpen turns to the
    // levels, so just the missions tab needs to be restored.
    return std::make_shared<BreadcrumbPanel>(this, [this, missions = _xpMissionsToggle->IsOn()] {
        if (missions)
            OpenXPMissionsTab();
    });
}

void BattlePassPanel::OpenBattlePassTab() {
    // A toggle that is already on may not signal a change when set to the same value, so its
    // handler is then called directly.
    _battlePassToggle->IsOn() ? OnBattlePassTab(true) : _battlePassToggle->SetIsOn(true);
}

void BattlePassPanel::OpenXPMissionsTab() {
    _xpMissionsToggle->IsOn() ? OnXPMissionsTab(true) : _xpMissionsToggle->SetIsOn(true);
}

void BattlePassPanel::OnBattlePassTab(bool isOn) {
    // Each toggle also reports being switched off, and the handler of the tab being opened does
    // all the work.
    if (!isOn)
        return;
    // This has to come before UpdateBattlePass, which leaves the collect-all button alone while
    // the missions are showing.
    _dailyQuestObject->SetActive(false);
    _mainBodyObject->SetActive(true);
    _scrollBattlePassToMax->SetActive(true);
    // No column has the index -1, so the redraw below scrolls to the current level even if it was
    // the last one scrolled to.
    _scrolledTo = -1;
    UpdateBattlePass();
    UpdateToggleBadges();
}

void BattlePassPanel::OnXPMissionsTab(bool isOn) {
    if (!isOn)
        return;
    _dailyQuestObject->SetActive(true);
    _mainBodyObject->SetActive(false);
    _scrollBattlePassToMax->SetActive(false);
    // Saved before UpdateToggleBadges, which compares this date with today for the new-quest
    // badge.
    _accountManager->SaveLastViewedBattlePassMissions();
    UpdateXPMissions();
    UpdateToggleBadges();
}

/// Once for all that one reply changes.
void BattlePassPanel::RedrawIfStale() {
    // The exchange clears the mark even when no event is found, so a failed lookup isn't repeated
    // each frame but waits for the next signal.
    if (!std::exchange(_isStale, false) || !UpdateEventData())
        return;
    UpdateBattlePass();
    UpdateXPMissions();
    UpdateToggleBadges();
}

void BattlePassPanel::OnFrame() {
    if (State() != PanelState::Open)
        return;
    const ScheduledEventData& event = *_currentBattlePassEventData;
    // Writes the countdown as well as telling whether time is left. When none is, the panel goes
    // back before anything is redrawn.
    if (!ClientScheduledEventUtility::ShowTimeLeft(&event, *_eventTimer))
        return Back();
    RedrawIfStale();
    const double now = UnixTimeUtility::Now();
    const double next = ScheduledEventUtility::GetNextRepeatableAchievementRefreshTime(
        event._startDate, now, event._repeatableAchievementsRefreshEveryXHours);
    // The added day keeps the number positive if the refresh time is up to a day past, and "% 24"
    // takes it out again. With 5,400 seconds left, (5,400 + 86,400) / 60 is 1,530 minutes, which
    // shows as "1h 30m". An hour past shows as "23h 0m".
    const int minutes = ToInt((next + DAY - now) / 60);
    _dailyQuestTimeUntiRefresh->SetText(Format("{0}h {1}m", minutes / 60 % 24, minutes % 60));
}

// Levels.

void BattlePassPanel::UpdateBattlePass() {
    UpdateBattlePassColumnList();
    _title->SetText(_currentBattlePassEventData->_name);
    _totalLevel->SetText(Format("Max lvl: {0}", int(_currentBattlePassEventData->_achievements.list.size())));
    // Either kind alone has to reach two: 2 and 0 show the button, 1 and 1 don't. On the missions
    // tab UpdateXPMissions sets it instead.
    if (!_dailyQuestObject->ActiveSelf())
        _collectAllButton->SetActive(GetNormalCollectionNumber() > 1 || GetPremiumCollectionNumber() > 1);
    _purchasePassButton->SetActive(!BattlePassUtility::HasPremium(PlayerAccount(), _currentBattlePassEventData));
}

void BattlePassPanel::UpdateBattlePassColumnList() {
    const auto& levels = _currentBattlePassEventData->_achievements.list;
    // Columns are kept between redraws and the list just grows. Those beyond the event's levels
    // are switched off in the loop.
    while (_battlePassPrefabList.size() < levels.size())
        _battlePassPrefabList.push_back(_battlePassColumPrefab.Instantiate(_battlePassContent.Get()));
    int previousThreshold = 0, current = 0;
    // Starts as true so that the first level can be the next one to reach when nothing is unlocked
    // yet.
    bool isPreviousUnlocked = true;
    for (size_t i = 0; i < _battlePassPrefabList.size(); i++) {
        BattlePassColumn& column = *_battlePassPrefabList[i];
        column.SetActive(i < levels.size());
        if (!column.Active())
            continue;
        const AchievementData* level = levels[i];
        column.Init(int(i), level);
        // Drops the listener of the previous redraw. Without this, one tap would call the handler
        // once for each redraw so far.
        column.QuickPurchase = {};
        const int threshold = BattlePassUtility::ThresholdOf(level);
        // The first locked column after an unlocked one offers the purchase. Its bar counts from
        // the previous threshold: with thresholds of 100 and 250 and 180 experience, it shows 80
        // of 150.
        if (!column.ColumnIsUnlocked() && isPreviousUnlocked) {
            column.ActivateQuickPurchaseField(true, BattlePassUtility::ExperienceFor(PlayerAccount(), level) - previousThreshold,
                                              threshold - previousThreshold);
            column.QuickPurchase.AddListener(this, &BattlePassPanel::OnQuickUnlockPanelOpen);
            current = int(i);
        }
        previousThreshold = threshold;
        isPreviousUnlocked = column.ColumnIsUnlocked();
    }
    // If all levels are unlocked, current is still 0 and the first column is the target.
    ScrollBPToCurLevel(current);
}

/// But not after a claim, which may be of another place.
void BattlePassPanel::ScrollBPToCurLevel(int index) {
    // The index is stored even if nothing scrolls, so redraws at the same level leave the list
    // where the player put it. As size_t a negative index becomes huge and fails the bounds check,
    // as does 0 in an empty list.
    if (std::exchange(_scrolledTo, index) != index && size_t(index) < _battlePassPrefabList.size())
        _battlePassScrollRect->ScrollToCenter(*_battlePassPrefabList[size_t(index)]->Owner().Get<Widget>());
}

// Counts the rewards that everybody gets; the premium half of the same levels is counted apart in
// GetPremiumCollectionNumber.
int BattlePassPanel::GetNormalCollectionNumber() const {
    return int(std::ranges::count_if(_currentBattlePassEventData->_achievements.list, [](const AchievementDataReference& level) {
        return AchievementUtility::StateOf(PlayerAccount(), level._guid) == AchievementState::ReadyToCollect;
    }));
}

int BattlePassPanel::GetPremiumCollectionNumber() const {
    return int(std::ranges::count_if(_currentBattlePassEventData->_achievements.list, [](const AchievementData* level) {
        return BattlePassUtility::CanCollectPremium(PlayerAccount(), level);
    }));
}

// Missions.

void BattlePassPanel::UpdateXPMissions() {
    // The account must have this event active here, as own is read straight away for its missions.
    const auto own = ScheduledEventUtility::GetActiveEvent(_currentBattlePassEventData, PlayerAccount());
    const bool hasPremium = BattlePassUtility::HasPremium(PlayerAccount(), _currentBattlePassEventData);
    FillRows(_dailyQuestList,
             AchievementUtility::GetSortedListofBattlePassAchievementData(own->ActiveRepeatableAchievements,
                                                                          _currentBattlePassEventData, PlayerAccount()),
             [&](AchievementItem& row, const AchievementUtility::XPMissionBlob& mission) {
                 row.Init(mission.AchievementData);
                 row.SetBattlePassBackPremiumLock(!mission.IsPremium, hasPremium);
             });
    // The counterpart of the check in UpdateBattlePass, but here a single mission is enough to
    // show the button.
    if (_dailyQuestObject->ActiveSelf())
        _collectAllButton->SetActive(GetXPMissionReadyToCollect());
}

/// What he can't collect doesn't count.
bool BattlePassPanel::GetXPMissionReadyToCollect() const {
    const auto own = ScheduledEventUtility::GetActiveEvent(_currentBattlePassEventData, PlayerAccount());
    return std::ranges::any_of(own->ActiveRepeatableAchievements, [this](const std::string& mission) {
        return AchievementUtility::StateOf(PlayerAccount(), mission) == AchievementState::ReadyToCollect &&
               BattlePassUtility::IsMissionOpen(PlayerAccount(), _currentBattlePassEventData, mission);
    });
}

void BattlePassPanel::UpdateToggleBadges() {
    // One reward lights the badge, although the collect-all button of that tab asks for two of a
    // kind.
    _battlePassToggleBadge->SetActive(GetNormalCollectionNumber() > 0 || GetPremiumCollectionNumber() > 0);
    _xpMissionsToggleBadge->SetActive(GetXPMissionReadyToCollect());
    const DateTime viewed = _accountManager->UserPrefs()->LastViewedBattlePassMissions;
    // Whole days are compared, so missions viewed at 23:59 count as new again a minute later.
    _xpMissionsToggleNewQuestBadge->SetActive(viewed.Date() != UnixTimeUtility::Today());
}

// Buttons.

Task<> BattlePassPanel::CollectAll(bool premium) {
    // The guard lives until the coroutine ends, so it covers the wait for the reply and the step
    // to the reward screen.
    WaitingGuard waiting;
    const auto loot = co_await _accountManager->CollectAllAchievements(premium, _currentBattlePassEventData->_guid);
    if (loot && !loot->empty())
        _gameStateManager->GetState<RewardState>()->EnterState(*loot, {}, {}, false);
}

void BattlePassPanel::OnBuyPremiumButton() {
    Screens::StoreEntry(
        ClientScheduledEventUtility::GetSpecialStoreEntryDataIfEventActive(_currentBattlePassEventData, PlayerAccount()));
}

void BattlePassPanel::OnQuickUnlockPanelOpen(const std::string& level) {
    // The signal brings just the level's number for the text. The cost is worked out anew, and
    // without one the box stays closed.
    const auto cost = ScheduledEventUtility::GetCostForNextMainTrackPurchase(_currentBattlePassEventData, PlayerAccount());
    if (!cost)
        return Log::Error("Cost for the purchase button is null! ");
    IfThere::Show(_quickPurchConfirmObject, true);
    IfThere::SetText(_targetLevel, "Level " + level);
    _purchaseLevelButton->SetCost(*cost);
}

void BattlePassPanel::OnQuickUnlockPanelClose() { IfThere::Show(_quickPurchConfirmObject, false); }

void BattlePassPanel::OnConfirmQuickUnlockPurchaseButton() {
    // Cost and balance are checked again, as either may have changed while the box was open. If he
    // can pay, the box stays until the reply. If he can't, it closes and the screen for buying
    // that currency opens. Without a cost it just closes.
    const auto cost = ScheduledEventUtility::GetCostForNextMainTrackPurchase(_currentBattlePassEventData, PlayerAccount());
    if (cost && CostUtility::CanAfford(PlayerAccount(), *cost))
        return Start(CollectQuickUnlock());
    OnQuickUnlockPanelClose();
    if (cost)
        Screens::BuyCurrency(cost->_currency);
}

Task<> BattlePassPanel::CollectQuickUnlock() {
    WaitingGuard waiting;
    const auto loot = co_await _accountManager->PurchaseMainTrackAchievement(_currentBattlePassEventData);
    // Closes the box whether or not the purchase brought anything, and before the reward screen
    // appears.
    OnQuickUnlockPanelClose();
    if (loot && !loot->empty())
        _gameStateManager->GetState<RewardState>()->EnterState(*loot, {}, {}, false);
}
