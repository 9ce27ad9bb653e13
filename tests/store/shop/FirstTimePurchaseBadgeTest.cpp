#include "store/shop/FirstTimePurchaseBadge.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEventInfo.h"
#include "model/events/ScheduledEventData.h"
#include "tests/content/AdvancedScreenTest.h"

TEST_F(AdvancedScreenTest, TheFirstPurchaseIsAdvertisedWhileItsEventRuns) {
    auto& badge = Show<FirstTimePurchaseBadge>();
    auto isShown = [&] {
        badge.Initialise();
        return CountShown("_mainObject") == 1 && badge.ActiveStatus();
    };
    EXPECT_FALSE(isShown());
    Catalogue.Get<ScheduledEventData>("housewarming")->_eventLabel = ScheduledEventLabel::FirstTimePurchaseEvent;
    auto setEvents = [&](std::vector<Shared<UserEvent>> events) {
        Change([&](UserAccount& account) { account.EventInfo.Edit().ActiveEvents = events; });
    };
    auto event = std::make_shared<UserEvent>();
    event->EventId = "housewarming";
    setEvents({event});
    EXPECT_TRUE(isShown());
    setEvents({});
    EXPECT_FALSE(isShown());
    setEvents({event});
    EXPECT_FALSE(isShown()) << "once over, it stays so";
}
