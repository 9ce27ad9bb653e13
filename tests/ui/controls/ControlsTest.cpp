#include "engine/canvas/Canvas.h"
#include "engine/scene/Pattern.h"
#include "tests/ui/ScreenTest.h"
#include "ui/boxes/ErrorStingerPanel.h"
#include "ui/controls/Lockable.h"
#include "ui/controls/QLVButton.h"
#include "ui/controls/QLVDropdown.h"
#include "ui/controls/QLVFancyButtonToggle.h"
#include "ui/controls/QLVToggle.h"

struct ControlsTest : ScreenTest {
    void Open(const std::string& text) {
        Templates::Add("Sheet.xml", "<Column>" + text + "</Column>");
        Templates::ForgetPatterns();
        Templates::Instantiate("Sheet", &Canvas::Screen().Owner());
        Robot::Settle();
    }
};

TEST_F(ControlsTest, DisabledButtonTellsOfTaps) {
    Open("<QLVButton text='Buy'/>");
    auto& button = Robot::At<QLVButton>("QLVButton");
    int clicks = 0, refused = 0;
    button.OnClick.AddListener([&] { clicks++; });
    button.OnClickDisabled.AddListener([&] { refused++; });
    Robot::Tap("QLVButton");
    button.SetInteractable(false);
    Robot::Tap("QLVButton");
    Robot::Drag("QLVButton", {0, 30});  // as when a list is scrolled
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(refused, 1);
}

TEST_F(ControlsTest, DropdownChoosesFromItsListAndClosesBesideIt) {
    Open("<QLVDropdown/>");
    auto& sort = Robot::At<QLVDropdown>("QLVDropdown");
    std::string log;
    sort.OnOpenMenu.AddListener([&](bool open) { log += open ? "open " : "closed "; });
    sort.OnValueChanged.AddListener([&](int value) { log += std::to_string(value) + " "; });
    sort.SetOptions({"Default", "Gear", "Level"});
    Robot::Tap("QLVDropdown");
    Robot::Settle();
    Robot::Tap("_menu/_item");  // the last one lies on top
    Robot::Settle();
    EXPECT_EQ(std::exchange(log, {}), "open closed 2 ");
    EXPECT_EQ(Robot::At<Text>("_captionText").Value(), "Level");
    EXPECT_EQ(Robot::Find("_list"), nullptr);
    Robot::Tap("QLVDropdown");
    Robot::Settle();
    Input::TouchDown(0, {5, 5});
    Robot::Run(0.1f);
    Input::TouchUp(0, {5, 5});
    Robot::Settle();
    EXPECT_EQ(log, "open closed ");
    EXPECT_FALSE(sort.IsOpen());
}

TEST_F(ControlsTest, SwitchShowsItsPositionAndTellsOnlyWhatThePlayerChanges) {
    Open("<QLVFancyButtonToggle _defaultValue='yes'/>");
    auto& toggle = Robot::At<QLVFancyButtonToggle>("QLVFancyButtonToggle");
    EXPECT_TRUE(toggle.Value());
    std::string log;
    toggle.OnValueChanged.AddListener([&](bool on) { log += on ? "on " : "off "; });
    toggle.SetValue(false, true);
    EXPECT_TRUE(Robot::Find("_offGroup"));
    EXPECT_FALSE(Robot::Find("_onGroup"));
    toggle.SetValue(true, true);
    EXPECT_EQ(log, "");
    Robot::Tap("QLVFancyButtonToggle");
    EXPECT_EQ(log, "off ");
}

TEST_F(ControlsTest, LockOpensBeforeThePlayersEyes) {
    Open("<Door icon='shop' text='Store'/>");
    auto& door = Robot::At<Lockable>("Door");
    door.Setlocked(true, "");
    EXPECT_TRUE(door.IsLocked());
    EXPECT_EQ(Robot::Find("_button"), nullptr);
    door.PlayUnlockAnimation();
    EXPECT_FALSE(door.IsLocked());
    Robot::Run(0.5f);
    EXPECT_FALSE(door.Button()->Interactable());
    Robot::Run(0.4f);
    EXPECT_TRUE(door.Button()->Interactable());
    EXPECT_TRUE(Robot::Find("_lock"));
    Robot::Tap("_button");  // through what is left of the lock
    Robot::Run(0.6f);
    EXPECT_FALSE(Robot::Find("_lock"));
    door.Setlocked(true, "");  // and shut again while it opens
    door.PlayUnlockAnimation();
    Robot::Run(0.8f);
    door.Setlocked(true, "");
    Robot::Run(1);
    EXPECT_TRUE(door.IsLocked());
    Robot::Tap("_lock");
    door.PlayUnlockAnimation();  // and left while it opens
    Robot::Run(0.2f);
    door.SetActive(false);
    door.SetActive(true);
    EXPECT_FALSE(door.IsLocked());
    Robot::Tap("_button");
}

TEST_F(ControlsTest, StingerGoesByItselfAndLetsTouchesThrough) {
    Make({"ErrorStingerPanel"});
    ErrorStingerPanel::Show("First");
    Robot::Run(2);
    ErrorStingerPanel::Show("Second");
    Robot::Run(2);
    EXPECT_EQ(Robot::At<Text>("_text").Value(), "Second");
    EXPECT_EQ(Canvas::Screen().WidgetAt(Canvas::Screen().PixelOf(Robot::At("_text"))), nullptr);
    Robot::Run(1);
    EXPECT_EQ(Robot::Find("ErrorStingerPanel"), nullptr);
}

TEST_F(ControlsTest, ToggleShowsItsExtrasWhileSelected) {
    Open("<Row class='QLVToggle' frame='tab' size='200'><Box id='_enableWhileSelected'/></Row>");
    EXPECT_FALSE(Robot::Find("_enableWhileSelected"));
    Robot::Tap("Row");
    EXPECT_TRUE(Robot::Find("_enableWhileSelected"));
    Robot::At<QLVToggle>("Row").SetIsOnSilently(false);
    EXPECT_FALSE(Robot::Find("_enableWhileSelected"));
}

TEST_F(ControlsTest, VeryWideScreensGoByTheirHeightToo) {
    Make({});
    Canvas& canvas = Canvas::Screen();
    for (auto [width, units] : {std::pair(2500, Vec2(2231, 892)), {1800, {1920, 1067}}, {4000, {3456, 864}}}) {
        canvas.SetPixels(width, 1000);
        Robot::Run(0.1f);
        EXPECT_EQ(glm::round(canvas.ToUnits({width, 1000})), units);
    }
}
