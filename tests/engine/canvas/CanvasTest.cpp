#include "engine/canvas/Animator.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "tests/Test.h"

struct Sheet : Component {
    OBJECT(Sheet, Component)
public:
    Optional<Animator> _animator;
    Optional<Button> _button;
    Optional<Toggle> _first, _second;
    Optional<Slider> _slider;
    Optional<Scroll> _scroll;
    Optional<Text> _text, _long;
    std::vector<Ref<Widget>> _boxes;
};
FIELDS(Sheet, _animator, _button, _first, _second, _slider, _scroll, _text, _long, _boxes)

struct CanvasTest : testing::Test {
    static void SetUpTestSuite() { LoadLookFiles(Content::FolderBesideProgram()); }
    ~CanvasTest() override {
        Frame::RequestReset({});
        Frame::Run(0.01);
    }
    Sheet& Open(const std::string& text) {
        Templates::Add("Sheet.xml", text);
        Templates::ForgetPatterns();
        Canvas::Screen().SetPixels(1920, 1080);
        Sheet* sheet = Templates::Instantiate("Sheet", &Canvas::Screen().Owner())->Get<Sheet>();
        Frame::Run(0.01);
        Canvas::Screen().Update();
        return *sheet;
    }
    static void Tap(const Component& component) {
        Vec2 at = Canvas::Screen().PixelOf(*component.Owner().Get<Widget>());
        Pointers::Press(0, at);
        Pointers::Release(0, at);
    }
};

TEST_F(CanvasTest, GrowingColumnBreaksItsTextAndMakesTheRowHigher) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Row id="_boxes" size="600 fit" gap="20" pad="10">
        <Box id="_boxes" size="100"/>
        <Column id="_boxes" grow="1" align="start"><Text id="_long" text="A long description that needs more than one line in so narrow a column, and pushes the row."/></Column>
        <Box id="_boxes" size="25% 50%"/></Row></Box>)");
    const Rect &row = sheet._boxes[0]->Place(), &left = sheet._boxes[1]->Place(), &middle = sheet._boxes[2]->Place(), &right = sheet._boxes[3]->Place();
    EXPECT_EQ(middle.X, left.X + 100 + 20);
    EXPECT_FLOAT_EQ(right.Width, 145);                              // of the 580 inside the padding
    EXPECT_FLOAT_EQ(right.X + right.Width, row.X + row.Width - 10);
    EXPECT_FLOAT_EQ(middle.Width, 580 - 100 - 145 - 40);
    EXPECT_GT(sheet._long->Place().Height, 3 * 34);                 // several lines
    EXPECT_FLOAT_EQ(row.Height, sheet._long->Place().Height + 20);
}

TEST_F(CanvasTest, PlacedElementsStandAtCornersInEveryShape) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Box id="_boxes" at="bottom right" offset="30 20" size="100 50"/></Box>)");
    for (auto [width, height] : {std::pair(1280, 720), std::pair(1024, 768), std::pair(1600, 720)}) {
        Canvas& canvas = Canvas::Screen();
        canvas.SetPixels(width, height);
        canvas.LayoutNow();
        const Rect& box = sheet._boxes[0]->Place();
        EXPECT_NEAR((box.X + 130) * canvas.PixelsPerUnit(), width, 0.01);
        EXPECT_NEAR((box.Y + 70) * canvas.PixelsPerUnit(), height, 0.01);
    }
}

TEST_F(CanvasTest, TapReachesTheButtonUnderTextsAndNotThroughAVeil) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Row id="_button" class="Button" frame="plate" size="300 100"><Text text="Press"/></Row>
        <Box id="_boxes" frame="veil" size="fill" hidden="yes"/></Box>)");
    int clicks = 0;
    sheet._button->OnClick.AddListener([&] { clicks++; });
    Tap(*sheet._button);
    EXPECT_EQ(clicks, 1);
    sheet._boxes[0]->SetActive(true);
    Tap(*sheet._button);
    EXPECT_EQ(clicks, 1);
    sheet._boxes[0]->SetActive(false);
    sheet._button->SetInteractable(false);
    Tap(*sheet._button);
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(sheet._button->Owner().Get<Widget>()->State(), WidgetState::Disabled);
}

