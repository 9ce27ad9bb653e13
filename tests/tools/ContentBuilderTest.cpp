/*
 * Builds a small content folder in a temporary place and checks what comes out of it. Build
 * answers with a count, and 0 shows that a run found nothing to do anew. An icon is drawn when its
 * name reaches it through the templates, and its picture goes when nothing names it any more.
 */
#include "tools/build-content/ContentBuilder.h"
#include "engine/base/Files.h"
#include "engine/content/ContentError.h"
#include "tests/Test.h"

namespace fs = std::filesystem;

class ContentBuilderTest : public testing::Test {
protected:
    void SetUp() override {
        fs::remove_all(_folder);
        WriteFile(
            _folder / "packages/@iconify-json/game-icons/icons.json",
            R"({"icons": {"shop": {"body": "<path fill=\"currentColor\" d=\"M0 0h8v16H0z\"/>"}, "inn": {"body": ""}}, "width": 16, "height": 16})");
        // The name travels: Home gives sign='shop' to Gate, Gate hands it to Door as picture, and
        // Door names the icon. Where no picture is given, inn is used.
        WriteFile(_folder / "content/parts/Door.xml", "<Row><Icon icon='{picture|inn}'/></Row>");
        WriteFile(_folder / "content/parts/Gate.xml", "<Door picture='{sign}'/>");
    }
    void TearDown() override { fs::remove_all(_folder); }
    int Build() {
        // The builder is new each time, so what it knows of earlier runs has to come from the
        // folders on disk.
        return ContentBuilder(_folder / "content", _folder / "packages", _folder / "built", BuildCache(_folder / "cache"))
            .Build();
    }

    fs::path _folder = fs::temp_directory_path() / ("content-builder-test-" + std::to_string(getpid()));
};

TEST_F(ContentBuilderTest, DrawsTheIconsThatTemplatesAndRecordsEndUpWith) {
    WriteFile(_folder / "content/Home.xml", "<Box>\n<Gate sign='shop'/></Box>");
    EXPECT_EQ(Build(), 5);
    EXPECT_EQ(Build(), 0);
    WriteFile(_folder / "content/Home.xml", ReadFile(_folder / "content/Home.xml"));
    EXPECT_EQ(Build(), 0) << "or all that is made from it would be made anew";
    EXPECT_TRUE(fs::exists(_folder / "built/icons/shop.png"));
    EXPECT_TRUE(fs::exists(_folder / "built/icons/inn.png"));

    // Gate stands on the second line here and _iconAsset on the third line below, and the errors
    // must name those lines.
    WriteFile(_folder / "content/Home.xml", "<Box>\n<Gate sign='shoop'/></Box>");
    WriteFile(_folder / "content/Sword.json", "{\n\n\"_iconAsset\": \"icons/swoord\"}");
    try {
        Build();
        ADD_FAILURE() << "unknown icons were taken";
    } catch (const ContentError& error) {
        EXPECT_STREQ(error.what(),
                     "content/Home.xml:2: there is no icon \"shoop\"\ncontent/Sword.json:3: there is no icon \"swoord\"");
    }
    // A failed build leaves the output of the last good one in place.
    EXPECT_EQ(ReadFile(_folder / "built/Home.xml"), "<Box>\n<Gate sign='shop'/></Box>");

    fs::remove(_folder / "content/Sword.json");
    fs::remove(_folder / "content/Home.xml");
    EXPECT_EQ(Build(), 2);
    EXPECT_FALSE(fs::exists(_folder / "built/icons/shop.png"));
}
