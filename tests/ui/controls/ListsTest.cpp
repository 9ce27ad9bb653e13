#include "engine/canvas/Canvas.h"
#include "engine/scene/Pattern.h"
#include "tests/ui/ScreenTest.h"
#include "ui/controls/DynamicMultiRowHorizontalScrollRect.h"
#include "ui/FillRows.h"

struct Roster : Component {
    OBJECT(Roster, Component)
public:
    std::vector<Ref<Text>> _names;
};
FIELDS(Roster, _names)

struct ListsTest : ScreenTest {
    template <class T> T& Open(const std::string& text) {
        Templates::Add("Sheet.xml", text);
        Templates::ForgetPatterns();
        return *Templates::Instantiate("Sheet", &Canvas::Screen().Owner())->Get<T>();
    }
};

TEST_F(ListsTest, GrowsFromTheFirstRowAndShrinksAgain) {
    auto& roster = Open<Roster>(R"(<Column class="Roster"><Text id="_names"/><Text text="Footer"/></Column>)");
    auto shown = [&] {
        std::string names;
        for (auto* text : roster.Owner().GetAllInChildren<Text>())
            names += text->Value() + " ";
        return names;
    };
    auto show = [](Text& row, const char* name) { row.SetPlainText(name); };
    FillRows(roster._names, std::vector{"Odo", "Kestra", "<b>Isolde"}, show);
    EXPECT_EQ(shown(), "Odo Footer Kestra <b>Isolde ");
    FillRows(roster._names, std::vector{"Corvin"}, show);
    EXPECT_EQ(shown(), "Corvin Footer ");
    FillRows(roster._names, std::vector<const char*>{}, show);
    FillRows(roster._names, std::vector{"Odo", "Kestra"}, show);
    EXPECT_EQ(shown(), "Odo Footer Kestra ");
    EXPECT_EQ(roster._names.size(), 3u);
}

TEST_F(ListsTest, ColumnsHaveAsManyRowsAsTheScreenHasRoomFor) {
    for (auto [width, height, rows] : {std::tuple(1600, 720, 1), std::tuple(1280, 720, 2), std::tuple(1024, 768, 3)}) {
        Canvas::Screen().SetPixels(width, height);
        auto& list = Open<DynamicMultiRowHorizontalScrollRect>(
            R"(<Box class="DynamicMultiRowHorizontalScrollRect" _rowsToAspectRatioThreshold="2:1.9 3:1.4">
            <Scroll id="_scrollRects" layout="row" size="800 600"><Column id="_subchildContainerTemplate" size="fit fill" gap="0"/></Scroll></Box>)");
        std::vector<Object*> items;
        for (int i = 0; i < 7; i++) {
            Object* item = Object::Create("item", list.GetNextChildParent());
            LayoutRule& rule = item->Add<Widget>()->Layout();
            rule.Min = {400, 0};
            rule.Grow = 1;
            items.push_back(item);
        }
        Canvas::Screen().LayoutNow();
        EXPECT_EQ(items[size_t(rows) - 1]->Parent(), items[0]->Parent());
        EXPECT_NE(items[size_t(rows)]->Parent(), items[0]->Parent());
        EXPECT_NEAR(items[6]->Get<Widget>()->Place().Height, 600 / rows, 1);  // alone in its column
        list.ScrollTo(*items[6]);
        Robot::Run(0.1f);
        Canvas::Screen().LayoutNow();
        const Rect &last = items[6]->Get<Widget>()->Place(), &window = Robot::At("_scrollRects").Place();
        EXPECT_NEAR(last.X + last.Width, window.X + window.Width, 1);
        list.Clear();
        list.Owner().Destroy();
        Robot::Run(0.1f);
    }
}
