/*
 * Shows an event's quests and lets the player claim its featured reward. Initialize stores the
 * event and draws it; later redraws come from achievement updates and use the same stored event.
 * OnFrame keeps the timers going and leaves the panel when the event's time is up, and a new day
 * also closes it. The featured quest is kept out of the columns and drawn in its own area, whose
 * button leads to ClaimFeatured.
 */
#include "meta/events/AchievementEventPanel.h"
#include "account/PlayerAccount.h"
#include "meta/achievements/AchievementItem.h"
#include "meta/events/EventQuests.h"
#include "model/account/AchievementInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/Breadcrumb.h"
#include "ui/FillRows.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/IfThere.h"
#include "ui/UIUtility.h"

FIELDS(AchievementEventPanel, _title, _closeButtons, _descrition, _timerText, _centerGroup, _leftGroup, _rightGroup,
       _centerColumnAchievements, _oneTimeAchievements, _dailyAchievements, _dailyTimerText, _adBottomObjects, _background,
       _adBgImage, _adForgroundImage, _adText, _adButton, _adClaimedGroup)

void AchievementEventPanel::Init() {
    Panel::Init();
    for (const Ref<Button>& button : _closeButtons)
        button->OnClick.AddListener(this, &Panel::Back);
    _adButton->OnClick.AddListener(this, &AchievementEventPanel::OnFinalClaimButton);
    _accountManager->OnAchievementsUpdated.AddListener(this, &AchievementEventPanel::OnAchievementsUpdated);
    _accountManager->DayBegan.AddListener(this, &AchievementEventPanel::OnDayBegan);
}

void AchievementEventPanel::OnOpen() {
    Panel::OnOpen();
    // Kept so that OnDayBegan can tell whether the day has changed since the panel was opened.
    _originalOpenDate = UnixTimeUtility::Today();
}

std::shared_ptr<Breadcrumb> AchievementEventPanel::BreadCrumb() {
    // The event is copied into the capture, so going back restores the one shown now, even if
    // _eventData has changed since.
    return std::make_shared<BreadcrumbPanel>(this, [this, event = _eventData] { Initialize(event); });
}

void AchievementEventPanel::Initialize(const ScheduledEventData* eventData) {
    _eventData = eventData;
    _accountManager->SaveEventViewed(eventData->_guid);
    Redraw();
}

std::vector<const AchievementData*> AchievementEventPanel::QuestsOf(AchievementCategory category) const {
    std::vector<const AchievementData*> quests;
    // The featured quest is taken out here because RedrawFeatured draws it; otherwise it could
    // appear twice.
    for (const AchievementData* quest : WithoutFeatured(_eventData->_achievements, *_eventData))
        if (quest->_category == category && AchievementUtility::ShouldDisplayAchievement(quest, PlayerAccount()))
            quests.push_back(quest);
    return InDisplayOrder(quests);
}

void AchievementEventPanel::Redraw() {
    _title->SetText(_eventData->_panelTitleName);
    _descrition->SetText(_eventData->_helpTextShort);
    IfThere::SetSprite(_background, _eventData->_largeIconAsset);

    const auto daily = QuestsOf(AchievementCategory::DailyEvent), once = QuestsOf(AchievementCategory::Event);
    const bool hasDailies = !daily.empty();
    // With daily quests there are two columns, dailies and one-time quests. Without them the
    // one-time quests move to the center column and their progress bars are shown.
    _centerGroup->SetActive(!hasDailies);
    _leftGroup->SetActive(hasDailies);
    _rightGroup->SetActive(hasDailies);
    auto show = [&](AchievementItem& row, const AchievementData* quest) {
        row.Init(quest);
        row.ShowProgressBar(!hasDailies);
    };
    // Without dailies these rows are left as they were; their group is hidden.
    if (hasDailies)
        FillRows(_dailyAchievements, daily, show);
    FillRows(hasDailies ? _oneTimeAchievements : _centerColumnAchievements, once, show);
    RedrawFeatured();
}

void AchievementEventPanel::RedrawFeatured() {
    const AchievementData* featured = _eventData->_featuredAchievement;
    // Kept for ClaimFeatured, and emptied if the event has no featured quest.
    _bottomAchievementId = featured ? featured->_guid : "";
    for (const Ref<Object>& part : _adBottomObjects)
        part->SetActive(featured);
    if (!featured)
        return;
    const AchievementState state = AchievementUtility::StateOf(PlayerAccount(), featured->_guid);
    _adBgImage->SetSprite(_eventData->_panelBGImageAsset);
    _adForgroundImage->SetSprite(_eventData->_panelBannerImageAsset);
    _adText->SetText(featured->_description);
    // Claimed swaps the button for the claimed group. Before that the button is visible, but can
    // be pressed only when the reward is ready.
    _adButton->SetActive(state != AchievementState::Claimed);
    _adButton->SetInteractable(state == AchievementState::ReadyToCollect);
    _adClaimedGroup->SetActive(state == AchievementState::Claimed);
}

void AchievementEventPanel::OnFrame() {
    if (State() != PanelState::Open)
        return;
    // A false answer means no time is left, so the panel goes back and the daily timer is not
    // touched.
    if (!ClientScheduledEventUtility::ShowTimeLeft(_eventData, *_timerText))
        return Back();
    _dailyTimerText->SetText("Reset In: " + UIUtility::FormatTimeLeftToday());
}

void AchievementEventPanel::OnAchievementsUpdated() {
    // The listener is added in Init and can fire while the panel is closed, perhaps before there
    // is an event to draw.
    if (State() == PanelState::Open)
        Redraw();
}

void AchievementEventPanel::OnDayBegan() {
    // If the panel was opened on the 4th and the 5th begins, the message appears. If it was opened
    // on the 5th already, its quests are those of the new day and nothing happens.
    if (State() != PanelState::Open || _originalOpenDate == UnixTimeUtility::Today())
        return;
    MessageBoxPanel::ShowMessageBox("Daily Reset", "Daily Achievements have been reset.");
    Back();
}

Task<> AchievementEventPanel::ClaimFeatured() {
    // Switched off before the request goes out, so that a second press cannot start a second
    // claim.
    _adButton->SetInteractable(false);
    Back();
    // Lives until the coroutine ends, so the waiting state covers the whole request, whether or
    // not loot comes back.
    WaitingGuard waiting;
    if (const auto loot = co_await _accountManager->CollectAchievement(_bottomAchievementId, false))
        _gameStateManager->GetState<RewardState>()->EnterState(*loot, {}, {}, false);  // he has gone back already
}
