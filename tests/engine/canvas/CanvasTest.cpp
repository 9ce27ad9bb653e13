#include "engine/canvas/Canvas.h"
#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/base/Files.h"
#include "engine/base/PictureEntry.h"
#include "engine/canvas/CameraView.h"
#include "engine/canvas/ColorPicker.h"
#include "engine/canvas/GlyphSheet.h"
#include "engine/canvas/LookFiles.h"
#include "engine/canvas/Robot.h"
#include "engine/canvas/StyleSheet.h"
#include "engine/canvas/TextLinks.h"
#include "engine/content/Content.h"
#include "engine/render/Line.h"
#include "engine/render/Sprite.h"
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

/// Keeps its widget as high as it is wide.
struct Squarer : Component {
    OBJECT(Squarer, Component)
public:
    int Told = 0;

protected:
    void OnSizeChanged() override {
        Told++;
        Widget& widget = *Owner().Get<Widget>();
        widget.Layout().Size[1] = {LayoutRule::Length::Kind::Fixed, widget.Place().Width};
    }
};
FIELDS(Squarer)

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
    static const std::vector<Quad>& Quads() {
        Canvas::Screen().Update();
        return Canvas::Screen().Painted().Quads();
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
    const Rect &row = sheet._boxes[0]->Place(), &left = sheet._boxes[1]->Place(), &middle = sheet._boxes[2]->Place(),
               &right = sheet._boxes[3]->Place();
    EXPECT_EQ(middle.X, left.X + 100 + 20);
    EXPECT_FLOAT_EQ(right.Width, 145);  // of the 580 inside the padding
    EXPECT_FLOAT_EQ(right.X + right.Width, row.X + row.Width - 10);
    EXPECT_FLOAT_EQ(middle.Width, 580 - 100 - 145 - 40);
    EXPECT_GT(sheet._long->Place().Height, 3 * 34);  // several lines
    EXPECT_FLOAT_EQ(row.Height, sheet._long->Place().Height + 20);
}

TEST_F(CanvasTest, ATextThatHasOnlyWhatIsLeftOfARowMakesItHigher) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Column size="600 fit" align="stretch"><Row id="_boxes" gap="0"><Box size="100"/>
        <Text id="_long" size="0 fit" grow="1" text="A note from an officer, who has much to say and says it well, if you let him finish what he began."/></Row></Column></Box>)");
    EXPECT_FLOAT_EQ(sheet._long->Place().Width, 500);
    EXPECT_GT(sheet._long->Place().Height, 3 * 34);
    EXPECT_GE(sheet._boxes[0]->Place().Height, sheet._long->Place().Height);
}

TEST_F(CanvasTest, NoTextEndsInALineOfOneWord) {
    Open(R"(<Box class="Sheet"><Column size="770 fit"><Text
        text="Finger on the witch. Keep it there. Pull to the lantern. Let go."/></Column></Box>)");
    const float HALF_LINE = 18;
    float low = 0, left = 1920, right = 0;
    for (const Quad& quad : Quads())
        low = std::max(low, quad.Center.y);
    for (const Quad& quad : Quads())
        if (quad.Center.y > low - HALF_LINE) {
            left = std::min(left, quad.Center.x);
            right = std::max(right, quad.Center.x);
        }
    EXPECT_GT(right - left, 100);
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
    Sheet& sheet =
        Open(R"(<Box class="Sheet"><Row id="_button" class="Button" frame="plate" size="300 100"><Text text="Press"/></Row>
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

TEST_F(CanvasTest, AFingerThatIsQuickerThanTheEyeMeantWhatWasThereBefore) {
    Pointers::SettlingTime = 0.3f;
    Sheet& sheet = Open(R"(<Box class="Sheet"><Box id="_button" class="Button" frame="plate" size="200"/></Box>)");
    int clicks = 0;
    sheet._button->OnClick.AddListener([&] { clicks++; });
    sheet._button->AppearAnew();
    Tap(*sheet._button);
    Frame::Run(2);  // the frame before took so long
    Frame::Run(0.2);
    Tap(*sheet._button);
    EXPECT_EQ(clicks, 0);
    Frame::Run(0.2);
    Tap(*sheet._button);
    Tap(*sheet._button);
    EXPECT_EQ(clicks, 2);
    sheet._button->AppearAnew();
    Tap(*sheet._button);
    EXPECT_EQ(clicks, 2);
    Pointers::SettlingTime = 0;
}

TEST_F(CanvasTest, ADoubleTapOnWhatClosesMeansNothingUnderIt) {
    Pointers::SettlingTime = 0.3f;
    Sheet& sheet =
        Open(R"(<Box class="Sheet"><Box id="_button" class="Button" at="center" offset="40 0" frame="plate" size="200"/>
        <Box id="_boxes" size="fill"><Box class="Button" at="center" frame="plate" size="200"/></Box></Box>)");
    int clicks = 0;
    sheet._button->OnClick.AddListener([&] { clicks++; });
    Button& above = *sheet._boxes[0]->Owner().GetInChildren<Button>();
    above.OnClick.AddListener([&] { sheet._boxes[0]->SetActive(false); });
    Frame::Run(1);
    Tap(above);
    Frame::Run(2);  // what closes may show much
    Frame::Run(0.2);
    Tap(*sheet._button);
    EXPECT_EQ(clicks, 0);
    Frame::Run(0.2);
    Tap(*sheet._button);
    Tap(*sheet._button);
    EXPECT_EQ(clicks, 2);
    Pointers::SettlingTime = 0;
}

TEST_F(CanvasTest, ValueEventsOfControls) {
    Sheet& sheet =
        Open(R"(<Box class="Sheet"><Row class="ToggleGroup"><Box id="_first" class="Toggle" _isOn="yes" frame="tab" size="90"/>
        <Box id="_second" class="Toggle" frame="tab" size="90"/></Row><Slider id="_slider" _maxValue="10" _wholeNumbers="yes" size="100 20"/></Box>)");
    std::string log;
    sheet._first->OnValueChanged.AddListener([&](bool on) { log += on ? "first " : "!first "; });
    sheet._second->OnValueChanged.AddListener([&](bool on) { log += on ? "second " : "!second "; });
    sheet._slider->OnValueChanged.AddListener([&](float value) { log += std::to_string(int(value)) + " "; });
    Tap(*sheet._second);
    Tap(*sheet._second);  // a group keeps one on
    EXPECT_EQ(std::exchange(log, {}), "!first second ");
    sheet._first->SetIsOnSilently(true);
    sheet._first->SetIsOn(true);  // the same value
    EXPECT_EQ(log, "");
    EXPECT_FALSE(sheet._second->IsOn());
    sheet.Owner().SetActive(false);
    sheet._second->SetIsOnSilently(true);
    EXPECT_FALSE(sheet._first->IsOn()) << "one is on also while nobody sees them";
    sheet.Owner().SetActive(true);
    sheet._slider->SetValue(3.4f);
    sheet._slider->SetValue(3);
    sheet._slider->SetValueSilently(7);
    sheet._slider->SetValue(99);
    EXPECT_EQ(log, "3 10 ");
}

TEST_F(CanvasTest, ASliderFollowsTheFingerAlsoWhenItStandsUpright) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Slider id="_slider" style="control" at="center" size="400 40"/></Box>)");
    auto drag = [&](Vec2 to) {
        Pointers::Press(0, {960, 540});
        Pointers::Move(0, to);
        Frame::Run(0.01);
        Pointers::Release(0, to);
        return sheet._slider->Value();
    };
    EXPECT_NEAR(drag({1060, 540}), 0.75f, 0.01f);
    sheet._slider->SetTurn(-90);
    EXPECT_NEAR(drag({960, 440}), 0.75f, 0.01f) << "up";
    EXPECT_NEAR(drag({960, 640}), 0.25f, 0.01f);
}

