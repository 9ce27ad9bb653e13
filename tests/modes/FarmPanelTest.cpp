/*
 * Opens the farming panel with a chosen amount of energy and reads its buttons and texts back as
 * one line. The first test follows the number of attempts while the energy changes, the second a
 * battle whose keys have run out.
 */
#include "tests/meta/campaign/MapTest.h"

struct FarmPanelTest : MapTest {
    void OpenWith(int energy) {
        ChangeVigour([&](UserEnergy& vigour) { vigour.EnergyAmount = energy; });
        Screens::Farm(Battle("eel-market"), nullptr);
        Robot::Run(0.3f);
    }
    static std::string Shown() {
        return std::string(Robot::Find("_subtractButton") ? "-" : "") + TextAt("_battleAttempts") +
               (Robot::Find("_addButton") ? "+" : "") + " for " + TextAt("_farmButton/_text");
    }
};

TEST_F(FarmPanelTest, TheEnergyLimitsTheAttempts) {
    // An attempt costs 5, so 23 pay for 4; 900 would pay for 180 but stop at 50. The case with 4
    // must come last, because it leaves the button on screen that is tapped next.
    for (auto [energy, shown] :
         {std::pair{23, "1/4+ for 5"}, {900, "1/50+ for 5"}, {5, "1/1 for 5"}, {4, "Need more energy for 5"}}) {
        OpenWith(energy);
        EXPECT_EQ(Shown(), shown);
        EXPECT_EQ(bool(Robot::Find("_addEnergyButton")), energy < 5);
    }
    Robot::Tap("_addEnergyButton");
    ChangeVigour([](UserEnergy& vigour) { vigour.EnergyAmount = 23; });
    Screens::BuyEnergy.Close(true);
    Robot::Run(0.3f);
    Robot::Tap("_addButton");
    Robot::Drag("_attemptsSlider", {400, 0});
    EXPECT_EQ(Shown(), "-4/4 for 20");
    // One less than 4 would be 3, but 10 pay for just 2, so the number drops to that.
    ChangeVigour([](UserEnergy& vigour) { vigour.EnergyAmount = 10; });
    Robot::Tap("_subtractButton");
    EXPECT_EQ(Shown(), "-2/2 for 10");
}

TEST_F(FarmPanelTest, ClosesWhenTheEnergyIsGoneForGood) {
    Change([](UserAccount& account) {
        UserEnergy& keys = account.Energies.Edit().UserEnergies["trial-keys"];
        keys.EnergyAmount = 0;
        // Stamped as refreshed now, so that no refill is due when the panel opens.
        keys.LastRefreshTime = UnixTimeUtility::Now();
    });
    Screens::Farm(Battle("toll-cart"), nullptr);
    Robot::Run(0.3f);
    EXPECT_FALSE(Robot::Find("FarmPanel"));
}
