/*
 * Drives a text field with simulated keys, touches and writing, and checks its value, its focus
 * and what it reports. Open builds a small form and hangs listeners on the field that append to
 * one shared log, each entry closed by a bar. Log hands that text over and empties it, so a check
 * sees just what happened since the last call.
 */
#include "engine/canvas/InputField.h"
#include "engine/canvas/Canvas.h"
#include "engine/device/Device.h"
#include "engine/scene/Pattern.h"
#include "tests/ui/ScreenTest.h"

struct InputFieldTest : ScreenTest {
    InputField& Open(const std::string& attributes) {
        Templates::Add("Form.xml", "<Column><Input " + attributes + "/><Box size='300 100' frame='plate'/></Column>");
        // Each test puts its own text under the name Form.xml, so patterns from an earlier one are
        // dropped before Instantiate.
        Templates::ForgetPatterns();
        Templates::Instantiate("Form", &Canvas::Screen().Owner());
        auto& field = Robot::At<InputField>("Input");
        field.OnValueChanged.AddListener([this](const std::string& text) { _log += text + "|"; });
        field.OnSubmit.AddListener([this](const std::string& text) { _log += "submit " + text + "|"; });
        field.OnEndEdit.AddListener([this](const std::string& text) { _log += "end " + text + "|"; });
        return field;
    }
    std::string Log() { return std::exchange(_log, {}); }
    std::string _log;
};

TEST_F(InputFieldTest, TakesWhatIsWrittenUpToItsLimit) {
    auto& field = Open("_characterLimit='6'");
    Robot::Type("Input", "Zoë\n");
    EXPECT_EQ(Log(), "Zoë|");
    // The caret steps in front of the ë, so Backspace takes the o.
    Robot::PressKey(Key::LeftArrow);
    Robot::PressKey(Key::Backspace);
    EXPECT_EQ(Log(), "Zë|");
    // Two of six characters are in use, so the first four of these nine fit in between Z and ë.
    // The tag counts as plain text.
    Device::SetClipboard("<b>abcdef");
    Input::KeyDown(Key::LeftControl);
    Robot::PressKey(Key::V);
    Input::KeyUp(Key::LeftControl);
    EXPECT_EQ(Log(), "Z<b>aë|");  // only what was new is cut
    Robot::PressKey(Key::Return);
    EXPECT_EQ(Log(), "submit Z<b>aë|end Z<b>aë|");
    EXPECT_FALSE(Input::IsWriting());
    // One entry answers both calls: SetText is cut to six characters and reported, the silent one
    // is not reported.
    field.SetText("Longer than that");
    field.SetTextSilently("");
    EXPECT_EQ(Log(), "Longer|");
}

TEST_F(InputFieldTest, OnlyOneHasTheFocus) {
    auto& first = Open("");
    auto& second = *first.Owner().Clone(first.Owner().Parent())->Get<InputField>();
    EXPECT_EQ(InputField::Focused(), nullptr);
    first.Focus();
    second.Focus();
    EXPECT_EQ(InputField::Focused(), &second);
    Input::Write("x");
    Robot::Run(0.04f);
    // The first field ends with empty text. The clone does not carry the listeners, so its x is
    // not logged.
    EXPECT_EQ(Log(), "end |");
    EXPECT_EQ(second.Value(), "x");
    second.SetActive(false);
    EXPECT_EQ(InputField::Focused(), nullptr);
}

TEST_F(InputFieldTest, TapElsewhereEndsItAndTapInsideMovesTheCaret) {
    auto& field = Open("size='700 90' pad='0'");
    Robot::Type("Input", "Potato Squad");
    const Rect& place = field.Place();
    float unit = Canvas::Screen().PixelsPerUnit();
    // Two units inside the left edge and halfway down the height of 90, turned into pixels: the
    // caret lands before the P.
    Vec2 start = Vec2(place.X + 2, place.Y + 45) * unit;
    Input::TouchDown(0, start);
    Robot::Run(0.04f);
    Input::TouchUp(0, start);
    Robot::Run(0.04f);
    Input::Write("My ");
    Robot::Run(0.04f);
    EXPECT_EQ(field.Value(), "My Potato Squad");
    Log();
    Robot::Tap("Box");
    EXPECT_EQ(Log(), "end My Potato Squad|");
    field.SetInteractable(false);
    EXPECT_THROW(Robot::Type("Input", "x"), std::runtime_error);
}

TEST_F(InputFieldTest, WhatIsSelectedGoesWithTheNextStroke) {
    auto& field = Open("size='700 90' _characterLimit='4' _selectAllOnFocus='yes'");
    auto control = [](Key key) {
        Input::KeyDown(Key::LeftControl);
        Robot::PressKey(key);
        Input::KeyUp(Key::LeftControl);
    };
    // With all selected, x replaces everything; an arrow drops the selection and leaves the caret
    // at its start or end. Pasting Ravenna fills the limit of 4 with Rave, so the x after it
    // changes nothing, while an empty clipboard leaves the selection standing.
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[] {}, "x|"},
        {[] { Robot::PressKey(Key::Backspace); }, "|x|"},
        {[] { Robot::PressKey(Key::Delete); }, "|x|"},
        {[] { Robot::PressKey(Key::LeftArrow); }, "xZoë|"},
        {[] { Robot::PressKey(Key::RightArrow); }, "Zoëx|"},
        {[] { Robot::Tap("Input"); }, "Zoëx|"},
        {[&] { Robot::PressKey(Key::End), control(Key::A); }, "x|"},
        {[&] { Device::SetClipboard("Ravenna"), control(Key::V); }, "Rave|"},
        {[&] { Device::SetClipboard(""), control(Key::V); }, "x|"}};
    for (auto& [action, changes] : cases) {
        // The focus has to go first, as the tap below selects all only when it brings the focus
        // anew.
        field.EndEdit();
        field.SetText("Zoë");
        Robot::Tap("Input");
        Log();
        action();
        Input::Write("x");
        Robot::Run(0.1f);
        EXPECT_EQ(Log(), changes);
    }
}

TEST_F(InputFieldTest, SelectionShowsBehindTheTextUntilTheFocusGoes) {
    auto& field = Open("size='700 90' pad='0' _selectionColor='#00FF00'");
    // Three spaces lead, so the point looked at, 12 units from the left edge, shows the selection
    // and no letter.
    Robot::Type("Input", "   x");
    auto green = [&] {
        Picture seen = Robot::Look();
        Vec2 at = Vec2(field.Place().X + 12, field.Place().Center().y) * Canvas::Screen().PixelsPerUnit();
        return seen.At(int(at.x), int(at.y))[1] > 200;
    };
    EXPECT_FALSE(green());
    field.SelectAll();
    EXPECT_TRUE(green());
    field.EndEdit();
    EXPECT_FALSE(green());
}