TEST_F(CanvasTest, TheWholeHandleOfASliderIsTakenAndStaysUnderTheFinger) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Row at="center" gap="36"><Box id="_button" class="Button" frame="plate" size="84"/>
        <Slider id="_slider" style="control" size="400 28"/></Row></Box>)");
    int clicks = 0;
    sheet._button->OnClick.AddListener([&] { clicks++; });
    const Rect bar = sheet._slider->Place();
    for (float end : {0.f, 1.f})
        for (float beyond : {-24.f, 0.f, 24.f}) {
            SCOPED_TRACE(Format("{0} beyond {1}", beyond, end));
            const Vec2 taken(bar.X + bar.Width * end + beyond, bar.Center().y), drawn = taken + Vec2(end > 0 ? -100 : 100, 0);
            sheet._slider->SetValue(end);
            Pointers::Press(0, taken);
            EXPECT_EQ(sheet._slider->Value(), end);
            Pointers::Move(0, drawn);
            Pointers::Release(0, drawn);
            EXPECT_NEAR(sheet._slider->Value(), std::abs(end - 0.25f), 0.001f);
        }
    sheet._slider->SetValue(0);
    Tap(*sheet._button);
    EXPECT_EQ(clicks, 1);
}

TEST_F(CanvasTest, ScrollFollowsTheFingerAndClipsTouches) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Scroll id="_scroll" layout="column" justify="start" size="400 300">
        <Box id="_boxes" frame="row" size="400 250"/><Box id="_boxes" frame="row" size="400 250"/><Box id="_button" class="Button" frame="row" size="400 250"/></Scroll></Box>)");
    int clicks = 0;
    sheet._button->OnClick.AddListener([&] { clicks++; });
    Tap(*sheet._button);  // outside the window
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

TEST_F(CanvasTest, AListRollsOnAfterAFlickButNotWhenTheFingerHadStopped) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Scroll id="_scroll" layout="column" justify="start" size="400 300">
        <Box frame="row" size="400 9000"/></Scroll></Box>)");
    for (int framesOfRest : {0, 30}) {
        Pointers::Press(0, {960, 640});
        for (float y = 620; y >= 540; y -= 20) {
            Pointers::Move(0, {960, y});
            Frame::Run(0.02);
        }
        for (int i = 0; i < framesOfRest; i++)
            Frame::Run(0.02);
        Pointers::Release(0, {960, 540});
        const float lifted = sheet._scroll->Position();
        for (int i = 0; i < 100; i++)
            Frame::Run(0.02);
        EXPECT_EQ(sheet._scroll->Position() > lifted, framesOfRest == 0);
    }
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
    auto stretches =
        ReadRichText("<size=120%> 5<color=#8A7F6B><b>/</b></size>9</color> <3 <color=nope>x</indent></size>", nullptr);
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

TEST_F(CanvasTest, RatioAndGreatestSizeHoldForWhatFills) {
    struct {
        const char *flow, *child;
        Vec2 size;
    } const cases[] = {{"Box", "size='fill fit' ratio='4'", {600, 150}},    {"Column", "size='50% fit' ratio='2'", {300, 150}},
                       {"Row", "grow='1' ratio='3'", {600, 200}},           {"Row", "size='fit fill' ratio='0.5'", {200, 400}},
                       {"Box", "size='fill' ratio='3'", {600, 200}},        {"Box", "size='fill' ratio='1'", {400, 400}},
                       {"Box", "size='fit 50%' ratio='2'", {400, 200}},     {"Box", "size='fill' max='500 0'", {500, 400}},
                       {"Column", "size='fill' max='250 100'", {250, 100}}, {"Column", "size='50% 10%' min='0 150'", {300, 150}},
                       {"Box", "size='50% 10%' min='0 150'", {300, 150}},   {"Box", "max='-1' pad='300'", {600, 400}}};
    for (auto& [flow, child, size] : cases) {
        Sheet& sheet = Open(Format("<{0} class='Sheet' size='600 400'><Box id='_boxes' {1}/></{0}>", flow, child));
        EXPECT_EQ(Vec2(sheet._boxes[0]->Place().Width, sheet._boxes[0]->Place().Height), size) << flow << " " << child;
    }
}

