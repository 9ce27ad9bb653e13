#include "battle_hud/panels/RaidTrackerPanel.h"
#include "battle_hud/panels/RaidTrackerUnitInfoComponent.h"
#include "model/units/UnitDataTracker.h"
#include "tests/battle_hud/HudTest.h"

struct RaidTrackerPanelTest : HudTest {
    /// Each with its back and front bar.
    static std::string Rows() {
        std::string rows;
        for (const auto* row : Robot::At("RaidTrackerPanel").Owner().GetAllInChildren<RaidTrackerUnitInfoComponent>()) {
            const auto texts = row->Owner().GetAllInChildren<Text>();
            const auto bars = row->Owner().GetAllInChildren<Slider>();
            rows += Format("{0} {1} {2} {3}; ", texts[0]->Value(), texts[1]->Value(), bars[0]->Value(), bars[1]->Value());
        }
        return rows;
    }
    void Choose(std::string_view place) {
        Robot::Tap(place);
        Run(0.6f);
    }
};

TEST_F(RaidTrackerPanelTest, RanksTheHeroesByWhatIsChosen) {
    StartAtPeace("toll-bridge", {{"brannoc"}, {"isolde"}});
    for (Unit* hero : Units->PlayerUnits())
        hero->DataTracker = std::make_shared<UnitDataTracker>();
    UnitDataTracker &brannoc = *Units->PlayerUnits()[0]->DataTracker, &isolde = *Units->PlayerUnits()[1]->DataTracker;
    brannoc.TrackStatDealt(StatType::HitPoints, -500, false);
    isolde.TrackStatDealt(StatType::HitPoints, -1500, false);
    isolde.TrackStatDealt(StatType::HitPoints, -500, true);
    brannoc.TrackStatRecieved(StatType::HitPoints, -70, -70, false);
    EXPECT_EQ(Rows(), "");
    Choose("_toggleOnOff");
    EXPECT_EQ(Rows(), "Isolde 2,000 1 0.75; Brannoc 500 0.25 0.25; ");
    Choose("_healingToggle");
    EXPECT_EQ(Rows(), "Brannoc 0 0 0; Isolde 0 0 0; ");
    Choose("_tankToggle");
    EXPECT_EQ(Rows(), "Brannoc 70 1 1; Isolde 0 0 0; ");
    Choose("_toggleOnOff");
    EXPECT_EQ(Rows(), "");
}

TEST_F(RaidTrackerPanelTest, ItsButtonComesBackAfterTheFirstBattles) {
    Start(ParamsOf("road-home"));
    EXPECT_FALSE(Robot::Find("_toggleOnOff"));
    Encounters->ForceEndCombat(false, false);
    Finish();
    Start(ParamsOf("toll-bridge"));
    EXPECT_TRUE(Robot::CanTap("_toggleOnOff"));
}