TEST_F(CanvasTest, ValueEventsOfControls) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Row class="ToggleGroup"><Box id="_first" class="Toggle" _isOn="yes" frame="tab" size="90"/>
        <Box id="_second" class="Toggle" frame="tab" size="90"/></Row><Slider id="_slider" _maxValue="10" _wholeNumbers="yes" size="100 20"/></Box>)");
    std::string log;
    sheet._first->OnValueChanged.AddListener([&](bool on) { log += on ? "first " : "!first "; });
    sheet._second->OnValueChanged.AddListener([&](bool on) { log += on ? "second " : "!second "; });
    sheet._slider->OnValueChanged.AddListener([&](float value) { log += std::to_string(int(value)) + " "; });
    Tap(*sheet._second);
    Tap(*sheet._second);                        // a group keeps one on
    EXPECT_EQ(std::exchange(log, {}), "!first second ");
    sheet._first->SetIsOnSilently(true);
    sheet._first->SetIsOn(true);                // the same value
    EXPECT_EQ(log, "");
    EXPECT_FALSE(sheet._second->IsOn());
    sheet._slider->SetValue(3.4f);
    sheet._slider->SetValue(3);
    sheet._slider->SetValueSilently(7);
    sheet._slider->SetValue(99);
    EXPECT_EQ(log, "3 10 ");
}

TEST_F(CanvasTest, ScrollFollowsTheFingerAndClipsTouches) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Scroll id="_scroll" layout="column" justify="start" size="400 300">
        <Box id="_boxes" frame="row" size="400 250"/><Box id="_boxes" frame="row" size="400 250"/><Box id="_button" class="Button" frame="row" size="400 250"/></Scroll></Box>)");
    int clicks = 0;
    sheet._button->OnClick.AddListener([&] { clicks++; });
    Tap(*sheet._button);                        // outside the window
    EXPECT_EQ(clicks, 0);
    float before = sheet._boxes[0]->Place().Y;
    Pointers::Press(0, {960, 540});
    Pointers::Move(0, {960, 440});
    Frame::Run(0.01);
    EXPECT_FLOAT_EQ(sheet._boxes[0]->Place().Y, before - 100);
    Pointers::Release(0, {960, 440});
    for (int i = 0; i < 200; i++)
        Frame::Run(0.02);
    sheet._scroll->ScrollToCenter(*sheet._button->Owner().Get<Widget>());
    Frame::Run(0.01);
    EXPECT_FLOAT_EQ(sheet._scroll->Position(), 1);
    Tap(*sheet._button);
    EXPECT_EQ(clicks, 1);
}

TEST_F(CanvasTest, AnimatorOpensSwitchesAndCloses) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Box id="_boxes" motion="popup" frame="plate" size="100"/>
        <Box id="_boxes" when="more" motion="rise" frame="plate" size="100"/></Box>)");
    Animator& animator = *sheet._animator;
    EXPECT_TRUE(animator.IsMoving());
    for (int i = 0; i < 30; i++)
        Frame::Run(0.02);
    EXPECT_FALSE(animator.IsMoving());
    EXPECT_FALSE(sheet._boxes[1]->Active());
    animator.SetBool("more", true);
    EXPECT_TRUE(sheet._boxes[1]->Active());
    int exits = 0;
    animator.OnExit.AddListener([&] { exits++; });
    animator.SetTrigger("Close");
    Frame::Run(0.02);
    EXPECT_EQ(exits, 0);
    for (int i = 0; i < 30; i++)
        Frame::Run(0.02);
    EXPECT_EQ(exits, 1);
}

TEST(RichText, ClosingTagsMayCrossAndOthersAreText) {
    auto stretches = ReadRichText("<size=120%> 5<color=#8A7F6B><b>/</b></size>9</color> <3 <color=nope>x</indent></size>", nullptr);
    std::string seen;
    for (auto& [text, mark] : stretches)
        seen += "[" + text + (mark.Bold ? " bold" : "") + (mark.Color ? " color" : "") + (mark.Size != 1 ? " large" : "") + "]";
    EXPECT_EQ(seen, "[ 5 large][/ bold color large][9 color][ <3 <color=nope>x]");
    auto named = ReadRichText("Kick <b>" + Literal("<i>Odo</b>") + "</b>?", nullptr);
    EXPECT_EQ(named.at(1).Text, "<i>Odo</b>");
}

TEST_F(CanvasTest, TextShowsPlayersWordsLiterally) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Text id="_text" text="x" wrap="no"/></Box>)");
    sheet._text->SetText("<b>ab</b>");
    Canvas::Screen().LayoutNow();
    float rich = sheet._text->Place().Width;
    sheet._text->SetPlainText("<b>ab</b>");
    Canvas::Screen().LayoutNow();
    EXPECT_GT(sheet._text->Place().Width, rich * 2.5f);
}