TEST_F(CanvasTest, GridFindsItsColumnsByRoomOrByRows) {
    for (auto [rule, columns] :
         {std::pair("columns='fit' size='430 fit'", 4), {"columns='fit' size='429 fit'", 3}, {"rows='3'", 2}}) {
        std::string cell = "<Box id='_boxes' size='100'/>";
        Sheet& sheet = Open(Format("<Box class='Sheet'><Grid gap='10' {0}>{1}{1}{1}{1}{1}</Grid></Box>", rule, cell));
        auto inFirstRow = [&](const Ref<Widget>& box) { return box->Place().Y == sheet._boxes[0]->Place().Y; };
        EXPECT_EQ(std::ranges::count_if(sheet._boxes, inFirstRow), columns) << rule;
    }
    Sheet& few = Open(R"(<Column class="Sheet" size="900"><Grid id="_boxes" columns="fit" gap="10" size="fit">
        <Box size="100"/><Box size="100"/></Grid></Column>)");
    EXPECT_EQ(few._boxes[0]->Place().Width, 210) << "so that a few stand in the middle";
}

TEST_F(CanvasTest, ALineShrinksAndEndsInDotsWhereItHasNoRoomButNoNumberDoes) {
    const float OUTLINE = 4;
    auto lettersWithin = [&](int width, const char* text) {
        Sheet& sheet =
            Open(Format("<Box class='Sheet'><Text id='_text' wrap='no' size='{0} fit' text='{1}'/></Box>", width, text));
        const float right = sheet._text->Place().X + float(width) + OUTLINE;
        for (const Quad& quad : Quads())
            EXPECT_LE(quad.Center.x + quad.Half.x, right) << width;
        const size_t letters = Quads().size();
        sheet.Owner().Destroy();
        Frame::Run(0.01);
        return letters;
    };
    const size_t all = lettersWithin(600, "abcdefghij"), some = lettersWithin(90, "abcdefghij");
    EXPECT_GT(some, all / 5);
    EXPECT_LT(some, all);
    EXPECT_EQ(lettersWithin(90, "2,147,483,647"), lettersWithin(600, "2,147,483,647"));
}

TEST_F(CanvasTest, ALineGivesWayToWhatStandsBesideIt) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Row size="300 fit" gap="0" justify="start">
        <Text id="_text" wrap="no" text="WWWWWWWWWWWWWWWWWWWWW"/><Box id="_boxes" size="100"/></Row></Box>)");
    EXPECT_FLOAT_EQ(sheet._boxes[0]->Place().X, 960 + 50);
    EXPECT_FLOAT_EQ(sheet._text->Place().Width, 200);
}

TEST_F(CanvasTest, SmallControlsAreLargeForAFingerButTakeNothingFromOthers) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Row frame="window" size="400" gap="0">
        <Box id="_boxes" class="Button" frame="plate" size="40"/><Box id="_boxes" class="Button" frame="plate" size="40"/></Row></Box>)");
    Canvas& canvas = Canvas::Screen();
    EXPECT_EQ(canvas.WidgetAt({955, 540}), sheet._boxes[0].Get());
    EXPECT_EQ(canvas.WidgetAt({1025, 585}), sheet._boxes[1].Get());
    EXPECT_EQ(canvas.WidgetAt({1030, 540})->Owner().Name(), "Row");
    EXPECT_EQ(canvas.WidgetsAt({955, 540}), (std::vector{sheet._boxes[0].Get(), canvas.WidgetAt({1030, 540})}));
}

TEST_F(CanvasTest, ButtonFollowsTheMouseAndTheFinger) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Box id="_button" class="Button" frame="plate" size="200"/></Box>)");
    const Vec2 on(960, 540), beside(300, 540);
    int clicks = 0;
    sheet._button->OnClick.AddListener([&] { clicks++; });
    auto next = [&] {
        Frame::Run(0.01);
        return sheet._button->Owner().Get<Widget>()->State();
    };
    Input::MovePointer(on);
    EXPECT_EQ(next(), WidgetState::Highlighted);
    Input::TouchDown(0, on);
    EXPECT_EQ(next(), WidgetState::Pressed);
    Input::TouchMove(0, beside);
    EXPECT_EQ(next(), WidgetState::Normal);
    Input::TouchMove(0, on);
    EXPECT_EQ(next(), WidgetState::Pressed);
    Input::TouchUp(0, on);
    EXPECT_EQ(next(), WidgetState::Normal);
    EXPECT_TRUE(Pointers::IsOverCanvas(0));  // whoever sees the touch end must not take it for one on the world
    EXPECT_EQ(next(), WidgetState::Normal);
    EXPECT_FALSE(Pointers::IsOverCanvas(0));
    Pointers::Press(0, on);
    Pointers::Release(0, beside);
    EXPECT_EQ(clicks, 1);
}

TEST_F(CanvasTest, MaskAndEffectsReachThePixels) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Box id="_boxes" frame="cover" shape="round 999" size="600" mask="yes">
        <Box frame="cover" fill="#F00" size="900"/></Box></Box>)");
    auto redAt = [](int x, int y) { return int(Robot::Look(192, 108).At(x, y)[0]); };
    const int BACKGROUND = redAt(0, 0);
    EXPECT_EQ(redAt(96 + 27, 54), 255);
    EXPECT_EQ(redAt(96 + 27, 54 + 27), BACKGROUND);
    sheet._boxes[0]->SetBoost({0, 0, 0, 0.5f});
    EXPECT_NEAR(redAt(96, 54), 128, 2);
    sheet._boxes[0]->SetShine(0.5f);
    EXPECT_GT(redAt(96, 54), 180);
    sheet._boxes[0]->SetDissolve(1);
    EXPECT_EQ(redAt(96, 54), BACKGROUND);
}

