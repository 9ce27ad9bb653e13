/*
 * Plays from launch to the raid screens and checks that Escape takes back one step at a time. A
 * tap waits until its target can be tapped, and a press is followed by a wait for the control that
 * it should uncover.
 */
#include "tests/start/ClientTest.h"

using BackKeyTest = ClientTest;

TEST_F(BackKeyTest, EachPressUndoesOneStepAndAtHomeNone) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    for (const char* step : {"HomePanel/_raidSelect", "CampaignPanelCombo/_fightButton", "RaidConfigPanel/_sortRosterDropDown"}) {
        ASSERT_TRUE(PlayUntil([&] { return Robot::CanTap(step); })) << step;
        Robot::Tap(step);
    }
    // Three taps are followed by four presses. The drop-down goes first, then the raid screen,
    // then the campaign; the fourth press finds nothing left to undo, so the home button must
    // still be there.
    for (const char* uncovered :
         {"RaidConfigPanel/_goBtn", "CampaignPanelCombo/_fightButton", "HomePanel/_raidSelect", "HomePanel/_raidSelect"}) {
        Robot::Run(1);
        Robot::PressKey(Key::Escape);
        ASSERT_TRUE(WaitFor(uncovered)) << uncovered << "; " << Player::Sees();
    }
}

TEST_F(BackKeyTest, AWindowWithinAScreenClosesFirst) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    for (const char* step : {"HomePanel/_raidSelect", "CampaignPanelCombo/_fightButton",
                             "RaidConfigPanel/_toggleSavePresetSquadButton", "RaidConfigPanel/_editTabButton"}) {
        ASSERT_TRUE(PlayUntil([&] { return Robot::CanTap(step); })) << step;
        Robot::Tap(step);
    }
    ASSERT_TRUE(WaitFor("RaidConfigPanel/_cancelNewTabNameButton"));
    Robot::PressKey(Key::Escape);
    EXPECT_TRUE(WaitFor("RaidConfigPanel/_editTabButton"));
}
