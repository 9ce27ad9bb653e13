/*
 * Runs the screen of the daily quests and the active main quest chapter. The first Init connects
 * the events, and the Init with a category chooses the tab once the panel is open. Tab changes,
 * account updates and finished rewards lead to UpdateVisuals, which switches the widgets over and
 * fills the tab that is on. Daily rows are kept and reused, while main quest rows are built anew.
 * Claiming the last reward of a chapter sets a flag through the row's callback, and
 * PlayChapterSwapMQ uses it up.
 */
#include "meta/achievements/AchievementPanel.h"
#include "account/PlayerAccount.h"
#include "battle_hud/speech/FancySpeechBubble.h"
#include "meta/achievements/AchievementChSwapPanel.h"
#include "meta/achievements/AchievementItem.h"
#include "meta/achievements/FeatsBossContainer.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/achievements/AchievementCache.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/achievements/MainQuestGlobalsData.h"
#include "model/data/ListUtility.h"
#include "model/data/Records.h"
#include "model/loot/LootUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/boxes/WaitingPanel.h"
#include "ui/Breadcrumb.h"
#include "ui/controls/PlayerProfileIconFill.h"
#include "ui/FillRows.h"
#include "ui/goals/AchievementProgress.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/UIManager.h"
#include "ui/UIUtility.h"

FIELDS(AchievementPanel, _backButton, _dailyAchievements, _mainQuestAchievements, _dailyAchievementsBadge,
       _mainQuestAchievementsBadge, _claimAll, _dailyTimer, _achievementPrefab, _achievementContent, _noContentGroup,
       _mainQuestObject, _questListContent, _bossListOjectList, _playerProfileIcon, _mainQuestBG, _mainQuestBoss,
       _mainQuestBossSpeechBubble, _chapterTitle, _allChaptersCompleted)

static const std::vector<QuestLineData>& Chapters() { return Records().Get<MainQuestGlobalsData>()->_mainQuestLines; }

/// Nothing while the account has no record of it.
static std::optional<AchievementState> RecordedState(const AchievementData* achievement) {
    // A null achievement counts as unrecorded, so a caller may pass one that is not set.
    const auto* record = achievement ? PlayerAccount().AchievementInfo->Achievements.Find(achievement->_guid) : nullptr;
    return record ? std::optional(record->State) : std::nullopt;
}

// An empty optional equals no state, so an achievement without a record is not ready.
static bool IsReady(const AchievementData* achievement) { return RecordedState(achievement) == AchievementState::ReadyToCollect; }

void AchievementPanel::Init() {
    Panel::Init();
    _backButton->OnClick.AddListener(this, &Panel::Back);
    _dailyAchievements->OnValueChanged.AddListener(this, &AchievementPanel::OnTabChanged);
    _mainQuestAchievements->OnValueChanged.AddListener(this, &AchievementPanel::OnTabChanged);
    _claimAll->OnClick.AddListener(this, &AchievementPanel::OnClaimAll);
    _accountManager->DayBegan.AddListener(this, &AchievementPanel::OnDayBegan);
    _gameStateManager->GetState<RewardState>()->RewardsCompleted.AddListener(this, &AchievementPanel::UpdateVisuals);
    _accountManager->OnAchievementsUpdated.AddListener(this, [this] {
        if (!_uiManager->IsOpen<WaitingPanel>())  // what a claim has changed is shown after its rewards
            UpdateVisuals();
    });
}

void AchievementPanel::OnOpen() {
    Panel::OnOpen();
    // OnDayBegan compares this with the new day to tell a screen opened since midnight from one
    // left open over it.
    _originalOpenDate = UnixTimeUtility::Today();
    _playerProfileIcon->Init();
}

std::shared_ptr<Breadcrumb> AchievementPanel::BreadCrumb() {
    // The tab is noted now and captured by value, so going back opens the tab that was on when the
    // breadcrumb was made.
    const auto tab = _mainQuestAchievements->IsOn() ? AchievementCategory::MainQuest : AchievementCategory::Daily;
    return std::make_shared<BreadcrumbPanel>(this, [this, tab] { Start(Init(tab)); });
}

Task<> AchievementPanel::Init(AchievementCategory category) {
    // If the account's data is from an earlier day, the daily achievements are refreshed first,
    // and the tab is opened after the wait.
    if (!_accountManager->IsOfToday())
        co_await _accountManager->RefreshDailyAchievements(false);
    if (category == AchievementCategory::Daily)
        OpenDailyTab();
    else if (category == AchievementCategory::MainQuest)
        OpenMainQuestTab();
}

void AchievementPanel::OpenDailyTab() { OpenTab(*_dailyAchievements); }
void AchievementPanel::OpenMainQuestTab() { OpenTab(*_mainQuestAchievements); }
// A tab that is already on has no change to report, so it is redrawn directly. Otherwise switching
// it on brings the drawing about through OnTabChanged.
void AchievementPanel::OpenTab(Toggle& tab) { tab.IsOn() ? UpdateVisuals() : tab.SetIsOn(true); }