TEST_F(CanvasTest, SimpleShadersAndSharedCallsChangeNoPixel) {
    const Picture white{2, 2, std::vector<uint8_t>(2 * 2 * 4, 255)};
    Pictures::SetSource([&](const std::string&) { return PictureEntry{"white", {2, 2}, white.ToPng()}.ToText(); });
    Sheet& sheet = Open(R"(<Box class="Sheet"><Box id="_boxes" size="fill" frame="veil" shade="300 #F00">
        <Box frame="gate" size="900 700"><Text text="Under the door, and beside it"/></Box>
        <Box at="left" frame="chosen" shape="cut 120" size="400" mask="yes">
          <Image at="center" size="400" image="pictures/test/white"/><Box at="center" frame="door" size="340"/>
        </Box>
        <Scroll at="right" size="300"><Image size="400" turn="30" image="pictures/test/white"/></Scroll>
        <Scroll size="500 300" offset="200 0"><Box frame="door" size="500 600"><Text text="On it"/></Box></Scroll></Box></Box>)");
    Picture simple = Robot::Look(480, 270);
    sheet._boxes[0]->SetBoost({1, 1, 1, 0.001f});  // too faint to see, but an effect
    Picture general = Robot::Look(480, 270);
    ASSERT_EQ(Canvas::Screen().DrawCalls(), 3) << "without a picture, with it, and without again";
    int worst = 0;
    for (size_t i = 0; i < simple.Pixels.size(); i++)
        worst = std::max(worst, std::abs(simple.Pixels[i] - general.Pixels[i]));
    EXPECT_LE(worst, 6) << "no more than the grain";
    LoadLookFiles(Content::FolderBesideProgram());
}

TEST_F(CanvasTest, OnlyWhatChangedIsDrawnAnewAndLooksAsIfAllWere) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Box size="fill" frame="veil" fill="#40302080"/>
        <Box id="_boxes" frame="gate" size="500 300" offset="-400 0"><Text id="_text" text="Under the door"/></Box>
        <Box id="_boxes" frame="door" size="300" offset="-250 60"/>
        <Image id="_boxes" class="CameraView" size="400" offset="500 0"/><Image id="_boxes" at="top" size="100"/></Box>)");
    auto* camera = Object::Create("camera")->Add<Camera>();
    camera->SetEnabled(false);
    sheet._boxes[2]->Owner().Get<CameraView>()->_camera = camera;
    auto* line = Object::Create("line")->Add<Line>();
    line->SetColors({1, 0, 0, 1}, {1, 0, 0, 1});
    line->SetEnds({-5, 0, 10}, {5, 0, 10});
    Gl::Start();
    std::optional<GlTexture> texture;
    auto showGrey = [&](uint8_t shade) {
        texture.emplace(Picture{8, 8, std::vector<uint8_t>(8 * 8 * 4, shade)});
        sheet._boxes[3]->Owner().Get<Image>()->SetTexture({std::shared_ptr<void>(), &*texture});
    };
    showGrey(255);
    auto look = [] {
        Canvas::Screen().SetPixels(480, 270);
        Frame::Run(0.01);
        return Robot::Look(480, 270);
    };
    const std::pair<const char*, Action> changes[] = {
        {"nothing", [] {}},
        {"a text", [&] { sheet._text->SetText("Beside it"); }},
        {"a place", [&] { sheet._boxes[1]->SetOffset({-150, 40}); }},
        {"what a camera sees", [&] { line->SetEnds({-5, 2, 10}, {5, -2, 10}); }},
        {"a texture in the memory of the last", [&] { showGrey(90); }},
        {"its light", [&] { sheet._boxes[1]->SetBoost({1, 0, 0, 0.5f}); }},
        {"the order", [&] { sheet._boxes[0]->Owner().MoveToLast(); }},
        {"one less", [&] { sheet._boxes[1]->Owner().SetActive(false); }},
        {"one more", [&] { sheet._boxes[1]->Owner().SetActive(true); }},
    };
    for (auto& [name, change] : changes) {
        for (int i = 0; i < 4; i++)
            look();
        change();
        const Picture now = look();
        Robot::Look(200, 100);
        const Picture anew = look();
        int worst = 0;
        for (size_t i = 0; i < now.Pixels.size(); i++)
            worst = std::max(worst, std::abs(now.Pixels[i] - anew.Pixels[i]));
        EXPECT_LE(worst, 3) << name;
    }
}

TEST_F(CanvasTest, WhatStaysWhereItWasIsSeenOnAScreenOfAnotherShape) {
    Open(R"(<Box class="Sheet"><Scroll at="top left" size="300"><Box frame="door" size="300 600"/></Scroll></Box>)");
    for (int i = 0; i < 4; i++)
        Robot::Look(480, 270);
    const Picture first = Robot::Look(480, 300);
    for (int i = 0; i < 4; i++)
        EXPECT_TRUE(Robot::Look(480, 300).Pixels == first.Pixels) << i;
    Robot::Look(200, 100);
    EXPECT_TRUE(Robot::Look(480, 300).Pixels == first.Pixels);
}

TEST_F(CanvasTest, WhatCantBePaintedLeavesTheOthersOnTheScreen) {
    GlyphSheet::SetIconSource([](std::string_view) -> std::vector<uint8_t> { throw std::runtime_error("damaged"); });
    Open(R"(<Row class="Sheet"><Box size="50" frame="door"/><Icon icon="plain-arrow" size="50"/></Row>)");
    EXPECT_TRUE(TookError("damaged"));
    EXPECT_FALSE(Quads().empty());
    LoadLookFiles(Content::FolderBesideProgram());
}

