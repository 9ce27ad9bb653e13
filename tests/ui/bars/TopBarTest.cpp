/*
 * Checks that the top bar of the home screen follows the account's energy, money and name, and
 * that its plus buttons lead to the right offers. Open signs in before it makes the home panel;
 * later changes arrive through Send, and the texts on the screen must follow them.
 */
#include "engine/canvas/Canvas.h"
#include "engine/scene/Pattern.h"
#include "meta/home/HomePanel.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "tests/meta/home/HomeTest.h"
#include "ui/bars/CurrencyBar.h"
#include "ui/Screens.h"

struct TopBarTest : HomeTest {
    void Open() {
        SignIn();
        Make({"HomePanel"})->Open<HomePanel>();
        Robot::Settle();
    }
    void SendVigour(int amount) {
        Send(
            R"({"Energies": {"UserEnergies": {"vigour": {"EnergyData": "vigour", "LastRefreshTime": 999999940, "EnergyAmount": )" +
            NumberText(amount) + "}}}}");
    }
};

TEST_F(TopBarTest, EnergyCountsDownUntilItIsFull) {
    Open();
    EXPECT_FALSE(Robot::Find("_campaignEnergyTimer")) << "the account has no such energy";
    SendVigour(12345);
    EXPECT_EQ(TextAt("_campaignEnergyText"), "<size=120%> 12,345<color=#8A7F6B><b>/</b></size>20,000</color>");
    // One point is missing. With 40 s left at NOW + 200 it is due at NOW + 240, which fits the 4m
    // shown first, and NOW + 241 is just past it.
    SendVigour(19999);
    EXPECT_EQ(TextAt("_campaignEnergyTimer"), "4m");

    Clock::Stop(NOW + 200);
    Robot::Run(1.1f);
    EXPECT_EQ(TextAt("_campaignEnergyTimer"), "40s");
    Clock::Stop(NOW + 241);
    Robot::Run(1.1f);
    EXPECT_FALSE(Robot::Find("_campaignEnergyTimer"));
}

TEST_F(TopBarTest, APlayersNameIsShownLiterally) {
    Open();
    auto heightOf = [this](const std::string& name) {
        Send(R"({"UserInfo": {"GuildName": ")" + name + "\"}}");
        Robot::Settle();
        return Robot::At("_welcomeText").Place().Height;
    };
    // Shown literally, the tags make the text long enough to wrap. Read as markup they would
    // vanish, and both names would be equally high.
    EXPECT_GT(heightOf("<b></b> <b></b> <b></b> Al"), heightOf("Al")) << "it takes another line";
}

TEST_F(TopBarTest, EachPlusLeadsToMoreOfItsOwn) {
    Build(Screens::StoreBundles, "store");
    Build(Screens::BuyEnergy, "refill");
    Open();
    for (const char* plus : {"_addSoftCurrency", "_addHardCurrency", "_addCampaignEnergy"})
        Robot::Tap(plus);
    // Both currencies lead to the store, each with its own id, and the energy leads to its refill.
    EXPECT_EQ(Taken, (std::vector<std::string>{"store gold", "store gems", "refill vigour"}));
}

TEST_F(TopBarTest, BothBarsFollowTheMoney) {
    Open();
    auto* bar = Templates::Instantiate("CurrencyBar", &Canvas::Screen().Owner())->Get<CurrencyBar>();
    bar->Init(Records->Get<CurrencyData>("scroll"));
    Send(R"({"Currencies": {"Items": {"gold": 1234567, "scroll": 1000}}})");
    EXPECT_EQ(TextAt("_softCurrencyText") + " " + TextAt("_amount"), "1,234,567 1,000");
    EXPECT_EQ(Robot::At<Image>("_icon").Icon(), "tied-scroll");

    // The bar is switched off while the amount changes, so it has to read the account again when
    // it is switched on.
    bar->SetActive(false);
    Send(R"({"Currencies": {"Items": {"scroll": 3}}})");
    bar->SetActive(true);
    EXPECT_EQ(TextAt("_amount"), "3");
}
