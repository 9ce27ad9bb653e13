/*
 * Checks the level and experience bar on the home screen and the banner with the player's title.
 * The account stands at level 2 with 10 points, which shows as "2 0.10"; an animation shows other
 * numbers for a while, calls back at its end and then returns to these.
 */
#include "engine/canvas/Canvas.h"
#include "engine/scene/Pattern.h"
#include "meta/home/HomePanel.h"
#include "tests/meta/home/HomeTest.h"
#include "ui/controls/PlayerProfileIconFill.h"
#include "ui/controls/PlayerTitle.h"

struct PlayerProfileTest : HomeTest {
    PlayerProfileTest() {
        SignIn(R"({"AccountProgress": {"AccountLevel": 2, "AccountXPProgress": 10}})");
        Make({"HomePanel"})->Open<HomePanel>();
        Profile = &Robot::At<PlayerProfileIconFill>("_playerProfileIcon");
    }
    static std::string Shown() { return Format("{0} {1:F2}", TextAt("_levelText"), Robot::At<Slider>("_xpSlider").Value()); }

    PlayerProfileIconFill* Profile;
    std::vector<std::string> Ends;
    // Notes what is on the screen at the very moment of the call, so the tests see both how often
    // it comes and what stood there.
    Action NoteEnd = [this] { Ends.push_back(Shown()); };
};

TEST_F(PlayerProfileTest, ExperienceFillsLevelByLevelAndThenTheAccountIsShown) {
    // Of the 150 points 20 fill level 3, from 80 to 100, and the other 130 give 0.65 of level 4,
    // which needs 200.
    Profile->AnimateXp(80, 3, 150, NoteEnd);
    EXPECT_EQ(Shown(), "3 0.80");
    Robot::Run(0.43f);
    EXPECT_EQ(Shown(), "3 0.98");
    Robot::Run(2);
    EXPECT_EQ(Ends, std::vector<std::string>{"4 0.65"});
    EXPECT_EQ(Shown(), "2 0.10");
    EXPECT_FALSE(Profile->IsAnimating());
}

TEST_F(PlayerProfileTest, SkippingCallsBackOnce) {
    Profile->AnimateXp(80, 3, 150, NoteEnd);
    Profile->SkipAnimation();
    EXPECT_EQ(Ends.size(), 1u);
    Profile->SkipAnimation();
    Robot::Run(3);
    EXPECT_EQ(Ends.size(), 1u);
    EXPECT_EQ(Shown(), "2 0.10");
}

TEST_F(PlayerProfileTest, FillingEndsAtALevelThatNeedsNothing) {
    // Level 4 takes the 50 points it lacks of 200. Level 5 asks for none, so the bar stays full
    // there and the other 950 lead no further.
    Profile->AnimateXp(150, 4, 1000, NoteEnd);
    Robot::Run(1.5f);
    EXPECT_EQ(Ends, std::vector<std::string>{"5 1.00"});
}

TEST_F(PlayerProfileTest, ATitleRunsFromColourToColourAndNoneHidesOrSaysSo) {
    auto* title = Robot::At("HomePanel").Owner().GetInChildren<PlayerTitle>(true);
    title->SetTitle("lord");
    const Color RED{1, 0, 0, 1}, BLUE{0, 0, 1, 1};
    EXPECT_EQ(TextAt("_titleText"), "Öd");
    EXPECT_EQ(Robot::At<Text>("_titleText").Inks(), (CornerInks{{RED, RED}, {BLUE, BLUE}}));
    title->SetTitle("");
    EXPECT_FALSE(Robot::Find("_titleText"));

    // The same empty title that hid the text above gives words here, because this banner is built
    // with _showNullBanner.
    Templates::Build(Templates::Expand("PlayerTitle", {{"_showNullBanner", "yes"}}))
        .Instantiate(&Canvas::Screen().Owner())
        ->Get<PlayerTitle>()
        ->SetTitle("");
    EXPECT_EQ(TextAt("_titleText"), "No Title");
}