TEST_F(CanvasTest, ClearFrameIsNotDrawn) {
    Open(R"(<Box class="Sheet"><Box size="fill" frame="cover"/></Box>)");
    Robot::Look(192, 108);
    EXPECT_EQ(Canvas::Screen().DrawCalls(), 0);
}

TEST_F(CanvasTest, PictureIsCutToItsPlaceAndNotSqueezed) {
    Picture stripes{8, 2, std::vector<uint8_t>(8 * 2 * 4, 255)};
    for (int i = 0; i < 16; i++)
        stripes.Pixels[size_t(i) * 4] = i % 8 < 2 || i % 8 >= 6 ? 0 : 255;
    Pictures::SetSource([&](const std::string&) { return PictureEntry{"stripes", {8, 2}, stripes.ToPng()}.ToText(); });
    Sheet& sheet = Open(R"(<Box class="Sheet"><Image id="_boxes" image="pictures/test/stripes" size="1600 400"/></Box>)");
    EXPECT_EQ(Robot::Look(192, 108).At(96 - 75, 54)[0], 0);
    sheet._boxes[0]->Layout().Size[0].Value = 400;
    EXPECT_EQ(Robot::Look(192, 108).At(96 - 18, 54)[0], 255) << "its ends are cut off";
    EXPECT_FALSE(Canvas::Screen().HidesWorld());
    sheet._boxes[0]->SetSize(1920, 1080);
    EXPECT_TRUE(Canvas::Screen().HidesWorld());
    LoadLookFiles(Content::FolderBesideProgram());
}

TEST_F(CanvasTest, AnimatorPlaysAStateFromAShare) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Box id="_boxes" when="intro" motion="rise" frame="plate" size="100"/></Box>)");
    Animator& animator = *sheet._animator;
    std::string entered;
    animator.OnEnter.AddListener([&](const std::string& state) { entered += state; });
    animator.Play("intro", 0.5f);
    animator._speed = 2;
    Frame::Run(0.025);  // a tenth of the motion
    EXPECT_NEAR(animator.NormalizedTime(), 0.7f, 0.001f);
    animator.Play("intro", 0);
    EXPECT_EQ(animator.NormalizedTime(), 0);
    EXPECT_EQ(entered, "intro");
}

TEST_F(CanvasTest, AnimatorPlaysClipsByItsParametersAndLosesNoCue) {
    std::string styles = ReadFile(Content::FolderBesideProgram() / "styles.xml");
    styles.insert(styles.find("</styles>"),
                  "<clip name='star' time='2' cues='0:rise 1.5:ring'/><clip name='wait' time='4' cues='4:done'/>");
    Canvas::SetStyles(StyleSheet::Read("styles.xml", styles));
    Sheet& sheet =
        Open(R"(<Box class="Sheet"><Box when="intro+Stars>0" clip="star"/><Box id="_boxes" when="intro+Stars>1" clip="star"/>
        <Box when="intro" clip="wait"/></Box>)");
    Animator& animator = *sheet._animator;
    std::string cues;
    animator.OnCue.AddListener([&](const std::string& cue) { cues += cue + " "; });
    animator.SetInteger("Stars", 1);
    for (int round = 0; round < 2; round++) {
        cues.clear();
        animator._speed = 1;
        animator.Play("intro", 0);
        Frame::Run(1);
        EXPECT_EQ(cues, "rise ");
        EXPECT_FLOAT_EQ(animator.NormalizedTime(), 0.25f);
        animator._speed = 1000000;
        Frame::Run(0.01);
        Frame::Run(0.01);
        EXPECT_EQ(cues, "rise ring done ");
        EXPECT_FALSE(animator.IsMoving());
    }
    EXPECT_FALSE(sheet._boxes[0]->Active());
}

TEST_F(CanvasTest, ClipPlaysAndRewinds) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Box id="_boxes" clip="unlock"/><Box id="_boxes" clip="spin"/></Box>)");
    auto *once = sheet._boxes[0]->Owner().Get<ClipPlayer>(), *loop = sheet._boxes[1]->Owner().Get<ClipPlayer>();
    int ends = 0;
    once->OnFinished.AddListener([&] { ends++; });
    EXPECT_FALSE(once->IsPlaying());
    once->Play();
    Frame::Run(once->Length() / 2);
    EXPECT_FLOAT_EQ(once->NormalizedTime(), 0.5f);
    Frame::Run(5);
    Frame::Run(5);
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(loop->IsPlaying());
    once->Stop();
    EXPECT_EQ(once->NormalizedTime(), 0);
}