void AchievementPanel::OnTabChanged(bool isOn) {
    // The tab that goes off is ignored; the one that comes on does the drawing.
    if (isOn)
        UpdateVisuals();
}

void AchievementPanel::OnFrame() {
    if (State() != PanelState::Open)
        return;
    // Whole minutes until the next midnight. 125 minutes show as "2h 5m", and a full day of 1440
    // shows as "0h 0m" because the hours wrap at 24.
    const int minutes = ToInt((UnixTimeUtility::Today().AddDays(1) - UnixTimeUtility::NowDateTime()) / 60);
    _dailyTimer->SetText(Format("{0}h {1}m", minutes / 60 % 24, minutes % 60));
}

void AchievementPanel::OnDayBegan() {
    if (State() != PanelState::Open)
        return;
    if (_originalOpenDate == UnixTimeUtility::Today())  // he has come since midnight
        return UpdateVisuals();
    // This screen was opened on an earlier day, so the player is told of the reset and the screen
    // closes instead of changing under him.
    MessageBoxPanel::ShowMessageBox("Daily Reset", "Daily Achievements have been reset.");
    Close(true);
}

void AchievementPanel::UpdateVisuals() {
    // The listeners stay connected while the panel is closed, so calls that come then are dropped
    // here. OnOpen does not draw either, which is why a tab has to be chosen after opening.
    if (State() != PanelState::Open)
        return;
    const bool isMain = _mainQuestAchievements->IsOn();
    _claimAll->SetActive(!isMain);
    _achievementContent->SetActive(!isMain);
    _mainQuestBG->SetActive(isMain);
    _mainQuestObject->SetActive(isMain);
    // Off for both tabs at first; the daily tab turns it on again if it has no quests.
    _noContentGroup->SetActive(false);

    const bool anyDailyReady =
        std::ranges::any_of(AchievementCache::GetAchievementsForCategory(AchievementCategory::Daily), IsReady);
    const QuestLineData* line = AchievementUtility::GetActiveMainQuestLine(PlayerAccount());
    _claimAll->SetInteractable(anyDailyReady);
    _dailyAchievementsBadge->SetActive(anyDailyReady);
    // Both badges are set whichever tab is on. Without an active line this one stays off.
    _mainQuestAchievementsBadge->SetActive(line && std::ranges::any_of(line->_achievements.list, IsReady));
    isMain ? UpdateMainStoryLine() : UpdateDailyCampaignQuests();
}

/// On most days no event has battles.
static bool WaitsForEvent(const AchievementData* quest) {
    // A single goal that asks for event battles is enough to make the quest wait, even if its
    // other goals could be met.
    return std::ranges::count(quest->_goals, BattleType::Event, &AchievementGoal::_validBattleType) > 0 &&
           std::ranges::none_of(ClientScheduledEventUtility::RunningEvents(),
                                [](const ScheduledEventData* event) { return !event->_eventBattles.list.empty(); });
}

void AchievementPanel::UpdateDailyCampaignQuests() {
    // This is a copy, so filtering and sorting leave the cached list as it is.
    std::vector<AchievementData*> quests = AchievementCache::GetAchievementsForCategory(AchievementCategory::Daily);
    std::erase_if(quests, [](const AchievementData* quest) {
        return !AchievementUtility::CanBeAchieved(PlayerAccount(), quest) ||
               !AchievementUtility::ShouldDisplayAchievement(quest, PlayerAccount()) || WaitsForEvent(quest);
    });
    // Sorts from the highest share down, with claimed quests last at -1: shares of 0.5 and 1 and a
    // claimed quest come out as 1, 0.5, claimed. Equal quests keep their order.
    std::ranges::stable_sort(quests, std::greater(), [](const AchievementData* quest) {
        const AchievementProgress progress(*quest);
        return progress.IsClaimed ? -1 : progress.Share();
    });
    // The rows only grow in number: with three rows and five quests, two are added.
    while (_achievementItems.size() < quests.size())
        _achievementItems.push_back(_achievementPrefab.Instantiate(_achievementContent.Get()));
    FillRows(_achievementItems, quests, [](AchievementItem& row, const AchievementData* quest) { row.Init(quest); });
    _noContentGroup->SetActive(quests.empty());
}

void AchievementPanel::UpdateMainStoryLine() {
    _questListContent->DestroyChildren();
    _playerProfileIcon->Init();
    const QuestLineData* line = AchievementUtility::GetActiveMainQuestLine(PlayerAccount());
    _allChaptersCompleted->SetActive(!line);
    if (line) {
        SetMainQuestVisuals(*line, AchievementUtility::GetActiveMainQuestLineChapter(PlayerAccount()));
        return ShowQuests(*line);
    }
    // With no active chapter the last one serves as the backdrop.
    if (!Chapters().empty())
        SetMainQuestVisuals(Chapters().back(), int(Chapters().size()));
    // These two texts must come after SetMainQuestVisuals, which writes its own chapter title and
    // speech.
    _chapterTitle->SetText("Current Main Quests Completed!");
    _mainQuestBossSpeechBubble->Set("Check back later!");
}

