#include "account/PrefsWrapper.h"
#include "model/account/UserInventory.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "tests/meta/campaign/MapTest.h"
#include "tests/store/StoreTest.h"
#include "ui/boxes/ConfirmGemSpendPanel.h"

struct SpendingTest : MapTest {
    void Spend(CurrencyData* currency) {
        ConfirmGemSpendPanel::Show(CostData(currency, 40), [this] { Paid++; });
        Robot::Run(0.3f);
    }
    const GlobalsData& Globals = *Records().Globals();
    int Paid = 0;
};

TEST_F(SpendingTest, OnlyWhatIsPreciousIsConfirmed) {
    Spend(Globals._softCurrency);
    EXPECT_EQ(Paid, 1);
    Spend(Globals._hardCurrency);
    Panels->Close<ConfirmGemSpendPanel>(true);
    Spend(Globals._hardCurrency);
    Robot::Tap("_changeSettingsToggle");
    Robot::Tap("_confirmButton");
    EXPECT_EQ(Paid, 2);

    Spend(Globals._hardCurrency);
    EXPECT_EQ(Paid, 3);
    EXPECT_TRUE(Account->UserPrefs()->ConfirmModUnequip);
    Spend(Globals._allianceCoinCurrency);
    EXPECT_EQ(Paid, 3);
    EXPECT_FALSE(Robot::Find("_changeSettingsToggle"));
}

TEST_F(SpendingTest, ARefillShowsTheDaysPricesAndIsFreeWhenThatFallsDue) {
    ChangeVigour([](UserEnergy& vigour) {
        vigour.LastFreeEnergyTime = vigour.LastPaidRefreshTime = UnixTimeUtility::Now();
        vigour.TotalPaidRefreshes = 1;
    });
    Screens::BuyEnergy(Globals._campaignEnergy);
    EXPECT_EQ(TextAt("_buyButton/_text"), "80");
    EXPECT_EQ(CountShown("_buyTierClaimedGroup"), 1);
    EXPECT_EQ(CountShown("_buyTierSaleGroup"), 1);
    EXPECT_TRUE(TextAt("_freeEnergyTimer").starts_with("Next FREE energy in <color=yellow>"));

    ChangeVigour([](UserEnergy& vigour) { vigour.LastFreeEnergyTime = 0; });
    Robot::Run(0.3f);
    EXPECT_TRUE(Robot::CanTap("_claimFreeButton"));
    EXPECT_EQ(TextAt("_rewardAmount"), "30");

    Screens::BuyEnergy(Globals._raidEnergy);
    EXPECT_EQ(TextsOf("_buyTierCostTexts"), (Texts{"60", "120"}));
    EXPECT_FALSE(Robot::Find("_freeEnergyTimer"));
}

TEST_F(SpendingTest, WhoCannotPayIsShownWhatHeLacks) {
    Change([](UserAccount& account) { account.Currencies.Edit().Items["gems"] = 0; });
    Screens::BuyEnergy(Globals._raidEnergy);
    Robot::Run(0.3f);
    Robot::Tap("_buyButton");
    Robot::Run(0.3f);
    EXPECT_TRUE(Robot::Find("BuyCurrencyPanel") && !Robot::Find("BuyEnergyPanel"));
    Screens::BuyCurrency(Records().Get<CurrencyData>("field-notes"));
    EXPECT_TRUE(Robot::Find("ItemDeepLinkPopUpPanel") && !Robot::Find("BuyCurrencyPanel"));
}

TEST_F(StoreTest, ARefillUnderWayIsNotSoldAgainForItsOldPrice) {
    auto open = [] {
        Screens::BuyEnergy(Records().Globals()->_raidEnergy);
        Robot::Run(0.3f);
    };
    open();
    Servers.Set({.What = Fault::Slow, .Path = "/api/store/addenergy", .Seconds = 60});
    Robot::Tap("BuyEnergyPanel/_buyButton");
    Robot::Tap("BuyEnergyPanel/_closeButtons");
    Robot::Run(0.5f);
    open();
    EXPECT_FALSE(Robot::At<Button>("BuyEnergyPanel/_buyButton").Interactable());
    Servers.Set({});
    ASSERT_TRUE(WaitUntil([] { return Gems() == 940; }));
    Robot::Run(0.3f);
    EXPECT_EQ(TextAt("BuyEnergyPanel/_buyButton/_text"), "120");
    EXPECT_TRUE(Robot::At<Button>("BuyEnergyPanel/_buyButton").Interactable());
}

TEST_F(StoreTest, ARefillThatWasGivenUpAndComesLateIsNotPaid) {
    Screens::BuyEnergy(Records().Globals()->_raidEnergy);
    Robot::Run(0.3f);
    Servers.Set({.What = Fault::Late, .Path = "/api/store/addenergy", .Seconds = 3600, .Status = 504, .Times = 1});
    Robot::Tap("BuyEnergyPanel/_buyButton");
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton"));
    Robot::Run(0.5f);
    Robot::Tap("NetworkRetryPanel/_closeButton");
    ASSERT_TRUE(WaitUntil([] { return !ServiceLocator::Get<AccountManager>()->NeedsRefresh(); }));
    Robot::Run(0.5f);
    EXPECT_EQ(Gems(), 1000);
    Screens::BuyEnergy(Records().Globals()->_raidEnergy);
    Robot::Run(0.5f);
    ClientTest::Tap("BuyEnergyPanel/_buyButton");
    ASSERT_TRUE(WaitUntil([] { return Gems() == 940; }));
    LetArrive("/api/store/addenergy");
    Await(ServiceLocator::Get<AccountManager>()->RefreshAccount());
    EXPECT_EQ(Gems(), 940);
    ForgetComplaints();
}

TEST_F(StoreTest, ARefillWhoseAnswerWasLostIsNotOfferedForItsOldPrice) {
    Screens::BuyEnergy(Records().Globals()->_raidEnergy);
    Robot::Run(0.3f);
    Servers.Set({.What = Fault::CutLine, .Path = "/api/store/addenergy", .Times = 1});
    Robot::Tap("BuyEnergyPanel/_buyButton");
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton"));
    Robot::Run(0.5f);
    Robot::Tap("NetworkRetryPanel/_closeButton");
    ASSERT_TRUE(WaitUntil([] { return Gems() == 940; }));
    Robot::Run(0.3f);
    EXPECT_EQ(TextAt("BuyEnergyPanel/_buyButton/_text"), "120");
    ForgetComplaints();
}
