#include "meta/events/EventsPanel.h"
#include "account/PlayerAccount.h"
#include "assets/ClientStaticDataManager.h"
#include "meta/events/EventCard.h"
#include "model/account/AccountProgressInfo.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "services/DebugMember.h"
#include "ui/bars/TopBarHUD.h"
#include "ui/goals/ClientScheduledEventUtility.h"

FIELDS(EventsPanel, _topNav, _backButton, _eventCardPrefab, _eventContent)
DEBUG_MEMBER(EventsPanel::Debug_ShowHiddenEvents, DebugToggleAttribute("Events/Show Hidden Events"))

static constexpr double DAY = 86'400;

void EventsPanel::Init() {
    Panel::Init();
    AllowBreadcrumb = true;
    _topNav->Init(_accountManager, _staticDataManager);
    _backButton->OnClick.AddListener(this, &Panel::Back);
    _accountManager->DayBegan.AddListener(this, &EventsPanel::RefreshEventList);
    _accountManager->OnAchievementsUpdated.AddListener(this, &EventsPanel::RefreshEventList);
}

void EventsPanel::OnOpen() {
    Panel::OnOpen();
    _topNav->RedrawAll();
    RefreshEventList();
    _accountManager->SaveLastEventViewed();
}

static bool BeginsSoon(const ScheduledEventData* event) {
    const UserAccount& account = PlayerAccount();
    if (ScheduledEventUtility::GetActiveEvent(event, account) || event->_numDaysToShowBeforeStart <= 0 ||
        account.AccountProgress->AccountLevel < event->_accountLevelRequirement)
        return false;
    const double wait = ScheduledEventUtility::GetNextStartTime(event, account) - UnixTimeUtility::NowDateTime();
    return wait > 0 && wait < event->_numDaysToShowBeforeStart * DAY;
}

void EventsPanel::RefreshEventList() {
    if (State() != PanelState::Open)
        return;
    _eventContent->DestroyChildren();
    auto add = [this](const ScheduledEventData* event) { _eventCardPrefab.Instantiate(_eventContent.Get())->Init(event); };
    for (const ScheduledEventData* event : ClientScheduledEventUtility::RunningEvents())
        if (!event->_hideEventCardFromEventsPanel || Debug_ShowHiddenEvents)
            add(event);
    for (const ScheduledEventData* event : AllRecords<ScheduledEventData>())
        if (BeginsSoon(event))
            add(event);
}
