#include "account/AccountManager.h"
#include "meta/home/PopupManager.h"
#include "ui/goals/ClientScheduledEventUtility.h"

/// The first that has something to show today. A message box counts as shown, too, or it would come again for ever.
bool PopupManager::CheckEvents() {
    using Events = ClientScheduledEventUtility;
    for (const ScheduledEventData* event : Events::RunningEvents())
        if (event->_showPopupOnLaunch && (event->_canShowFirstSession || !_orcBossDefeatedThisSession) &&
            Events::ShouldOpen(event) &&
            (Events::OpenEventPanel(event, false) || event->_eventCardLinkType == EventCardLinkType::MessageBox)) {
            _accountManager->SaveEventViewed(event->_guid);
            return true;
        }
    return false;
}
