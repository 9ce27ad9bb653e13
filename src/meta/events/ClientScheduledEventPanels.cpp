/*
 * Decides whether an event should open by itself today and leads each event to the screen that its
 * link type names. Panels are reopened first and then handed the event.
 */
#include "account/PlayerAccount.h"
#include "account/PrefsWrapper.h"
#include "meta/events/AchievementEventPanel.h"
#include "meta/events/ContributionEventPanel.h"
#include "meta/events/DailyAchievementEventPanel.h"
#include "meta/events/DailyLoginRewardPanel.h"
#include "meta/events/EventLoginRewardsPanel.h"
#include "meta/home/HomePanel.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/Reopen.h"
#include "ui/Screens.h"

// An event viewed today isn't opened again until the date changes. After that, a consecutive login
// event also needs a reward to claim, while other types open regardless.
bool ClientScheduledEventUtility::ShouldOpen(const ScheduledEventData* data) {
    const StoredDate* viewed = ServiceLocator::Get<AccountManager>()->UserPrefs()->EventsViewed.Find(data->_guid);
    if (viewed && DateTime(*viewed).Date() == UnixTimeUtility::Today())
        return false;
    return data->_eventType != ScheduledEventType::ConsecutiveLogin ||
           ScheduledEventUtility::TotalLoginRewardsToClaim(data, PlayerAccount(),
                                                           UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today())) > 0;
}

// True means that a screen was opened. With checkIfShouldOpen off, the daily limit is skipped, as
// suits a direct request.
bool ClientScheduledEventUtility::OpenEventPanel(const ScheduledEventData* eventData, bool checkIfShouldOpen) {
    if (checkIfShouldOpen && !ShouldOpen(eventData))
        return false;
    switch (eventData->_eventCardLinkType) {
    case EventCardLinkType::None:
        Log::Error("Attempted to open panel for event id " + eventData->_guid + " but no valid configuration is implemented.");
        return false;
    // The call itself tells nothing, so IsBuilt supplies the answer.
    case EventCardLinkType::CombatSequence: Screens::EventBattles(eventData); return Screens::EventBattles.IsBuilt();
    case EventCardLinkType::WorldContribution: Reopen<ContributionEventPanel>()->Initialize(eventData); return true;
    case EventCardLinkType::EventLeaderboard: Screens::Leaderboards({eventData->_eventLeaderboard}); return true;
    case EventCardLinkType::Achievements: Reopen<AchievementEventPanel>()->Initialize(eventData); return true;
    case EventCardLinkType::CampaignSelect: Reopen<HomePanel>()->OpenCampaignSubMenu(); return true;
    // A message box is no event panel, so the caller is told that none was opened.
    case EventCardLinkType::MessageBox: MessageBoxPanel::ShowMessageBox(eventData->_name, eventData->_description); return false;
    case EventCardLinkType::MonthlyLogin: Reopen<DailyLoginRewardPanel>()->Initialize(eventData); return true;
    case EventCardLinkType::EventLogin: Reopen<EventLoginRewardsPanel>()->Initialize(eventData); return true;
    case EventCardLinkType::DailyAchievement: Reopen<DailyAchievementEventPanel>()->Setup(eventData); return true;
    }
    // Reached when the stored link type matches none of the cases.
    return false;
}
