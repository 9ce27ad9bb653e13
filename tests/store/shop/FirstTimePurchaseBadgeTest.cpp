/*
 * Ties the first-purchase badge to its offer: an active event brings both, and a recorded store
 * pack ends both. The account is edited in steps, and the badge and StoreUtility are asked after
 * them.
 */
#include "store/shop/FirstTimePurchaseBadge.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEventInfo.h"
#include "model/store/StoreUtility.h"
#include "tests/content/AdvancedScreenTest.h"

TEST_F(AdvancedScreenTest, TheFirstPurchaseIsAdvertisedWhileItsEventRuns) {
    auto& badge = Show<FirstTimePurchaseBadge>();
    auto isShown = [&] {
        // Set up anew at each look, so that the badge is judged by the account as it is now.
        badge.Initialise();
        return CountShown("_mainObject") == 1 && badge.ActiveStatus();
    };
    auto hasOffer = [&] { return StoreUtility::HasFirstPurchaseOffer(*Account->UserAccount()); };
    EXPECT_FALSE(isShown());
    EXPECT_FALSE(hasOffer());
    auto setEvents = [&](std::vector<Shared<UserEvent>> events) {
        Change([&](UserAccount& account) { account.EventInfo.Edit().ActiveEvents = events; });
    };
    auto event = std::make_shared<UserEvent>();
    event->EventId = "opening-week";
    setEvents({event});
    EXPECT_TRUE(isShown());
    EXPECT_TRUE(hasOffer());
    // The event still runs here, so it is the recorded pack alone that ends the offer.
    Change([](UserAccount& account) { account.AccountProgress.Edit().StorePacksPurchased["first-shelf"] = 1; });
    EXPECT_FALSE(hasOffer());
    setEvents({});
    EXPECT_FALSE(isShown());
    setEvents({event});
    EXPECT_FALSE(isShown()) << "once over, it stays so";
}
