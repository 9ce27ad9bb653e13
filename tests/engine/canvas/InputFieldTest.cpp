#include "engine/canvas/Canvas.h"
#include "engine/canvas/InputField.h"
#include "engine/device/Device.h"
#include "engine/scene/Pattern.h"
#include "tests/ui/ScreenTest.h"

struct InputFieldTest : ScreenTest {
    InputField& Open(const std::string& attributes) {
        Templates::Add("Form.xml", "<Column><Input " + attributes + "/><Box size='300 100' frame='plate'/></Column>");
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
    Robot::PressKey(Key::LeftArrow);
    Robot::PressKey(Key::Backspace);
    EXPECT_EQ(Log(), "Zë|");
    Device::SetClipboard("<b>abcdef");
    Input::KeyDown(Key::LeftControl);
    Robot::PressKey(Key::V);
    Input::KeyUp(Key::LeftControl);
    EXPECT_EQ(Log(), "Z<b>aë|");                        // only what was new is cut
    Robot::PressKey(Key::Return);
    EXPECT_EQ(Log(), "submit Z<b>aë|end Z<b>aë|");
    EXPECT_FALSE(Input::IsWriting());
    field.SetText("Longer than that");
    field.SetTextSilently("");
    EXPECT_EQ(Log(), "Longer|");
}

TEST_F(InputFieldTest, TapElsewhereEndsItAndTapInsideMovesTheCaret) {
    auto& field = Open("size='700 90' pad='0'");
    Robot::Type("Input", "Potato Squad");
    const Rect& place = field.Place();
    float unit = Canvas::Screen().PixelsPerUnit();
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