TEST_F(CanvasTest, ColorPickerKeepsSlidersAndTextInStep) {
    Open(R"(<Box class="Sheet"><ColorPicker _color="#00FF00"/></Box>)");
    auto& picker = Robot::At<ColorPicker>("ColorPicker");
    auto& hex = Robot::At<InputField>("_hex");
    std::string log;
    picker.OnValueChanged.AddListener([&](Color color) { log += color.ToText() + " "; });
    Robot::At<Slider>("_value").SetValue(0);
    Robot::At<Slider>("_value").SetValue(0.2f);
    for (const char* text : {"0000ff80", "nonsense"}) {
        hex.SetTextSilently("");
        Robot::Type("_hex", text);
        Robot::PressKey(Key::Return);
    }
    EXPECT_EQ(log, "#000000 #003300 #0000FF80 ");
    EXPECT_EQ(hex.Value(), "#0000FF80");
    EXPECT_NEAR(Robot::At<Slider>("_hue").Value(), 2 / 3.f, 0.001f);
}

TEST_F(CanvasTest, WrongLooksNameTheirPlace) {
    auto errorOf = [](auto read) -> std::string {
        try {
            read();
        } catch (const TemplateError& error) {
            return error.what();
        }
        return "none";
    };
    for (auto [attribute, message] : {std::pair("style='loud'", "Text has no style loud"),
                                      {"frame='oval'", "there is no frame oval"},
                                      {"color='pink'", "there is no colour pink"},
                                      {"clip='jump'", "there is no clip jump"},
                                      {"wdith='3'", "there is no attribute wdith"}})
        EXPECT_EQ(errorOf([&] { Open(Format("<Box>\n<Text {0}/></Box>", attribute)); }), Format("Sheet.xml:2: {0}", message));
    EXPECT_EQ(errorOf([] { StyleSheet::Read("styles.xml", "<styles>\n<clip name='a' turn='1:0 0.5:1'/></styles>"); }),
              "styles.xml:2: \"0.5:1\" should be a later time, a colon and a value");
    EXPECT_TRUE(Canvas::Screen().Owner().Children().empty());
}

TEST_F(CanvasTest, OnlyTheLinkOfATextAnswersATap) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Text id="_text" class="TextLinks" wrap="no"/></Box>)");
    sheet._text->SetText("Please read our <link=\"terms\">terms of service</link>");
    std::string tapped;
    sheet._text->Owner().Get<TextLinks>()->OnLinkClicked.AddListener([&](std::string link) { tapped += link + " "; });
    Canvas::Screen().Update();
    for (float x : {860.f, 1060.f}) {
        Pointers::Press(0, {x, 540});
        Pointers::Release(0, {x, 540});
    }
    EXPECT_EQ(tapped, "terms ");
}

TEST_F(CanvasTest, ImageShowsALineAndASpriteThroughACamera) {
    ASSERT_TRUE(Gl::Start());
    auto* camera = Object::Create("camera")->Add<Camera>();
    camera->SetEnabled(false);
    auto* line = Object::Create("line")->Add<Line>();
    line->SetEnds({-5, 1.25f, 10}, {5, 1.25f, 10});
    line->SetColors({1, 0, 0, 1}, {1, 0, 0, 1});
    line->_width = 1;
    auto* sprite = Object::Create("sprite")->Add<Sprite>();
    sprite->SetImage(std::make_shared<GlTexture>(Picture{1, 1, {0, 255, 0, 255}}));
    sprite->_pixelsPerMetre = 1;
    sprite->Owner().SetPosition({0, -1.25f, 10});
    Sheet& sheet = Open(R"(<Box class="Sheet"><Image id="_boxes" class="CameraView" size="fill"/></Box>)");
    sheet._boxes[0]->Owner().Get<CameraView>()->_camera = camera;
    Canvas::Screen().SetPixels(192, 108);
    Frame::Run(0.01);
    Picture picture = Robot::Look(192, 108);
    const uint8_t *above = picture.At(96, 27), *below = picture.At(96, 81);
    EXPECT_GT(above[0], above[1] + 150);
    EXPECT_GT(below[1], below[0] + 150);
}

TEST_F(CanvasTest, NewSizeIsToldAndAnsweredInTheSameFrame) {
    Sheet& sheet = Open(
        R"(<Box class="Sheet"><Box id="_boxes" size="400 900"><Box id="_boxes" class="Squarer" size="50% 10"/></Box></Box>)");
    sheet._boxes[0]->SetSize(600, 900);
    Frame::Run(0.01);
    EXPECT_EQ(sheet._boxes[1]->Place().Height, 300);
    int& told = sheet._boxes[1]->Owner().Get<Squarer>()->Told;
    told = 0;
    sheet._boxes[0]->SetOffset({50, 50});
    Frame::Run(0.01);
    EXPECT_EQ(told, 0);
}

TEST_F(CanvasTest, BackdropsReachUnderANotchAndWhatIsOnThemKeepsClear) {
    Sheet& sheet = Open(R"(<Box class="Sheet">
        <Box id="_boxes" at="top" size="fill 100"><Box id="_boxes" at="top right" offset="10 10" size="50"/></Box>
        <Column id="_boxes" size="fill"><Box id="_boxes" size="fill"><Box id="_boxes" at="left" size="50 fill"/></Box></Column>
        <Box size="fill" safe="no"><Box id="_boxes" at="bottom left" size="50"/></Box></Box>)");
    Canvas::Screen().SetPixels(1020, 540);
    Canvas::Screen().SetBorders({40, 5, 20, 10});
    Canvas::Screen().LayoutNow();
    const Rect places[] = {{0, 10, 2040, 100},   {1940, 20, 50, 50}, {0, 0, 2040, 1080},
                           {80, 10, 1920, 1050}, {80, 10, 50, 1050}, {0, 1030, 50, 50}};
    for (size_t i = 0; i < std::size(places); i++)
        EXPECT_EQ(sheet._boxes[i]->Place(), places[i]) << i;
}

TEST_F(CanvasTest, RowsFarOutsideTheirListAreNotPainted) {
    std::string rows;
    for (int i = 0; i < 200; i++)
        rows += "<Box frame='cover' fill='#F00' size='400 100'/>";
    // The rows overflow their holder, which has long been scrolled away.
    Sheet& sheet = Open(
        "<Box class='Sheet'><Scroll id='_scroll' layout='column' size='400 300'><Column size='400 100' gap='0' justify='start'>" +
        rows + "</Column><Box size='400 19900'/></Scroll></Box>");
    for (float position : {0.f, 0.503f, 1.f}) {
        sheet._scroll->SetPosition(position);
        EXPECT_LE(Quads().size(), 8u);
        Picture seen = Robot::Look(192, 108);
        for (int y = 40; y < 68; y++)
            EXPECT_GT(seen.At(96, y)[0], 100) << position << " " << y;
    }
}