/// The higher, the further up.
static int RankOf(const AchievementData* quest) {
    // Ready quests come first at 300, then unfinished ones with premium currency at 200, then the
    // rest by percentage. A premium quest barely begun thus stands above another that is 90
    // percent done, and claimed quests go to the end.
    const AchievementProgress progress(*quest);
    if (progress.IsClaimed)
        return -1;
    if (progress.IsReady)
        return 300;
    return LootUtility::HasPremiumCurrency(LootUtility::AllPossibleLoot(quest->_loot, false, false))
               ? 200
               : ToInt(progress.Share() * 100);
}

void AchievementPanel::ShowQuests(const QuestLineData& line) {
    std::vector<const AchievementData*> quests(line._achievements.list.begin(), line._achievements.list.end());
    std::ranges::stable_sort(quests, std::greater(), RankOf);
    std::vector<Ref<AchievementItem>> ready;
    bool anyInProgress = false;
    for (const AchievementData* quest : quests) {
        // A quest that is not displayed gets no row, and counts neither as in progress nor as
        // ready below.
        if (!AchievementUtility::ShouldDisplayAchievement(quest, PlayerAccount()))
            continue;
        const Ref<AchievementItem> row = _achievementPrefab.Instantiate(_questListContent.Get());
        row->InitMQ(quest);
        anyInProgress |= RecordedState(quest) == AchievementState::InProgress;
        if (IsReady(quest))
            ready.push_back(row);
    }
    // The callback goes to a row only if its claim would finish the displayed quests. With two
    // ready, neither gets it; after one is claimed, the next drawing finds a single ready quest
    // and gives it to that row.
    if (!anyInProgress && ready.size() == 1)
        ready.front()->SetCallBackForMQPanel([this] { TestForChapterSwapMQ(); });
}

void AchievementPanel::SetMainQuestVisuals(const QuestLineData& questLineActive, int currentChapter) {
    const std::optional<AchievementState> fight = RecordedState(questLineActive._marqueeAchievement);
    // A recorded state other than InProgress counts as beaten. The test for a record comes first
    // because an empty optional also differs from InProgress.
    const bool isBeaten = fight && fight != AchievementState::InProgress;
    const std::vector<std::string>& lines = isBeaten ? questLineActive._bossDefeatedLines : questLineActive._bossLines;
    _mainQuestBG->SetSprite(questLineActive._questLineBackground);
    _mainQuestBoss->SetSprite(isBeaten ? questLineActive._bossDefeatedIcon : questLineActive._questLineIcon);
    // The fixed sentence serves when the fight has no record yet, and also when there are no lines
    // to pick from.
    _mainQuestBossSpeechBubble->Set(fight && !lines.empty() ? ListUtility::TakeRandom(lines, Random::Cosmetic())
                                                            : "Behold the power of Gravemoor.");
    _chapterTitle->SetText("Chapter " + UIUtility::ToRoman(currentChapter));

    const int last = int(Chapters().size());
    // The strip starts at the current chapter. In chapter 3 of 5 the slots show 3, 4 and 5 and
    // further slots are off; in the last chapter the whole strip is off.
    for (int chapter = currentChapter; const Ref<FeatsBossContainer>& slot : _bossListOjectList) {
        slot->SetActive(currentChapter < last && chapter <= last);
        // An active slot has a chapter no higher than the last, which keeps the index into the
        // list in range.
        if (slot->Active())
            slot->Setup(chapter, Chapters()[size_t(chapter - 1)]._questLineIcon, chapter == currentChapter, chapter == last);
        chapter++;
    }
}

Task<> AchievementPanel::ClaimAllAsync() {
    WaitingGuard waiting;
    if (const auto rewards = co_await _accountManager->CollectAllAchievements(false))
        _gameStateManager->GetState<RewardState>()->EnterState(*rewards, {}, {}, true);
    // Runs after a failed claim as well as after a successful one.
    UpdateVisuals();
}

void AchievementPanel::PlayChapterSwapMQ() {
    const int chapter = AchievementUtility::GetActiveMainQuestLineChapter(PlayerAccount());
    // A first chapter has no beaten boss before it for the swap panel to show. The flag is tested
    // last, so it is cleared only when the panel does open, and one claim brings one announcement.
    if (chapter > 1 && chapter < int(Chapters().size()) && std::exchange(_playMQChapterSwap, false))
        _uiManager->Open<AchievementChSwapPanel>();
}
