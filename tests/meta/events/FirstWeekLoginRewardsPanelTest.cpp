#include "meta/events/FirstWeekLoginRewardsPanel.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEventInfo.h"
#include "model/events/ScheduledEventData.h"
#include "tests/content/AdvancedScreenTest.h"

TEST_F(AdvancedScreenTest, TheFirstWeekShowsAsManyDaysAsItsEventHas) {
    UIManager* ui = Make({"FirstWeekLoginRewardsPanel"});
    ui->Open<FirstWeekLoginRewardsPanel>();
    EXPECT_TRUE(TookError("Failed to retrieve active daily login event"));
    Robot::Run(1);
    Robot::Tap("_closeButton");
    Robot::Run(1);

    auto event = std::make_shared<UserEvent>();
    event->EventId = "good-harvest-2";
    Catalogue.Get<ScheduledEventData>(event->EventId)->_eventLabel = ScheduledEventLabel::FirstTimeEvent;
    Change([&](UserAccount& account) { account.EventInfo.Edit().ActiveEvents = {event}; });
    ui->Open<FirstWeekLoginRewardsPanel>();
    Robot::Run(1);
    EXPECT_EQ(CountShown("_rewardItems"), 4);
}
