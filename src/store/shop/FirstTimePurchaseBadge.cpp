/*
 * Shows a badge while the account has an active event for first purchases. Initialise may be
 * called again and again: until an event is found it searches anew, and afterwards it only checks
 * that the event still runs. The same check follows each update of the achievements, and once it
 * has failed the status stays off.
 */
#include "store/shop/FirstTimePurchaseBadge.h"
#include "account/PlayerAccount.h"
#include "model/account/UserEventInfo.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/store/StoreCatalogData.h"
#include "model/store/StoreGlobalsData.h"
#include "ui/IfThere.h"
#include "ui/Screens.h"

FIELDS(FirstTimePurchaseBadge, _button, _mainObject)

static Shared<UserEvent> ActiveEvent() {
    return ScheduledEventUtility::GetActiveEventByLabel(PlayerAccount(), ScheduledEventLabel::FirstTimePurchaseEvent);
}

void FirstTimePurchaseBadge::Initialise() {
    if (_firstTimePurchaseEvent)
        return CheckForStillActive();
    SetVisible(false);
    const Shared<UserEvent> event = ActiveEvent();
    _firstTimePurchaseEvent = event ? Records().Get<ScheduledEventData>(event->EventId, true) : nullptr;
    // Listeners are added only past this point, which is reached once, as the event found is kept
    // and ends later calls at the top.
    if (!_firstTimePurchaseEvent)
        return;
    SetVisible(true);
    _activeStatus = true;
    if (_button)
        _button->OnClick.AddListener(
            this, [] { Screens::StoreTab(Records().Get<StoreGlobalsData>()->_specialsStoreTabs.front().Data()); });
    ServiceLocator::Get<AccountManager>()->OnAchievementsUpdated.AddListener(this, &FirstTimePurchaseBadge::CheckForStillActive);
}

void FirstTimePurchaseBadge::CheckForStillActive() {
    if (_activeStatus && ActiveEvent())
        return;
    _activeStatus = false;
    SetVisible(false);
}

void FirstTimePurchaseBadge::SetVisible(bool yesActivate) { IfThere::Show(_mainObject, yesActivate); }

bool FirstTimePurchaseBadge::HideInEventsTab() const {
    // Without an event there is nothing to show, so that counts as hidden too.
    return !_firstTimePurchaseEvent || _firstTimePurchaseEvent->_hideEventCardFromEventsPanel;
}
