/*
 * Shows a login event as a scrolling list of days and lets the player claim the gifts. Initialize
 * checks the calendar, sets the texts and calls Draw, which fills one row per day and asks for a
 * scroll to the foremost one. Claim sends one request at a time and afterwards either closes the
 * panel or leaves it open for the gifts that remain.
 */
#include "meta/events/EventLoginRewardsPanel.h"
#include "account/AccountManager.h"
#include "engine/base/FlagGuard.h"
#include "meta/events/ClaimRewardItem.h"
#include "meta/events/LoginCalendar.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/Breadcrumb.h"
#include "ui/FillRows.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/IfThere.h"
#include <numeric>

FIELDS(EventLoginRewardsPanel, _closeButtons, _title, _description, _timerGroup, _timerText, _background, _rewardItems,
       _rewardList)

void EventLoginRewardsPanel::Init() {
    Panel::Init();
    for (const Ref<Button>& button : _closeButtons)
        button->OnClick.AddListener(this, &Panel::Back);
    _accountManager->OnUserAccountAnythingUpdated.AddListener(this, &EventLoginRewardsPanel::OnAccountUpdated);
}

std::shared_ptr<Breadcrumb> EventLoginRewardsPanel::BreadCrumb() {
    return std::make_shared<BreadcrumbPanel>(this, [this, event = _eventData] {
        if (LoginCalendar(event))
            Initialize(event);
    });
}

void EventLoginRewardsPanel::Initialize(const ScheduledEventData* eventData) {
    _eventData = eventData;
    if (!LoginCalendar(eventData))
        return Log::Error("Failed to retrieve active daily login event");
    _title->SetText(eventData->_panelTitleName);
    _description->SetText(eventData->_helpTextShort);
    // An event without an end has no countdown to show.
    _timerGroup->SetActive(!eventData->_isUnlimitedDuration);
    IfThere::SetSprite(_background, eventData->_largeIconAsset);
    Draw();
}

void EventLoginRewardsPanel::Draw() {
    const LoginCalendar calendar(_eventData);
    // FillRows hands each row one element, so the indices 0, 1, 2 and so on serve as the data;
    // index 0 is labelled "Day 1".
    std::vector<size_t> days(calendar.Days());
    std::iota(days.begin(), days.end(), 0);
    FillRows(_rewardItems, days, [&](ClaimRewardItem& item, size_t day) {
        item.Init(calendar.GiftOf(day), calendar.IsClaimable(day), calendar.IsClaimed(day), Format("Day {0}", int(day) + 1));
        // Draw runs again on the same rows, so the listener of the last draw must go.
        item.OnClaimButton = {};
        item.OnClaimButton.AddListener([this, date = calendar.DateOf(day)] { OnClaim(date); });
    });
    // Without days there is no row to index. The scroll is only noted here and left to the next
    // OnFrame.
    if (!days.empty())
        _scrollNextFrame = _rewardItems[calendar.Foremost()];
}

void EventLoginRewardsPanel::OnFrame() {
    // The exchange clears the request, so each draw scrolls once and the player can move the list
    // freely afterwards.
    if (const auto item = std::exchange(_scrollNextFrame, nullptr))
        _rewardList->ScrollToCenter(*item->Owner().Get<Widget>());
    if (State() == PanelState::Open && !_networkCallBusy && !ClientScheduledEventUtility::ShowTimeLeft(_eventData, *_timerText))
        Back();
}

void EventLoginRewardsPanel::OnAccountUpdated() {
    if (State() == PanelState::Open && LoginCalendar(_eventData))
        Draw();
}

bool EventLoginRewardsPanel::AnyRewardsToClaim() const { return LoginCalendar(_eventData).AnyClaimable(); }

Task<> EventLoginRewardsPanel::Claim(double dateToClaim) {
    if (_networkCallBusy)
        co_return;
    FlagGuard busy(_networkCallBusy);
    WaitingGuard waiting;
    const auto loot = co_await _accountManager->ClaimLoginReward(_eventData, dateToClaim);
    if (!loot || loot->empty())
        co_return;
    // Asks the calendar anew after the answer: if another day is still claimable, the panel stays
    // open for it.
    const bool isDone = !AnyRewardsToClaim();
    if (isDone)
        Close(true);
    _gameStateManager->GetState<RewardState>()->EnterState(*loot, {}, {}, isDone);  // he goes back only if this has closed
}
