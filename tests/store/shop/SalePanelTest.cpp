/*
 * Follows the sale panel through restarts and a moving clock: how often it comes, and what it
 * waits for. Sales() plays until home and counts the panels answered there.
 */
#include "account/PrefsWrapper.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/device/Purchases.h"
#include "tests/store/StoreTest.h"

struct SalePanelTest : StoreTest {
    SalePanelTest() { GetsOffers = true; }
    /// Since the last start.
    int Sales() {
        Robot::Run(1);  // one comes when home is seen
        EXPECT_TRUE(PlayUntilHome()) << Player::Sees();
        return int(std::ranges::count(Player.Answered, "SalePanel"));
    }
};

TEST_F(SalePanelTest, ComesOnceInTwoDays) {
    EXPECT_EQ(Sales(), 1) << Player::Sees();
    Restart();
    EXPECT_EQ(Sales(), 0);
    for (int days : {2, 1}) {
        // The first step is 171,800 seconds, just short of two days. The second adds 85,400, which
        // makes 257,200 and lets the sale come again.
        Clock::Set(Clock::Now() + days * 86'400 - 1000);
        Restart();
    }
    EXPECT_EQ(Sales(), 1);
}

TEST_F(SalePanelTest, WaitsForThePlatformsStoreAndForAFreeHome) {
    // Forgotten and saved before the launch, or a sale already viewed could keep the panel away.
    ServiceLocator::Get<AccountManager>()->UserPrefs()->SalesViewed.clear();
    ServiceLocator::Get<AccountManager>()->SaveUserPrefs();
    Purchases::Local.Delay = 5;
    Launch();
    ASSERT_TRUE(PlayUntil([] {
        auto* records =
            ServiceLocator::IsBound<ClientStaticDataManager>() ? ServiceLocator::Get<ClientStaticDataManager>() : nullptr;
        if (records && records->IsReady())
            records->Get<StoreEntryData>("for-a-long-night")->_useIAP = true;
        return Player::IsAtHome();
    }));
    Screens::Inventory();
    Robot::Run(7);
    EXPECT_FALSE(Robot::Find("SalePanel"));
    Robot::PressKey(Key::Escape);
    EXPECT_TRUE(WaitFor("SalePanel/_close"));
    // The delay is static and would outlive this test.
    Purchases::Local.Delay = 0;
    ForgetComplaints();
}