TEST_F(CanvasTest, WideWordShrinksItsTextWhileThatCanBeRead) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Text id="_text" type="title" size="260 fit"/></Box>)");
    auto linesOf = [&](const char* text) {
        sheet._text->SetText(text);
        Canvas::Screen().LayoutNow();
        return sheet._text->Place().Height / (46 * 1.24f);
    };
    EXPECT_LT(linesOf("Powerstones"), 0.95f);
    for (const Quad& letter : Quads())
        EXPECT_LT(std::abs(letter.Center.x - 960), 130);
    EXPECT_FLOAT_EQ(linesOf("Power stones"), 2);
    EXPECT_FLOAT_EQ(linesOf("Powerstonecutters"), 2 * Canvas::LEAST_TEXT / 46) << "broken, since it would have to be smaller";
}

TEST_F(CanvasTest, LettersTakeTheirColoursFromCornersMaterialsAndTags) {
    const uint32_t RED = 0xFF0000FF, BLUE = 0xFFFF0000, GREEN = 0xFF00FF00, GOLD = 0xFF8AE0FF;
    Sheet& sheet = Open(R"(<Box class="Sheet"><Text id="_text" text="HHH"/></Box>)");
    const Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1};
    sheet._text->SetGradient(CornerInks{{red, red}, {blue, green}});
    ASSERT_EQ(Quads().size(), 3u);
    EXPECT_EQ(Quads()[0].Top, RED);
    EXPECT_NEAR(Quads()[1].Top & 0xFF, 128, 2);
    EXPECT_GT(Quads()[2].Top & BLUE & 0xFFFFFF, 0xC00000u);
    EXPECT_GT(Quads()[2].Low & GREEN & 0xFFFFFF, 0xC000u);

    sheet._text->SetText("<material=none>H</material><material=\"level\">H<color=#00FF00>H");
    ASSERT_EQ(Quads().size(), 7u);  // two of them with a shadow and an outline
    EXPECT_EQ(std::vector({Quads()[4].Top, Quads()[5].Top, Quads()[6].Top}), std::vector({RED, GOLD, GREEN}));
}

TEST_F(CanvasTest, MaterialsBringTheirSizeAndSomeTakeTheTextsColour) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Text id="_text" type="fly" color="#0000FF"/></Box>)");
    auto letter = [&](const std::string& material) {
        sheet._text->SetText("<material=\"damage_numbers_font - " + material + "\">\U0001F60B7\U0001F60A");
        EXPECT_EQ(Quads().size(), 3u) << "shadow, outline and fill of the digit alone";
        return Quads().back();
    };
    const Quad plain = letter("damage"), critical = letter("damage crit");
    EXPECT_NEAR(critical.Half.y / plain.Half.y, 84.f / 52, 0.15f);
    EXPECT_EQ(plain.Top & 0xFFFF, 0u);
    EXPECT_EQ(critical.Top & 0xFF, 0xFFu);
}

