/*
 * Picks the event to advertise and shows its banner with a countdown. CheckState decides and ends
 * in Show or Hide; it runs when the component is enabled, when a day begins and at a fixed
 * interval from OnFrame. Having a _battlePassImage makes this a battle pass banner, which ignores
 * other events.
 */
#include "meta/events/ActiveEventBanner.h"
#include "account/PlayerAccount.h"
#include "engine/base/Time.h"
#include "model/account/UserEventInfo.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/IfThere.h"

FIELDS(ActiveEventBanner, _timerText, _image, _battlePassImage, _frame, _timerGroup, _updateCadenceSeconds)

void ActiveEventBanner::OnEnabled() {
    auto* accountManager = ServiceLocator::Get<AccountManager>();
    // _nextCheckTime then stays infinite, so OnFrame does not check either.
    if (!accountManager)  // in a picture
        return;
    accountManager->DayBegan.AddListener(this, &ActiveEventBanner::CheckState);
    _nextCheckTime = Time::Unscaled() + _updateCadenceSeconds;
    CheckState();
}

void ActiveEventBanner::OnFrame() {
    if (Time::Unscaled() <= _nextCheckTime)
        return;
    _nextCheckTime = Time::Unscaled() + _updateCadenceSeconds;
    CheckState();
}

static bool ShowsBanner(const ScheduledEventData* event) {
    return event->_showBannerOnHomeScreen && !ClientScheduledEventUtility::IsOver(event);
}

void ActiveEventBanner::CheckState() {
    if (_battlePassImage)
        return ShowBattlePassBanner() ? void() : Hide();
    // The first match wins, so the order of RunningEvents decides which event is shown.
    for (const ScheduledEventData* event : ClientScheduledEventUtility::RunningEvents())
        if (event->_eventLabel != ScheduledEventLabel::BattlePass && ShowsBanner(event))
            return Show(event);
    Hide();
}

bool ActiveEventBanner::ShowBattlePassBanner() {
    const auto own = ScheduledEventUtility::GetActiveEventByLabel(PlayerAccount(), ScheduledEventLabel::BattlePass);
    // The account holds only the event's id; the record gives its banner. Either may be missing,
    // and the answer is then false.
    const auto* event = own ? Records().Get<ScheduledEventData>(own->EventId) : nullptr;
    if (!_battlePassImage || !event || !ShowsBanner(event))
        return false;
    Show(event);
    return true;
}

void ActiveEventBanner::Show(const ScheduledEventData* event) {
    Image& image = _battlePassImage ? *_battlePassImage : *_image;
    image.SetSprite(event->_homeScreenBanner);
    // An event without a banner picture still shows its timer.
    image.SetActive(event->_homeScreenBanner.HasPath());
    IfThere::Show(_frame, event->_homeScreenBanner.HasPath());
    _timerGroup->SetActive(true);
    std::string countdown;
    ClientScheduledEventUtility::GetEventStatus(event, PlayerAccount(), &countdown);
    // "Ends in: 2d" becomes "2d": the 2 skips the colon and the space. Text without a colon stays
    // whole.
    if (const size_t colon = countdown.find(": "); _battlePassImage && colon != countdown.npos)
        countdown.erase(0, colon + 2);  // it has no room for "Ends in: "
    _timerText->SetText(std::move(countdown));
}

void ActiveEventBanner::Hide() {
    IfThere::Show(_image, false);
    IfThere::Show(_battlePassImage, false);
    IfThere::Show(_frame, false);
    _timerGroup->SetActive(false);
}
