/*
 * Shows a login calendar in a fixed set of day slots and claims gifts from it. Initialize checks
 * the event and calls Draw, which fills the slots and notes the date that closing will claim;
 * account updates draw again. A slot's button and the close button both lead to Claim, which
 * _networkCallBusy lets run only once at a time.
 */
#include "meta/events/DailyLoginRewardPanel.h"
#include "account/AccountManager.h"
#include "engine/base/FlagGuard.h"
#include "meta/events/ClaimRewardItem.h"
#include "meta/events/LoginCalendar.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/Breadcrumb.h"
#include "ui/goals/ClientScheduledEventUtility.h"

FIELDS(DailyLoginRewardPanel, _closeButton, _timerText, _rewardItems)

void DailyLoginRewardPanel::Init() {
    Panel::Init();
    _closeButton->OnClick.AddListener(this, &DailyLoginRewardPanel::OnCloseButton);
    _accountManager->OnUserAccountAnythingUpdated.AddListener(this, &DailyLoginRewardPanel::OnAccountUpdated);
}

std::shared_ptr<Breadcrumb> DailyLoginRewardPanel::BreadCrumb() {
    return std::make_shared<BreadcrumbPanel>(this, [this, event = _eventData] {
        if (LoginCalendar(event))
            Initialize(event);
    });
}

void DailyLoginRewardPanel::Initialize(const ScheduledEventData* eventData) {
    _eventData = eventData;
    if (LoginCalendar(eventData))
        return Draw();
    Log::Error("Failed to retrieve active daily login event " + eventData->_guid);
    Close(true);
}

void DailyLoginRewardPanel::Draw() {
    const LoginCalendar calendar(_eventData);
    // Worked out anew on each draw. If several days are claimable, the last of them is the one
    // that closing claims.
    _dateToClaimOnClose.reset();
    for (size_t day = 0; day < _rewardItems.size(); day++) {
        ClaimRewardItem& item = *_rewardItems[day];
        // Slots beyond the calendar's days are hidden: with 31 slots and 30 days, the last one
        // goes.
        item.SetActive(day < calendar.Days());
        if (!item.Active())
            continue;
        const double date = calendar.DateOf(day);
        if (calendar.IsClaimable(day))
            _dateToClaimOnClose = date;
        item.Init(calendar.GiftOf(day), calendar.IsClaimable(day), calendar.IsClaimed(day), "");
        // The old listener goes first, or each redraw would add another call per click.
        item.OnClaimButton = {};
        item.OnClaimButton.AddListener([this, date] { OnClaim(date); });
    }
}

void DailyLoginRewardPanel::OnFrame() {
    // During a claim the panel doesn't go back, even if the time runs out, so Claim alone decides
    // how it closes.
    if (State() == PanelState::Open && !_networkCallBusy && !ClientScheduledEventUtility::ShowTimeLeft(_eventData, *_timerText))
        Back();
}

void DailyLoginRewardPanel::OnAccountUpdated() {
    if (State() == PanelState::Open && LoginCalendar(_eventData))
        Draw();
}

void DailyLoginRewardPanel::OnCloseButton() {
    if (_dateToClaimOnClose)
        Start(Claim(*_dateToClaimOnClose, true));
    else
        Back();
}

Task<> DailyLoginRewardPanel::Claim(double dateToClaim, bool closeAfterwards) {
    if (_networkCallBusy)
        co_return;
    FlagGuard busy(_networkCallBusy);
    WaitingGuard waiting;
    const auto loot = co_await _accountManager->ClaimLoginReward(_eventData, dateToClaim);
    _dateToClaimOnClose.reset();  // or a refusal would keep him here
    if (loot && !loot->empty()) {
        Close(true);
        _gameStateManager->GetState<RewardState>()->EnterState(*loot, {}, {}, true);  // and that goes back
    } else if (closeAfterwards)
        Back();
}