TEST_F(CanvasTest, WhatAttributesAndCodeDoToThePixels) {
    struct Case {
        std::string Element;
        std::function<void(Widget&)> Change;
        Vec2 At;  // from the middle, in units
        int Red, Blue;
    };
    const std::string RED = R"( id="_boxes" frame="cover" fill="#F00" size="400" )";
    auto quarter = [](Widget& image) { static_cast<Image&>(image).SetFillAmount(0.25f); };
    const Case cases[] = {{"<Box" + RED + "/>", {}, {0, 0}, 255, 0},
                          {"<Box" + RED + "blend='add'/>", {}, {0, 0}, 255, 255},
                          {"<Box" + RED + "grey='1'/>", {}, {0, 0}, 76, 76},
                          {"<Box" + RED + "turn='45'/>", {}, {250, 0}, 255, 0},
                          {"<Box" + RED + "stretch='2 0.5'/>", {}, {350, 0}, 255, 0},
                          {"<Box" + RED + "stretch='2 0.5'/>", {}, {0, 150}, 0, 255},
                          {"<Box" + RED + "/>", [](Widget& box) { box.SetFrame("mask-passive"); }, {180, 180}, 0, 255},
                          {"<Box" + RED + "glow='900 #0F0'/>", [](Widget& box) { box.SetColor({1, 0, 0, 1}); }, {205, 0}, 252, 3},
                          {"<Image" + RED + "fills='round'/>", quarter, {100, -100}, 255, 0},
                          {"<Image" + RED + "fills='round'/>", quarter, {100, 100}, 0, 255},
                          {"<Image" + RED + "fills='round'/>", quarter, {-100, -100}, 0, 255},
                          {"<Slider id='_boxes' frame='none' bar='wound' value='1' size='400'/>",
                           [](Widget& slider) { slider.SetColor({1, 0, 0, 1}); },
                           {0, 0},
                           255,
                           0}};
    for (const Case& test : cases) {
        Sheet& sheet = Open(R"(<Box class="Sheet" frame="cover" fill="#00F">)" + test.Element + "</Box>");
        if (test.Change)
            test.Change(*sheet._boxes[0]);
        const Picture picture = Robot::Look(192, 108);
        const uint8_t* pixel = picture.At(96 + ToInt(test.At.x / 10), 54 + ToInt(test.At.y / 10));
        EXPECT_NEAR(pixel[0], test.Red, 4) << test.Element;
        EXPECT_NEAR(pixel[2], test.Blue, 4) << test.Element;
        sheet.Owner().Destroy();
    }
}

TEST_F(CanvasTest, StaggeredElementsComeOneAfterTheOtherAndGoTogether) {
    const std::string CARD = R"(<Box frame="wound" size="50" motion="fade" delay="0.5" stagger="1" )";
    Sheet& sheet = Open(R"(<Row class="Sheet">)" + CARD + "/>" + CARD + "hidden='yes'/>" + CARD + "/></Row>");
    for (int round = 0; round < 2; round++) {
        for (size_t seen : {0u, 1u, 2u}) {
            EXPECT_EQ(Quads().size(), seen);
            Robot::Run(1);
        }
        sheet._animator->SetTrigger("Close");
        Robot::Run(0.2f);
        EXPECT_TRUE(Quads().empty());
        sheet._animator->Restart();
    }
}

TEST_F(CanvasTest, GlitterBurstsAfterItsDelayAndThenRests) {
    Open(R"(<Box class="Sheet"><Glitter icon="castle" size="40" _count="5" _delay="0.5" _life="1"/></Box>)");
    EXPECT_TRUE(Quads().empty());
    Robot::Run(1);
    const auto sparks = Quads();
    ASSERT_EQ(sparks.size(), 10u);  // each with its shadow
    EXPECT_GT(glm::distance(sparks[1].Center, sparks[3].Center), 60);
    Robot::Run(1);
    EXPECT_TRUE(Quads().empty());
    Robot::Run(0.1f);
    EXPECT_FALSE(Canvas::Screen().Update());
}

TEST_F(CanvasTest, BoldHoldsForLaterTextsToo) {
    Sheet& sheet =
        Open(R"(<Box class="Sheet"><Column><Text id="_text" text="x"/><Text id="_long" text="&lt;b>Ready now"/></Column></Box>)");
    sheet._text->SetBold(true);
    sheet._text->SetPlainText("Ready now");
    Canvas::Screen().LayoutNow();
    EXPECT_EQ(sheet._text->Place().Width, sheet._long->Place().Width);
    sheet._text->SetBold(false);
    Canvas::Screen().LayoutNow();
    EXPECT_LT(sheet._text->Place().Width, sheet._long->Place().Width);
}

TEST_F(CanvasTest, WhatIsKeptLooksLikeWhatIsMadeAnew) {
    Sheet& sheet = Open(R"(<Box class="Sheet"><Row id="_boxes" at="top left" frame="gate" pad="40" gap="10">
        <Text id="_text" text="1000"/><Box id="_boxes" frame="door" size="200"><Text id="_long" text="Some words that wrap"/></Box>
        <Slider id="_slider" size="300 30"/></Row>
        <Scroll id="_scroll" at="center" size="500 300"><Column id="_boxes" frame="door" size="400 900"><Text text="Far down"/></Column></Scroll>
        <Text id="_boxes" at="top left" offset="900 60" text="Loose"/><Box id="_boxes" at="top left" offset="1200 40" frame="door" size="200"/></Box>)");
    auto& boxes = sheet._boxes;
    const std::function<void()> changes[] = {
        [&] { sheet._text->SetText("1001"); },
        [&] { sheet._text->SetText("7"); },
        [&] { sheet._text->SetText("Longer than ever before"); },
        [&] { boxes[3]->Owner().Get<Text>()->SetText("Lose"); },
        [&] { boxes[3]->SetOffset({1250, 90}); },
        [&] { boxes[4]->SetOffset({300, 20}); },
        [&] { sheet._slider->SetValue(0.5f); },
        [&] { sheet._slider->SetRange(0, 4); },
        [&] { sheet._scroll->SetPosition(0.5f); },
        [&] { boxes[0]->SetStretch({0.5f, 1}); },
        [&] { boxes[0]->SetVisible(false); },
        [&] { sheet._long->SetText("Changed unseen"); },
        [&] { boxes[0]->SetVisible(true); },
        [&] { boxes[1]->SetActive(false); },
        [&] { sheet._long->Owner().Clone(&boxes[1]->Owner()); },
        [&] { boxes[1]->SetActive(true); },
        [&] { sheet._text->Owner().SetParent(&boxes[2]->Owner()); },
        [&] { boxes[4]->SetEnabled(false); },
        [&] { boxes[1]->Destroy(); },
    };
    Robot::Look(480, 270);
    for (const auto& change : changes) {
        change();
        Frame::Run(0);
        const Picture kept = Robot::Look(480, 270);
        sheet.SetActive(false);
        Canvas::Screen().Send();
        sheet.SetActive(true);
        EXPECT_TRUE(kept.Pixels == Robot::Look(480, 270).Pixels) << "change " << &change - changes;
    }
}

TEST_F(CanvasTest, AChangeLeavesItsNeighboursAlone) {
    Sheet& sheet =
        Open(R"(<Row class="Sheet"><Box size="300"><Text id="_text" text="1"/></Box><Text id="_long" text="Still"/></Row>)");
    const uint64_t painted = sheet._long->PaintedAt();
    sheet._text->SetText("1000");
    sheet._text->Owner().Clone(sheet._text->Owner().Parent());
    EXPECT_TRUE(Canvas::Screen().Update());
    EXPECT_EQ(sheet._long->PaintedAt(), painted);
    EXPECT_FALSE(Canvas::Screen().Update());
}

TEST_F(CanvasTest, OnlyAnOpaqueScreenHidesWhatIsBehindIt) {
    const std::pair<std::string, bool> cases[] = {
        {R"(frame="dusk" size="fill")", true},
        {R"(frame="veil" size="fill")", false},
        {R"(frame="dusk" size="fill 1000")", false},
        {R"(frame="dusk" size="fill" shape="round 40")", false},
        {R"(frame="dusk" size="fill" blend="add")", false},
        {R"(frame="dusk" size="fill" motion="fade")", false},  // still on its way
    };
    for (auto& [attributes, hides] : cases) {
        Sheet& sheet =
            Open(R"(<Box class="Sheet"><Text text="Behind"/><Box size="fill"><Box id="_boxes" )" + attributes + "/></Box></Box>");
        EXPECT_EQ(Canvas::Screen().HidesWorld(), hides) << attributes;
        EXPECT_EQ(Quads().size() == 1, hides) << attributes;
        sheet._boxes[0]->SetVisible(false);
        EXPECT_FALSE(Canvas::Screen().HidesWorld());
        EXPECT_GT(Quads().size(), 1u);
        sheet.Destroy();
    }
}
