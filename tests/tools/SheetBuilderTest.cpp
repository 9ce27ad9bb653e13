/*
 * Checks which stills are drawn again after a change, and how a drawn still is finished. The
 * fixture writes a tiny tree of styles, forms, shapes and stills, and Build runs the builder on it
 * with a drawing function that only notes names. Since the cache folder stays the same between
 * runs, the names that come back are those the cache could not answer. The last test needs none of
 * this and works on bare pixels.
 */
#include "tools/build-content/SheetBuilder.h"
#include "engine/base/Files.h"
#include "engine/canvas/LookFiles.h"
#include "engine/canvas/PictureSheet.h"
#include "engine/content/Content.h"
#include "tests/server/TestServer.h"

namespace fs = std::filesystem;

struct SheetBuilderTest : testing::Test {
    SheetBuilderTest() {
        for (auto& [path, text] : Files)
            Write(path);
        for (const char* folder : {"fonts", "parts", "scenes", "screens"})
            fs::create_directories(Folder / "built" / folder);
        fs::copy(Content::FolderBesideProgram() / "world/rig.xml", Folder / "built/world/rig.xml");
    }
    // Loads the program's own look files again, so that later tests do not draw with the few
    // colours and forms given here.
    ~SheetBuilderTest() override { LoadLookFiles(Content::FolderBesideProgram()); }

    void Write(const std::string& path) { WriteFile(Folder / path, Files.at(path)); }
    // Changes the first place where old stands, which must exist: otherwise find gives npos and
    // replace throws. The change stays in Files, so later ones build upon it.
    void Replace(const std::string& path, const std::string& old, const std::string& with) {
        Files.at(path).replace(Files.at(path).find(old), old.size(), with);
        Write(path);
    }
    /// Answers the names of what it drew.
    std::string Build(const std::string& built = "built") {
        std::string names;
        // Stands in for the renderer and hands back the still's name as its picture, so a finished
        // sheet tells which still went where.
        auto draw = [&](const std::vector<const Still*>& stills, const std::function<void(size_t, std::string)>& drawn) {
            for (size_t i = 0; i < stills.size(); i++) {
                names += stills[i]->Name + " ";
                drawn(i, stills[i]->Name);
            }
        };
        SheetBuilder(Folder / built, Folder / "engine", BuildCache(Folder / "cache"), draw).Build();
        return names;
    }

    const fs::path Folder = TemporaryFolder();
    // What hangs on what: nail is a tube in rust, buoy is a cone in sea, and sign shows the
    // finished picture of nail. So whatever changes nail must reach sign too.
    std::map<std::string, std::string> Files{
        {"engine/render/WorldShaders.h", "R\"(lit)\" // the world's"},
        {"engine/canvas/CanvasRenderer.cpp", "R\"(flat)\""},
        {"built/styles.xml", "<styles><colors rust='#800' sea='#008'/></styles>"},
        {"built/world/forms.xml",
         "<forms><Form name='tube' sides='8' rings='0 1, 1 1'/><Form name='cone' rings='0 1, 1 0.1'/></forms>"},
        {"built/world/TestNail.xml", "<Shape form='tube' color='rust/50' size='1'/>"},
        {"built/stills/test-tools.xml", "<stills size='8'><Still name='nail'><Node><TestNail/></Node></Still>"
                                        "<Still name='buoy'><Node><Shape form='cone' color='sea'/></Node></Still></stills>"},
        {"built/stills/test-signs.xml",
         "<stills size='8'><Still name='sign'><Image image='pictures/test-tools/nail'/></Still></stills>"}};
};

TEST_F(SheetBuilderTest, DrawsOnlyWhatHasChangedAndNothingThatAnotherTreeDrew) {
    EXPECT_EQ(Build(), "nail buoy sign ");
    EXPECT_EQ(Build(), "");
    // A row gives the file, the old text, the new text and the names that must be drawn. A colour
    // that no still uses draws nothing, and neither does a change from world's to scene's, since
    // that stands in a comment outside the shader's string. Changing lit touches both shapes and,
    // through nail, the sign, while the canvas renderer matters to the sign alone.
    const std::array<const char*, 4> changes[] = {{"built/world/TestNail.xml", "'1'", "'1.5'", "nail sign "},
                                                  {"built/styles.xml", "#800", "#990000", "nail sign "},
                                                  {"built/styles.xml", "sea=", "new='#FFF' sea=", ""},
                                                  {"built/world/forms.xml", "0.1", "0.25", "buoy "},
                                                  {"built/stills/test-tools.xml", "'buoy'", "'buoy' clear='2'", "buoy "},
                                                  {"engine/render/WorldShaders.h", "world's", "scene's", ""},
                                                  {"engine/render/WorldShaders.h", "lit", "dim", "nail buoy sign "},
                                                  {"engine/canvas/CanvasRenderer.cpp", "flat", "round", "sign "}};
    for (auto [path, old, with, drawn] : changes) {
        Replace(path, old, with);
        EXPECT_EQ(Build(), drawn) << with;
    }

    fs::copy(Folder / "built", Folder / "other", fs::copy_options::recursive);
    fs::remove(Folder / "other/stills/test-signs.xml");
    // The sheet is missing but its pictures are still cached, so it must be put together again
    // without drawing.
    fs::remove(Folder / "other/pictures/test-tools.sheet");
    EXPECT_EQ(Build("other"), "");
    EXPECT_EQ(PictureSheet(ReadFile(Folder / "other/pictures/test-tools.sheet")).Find("buoy")->Png, "buoy");
    // This sheet came along with the copy and must go, because its stills file was removed.
    EXPECT_FALSE(fs::exists(Folder / "other/pictures/test-signs.sheet"));
}

TEST(StillTest, WhatStandsClearGetsADarkRimAndKeepsItsColour) {
    const Still still{.Size = {9, 1}, .Rim = 2};
    // Drawn at three times the size, so 27 by 3 makes 9 by 1. The loop fills columns 12 to 14 with
    // opaque red, which become pixel 4.
    Picture drawn{27, 3, std::vector<uint8_t>(27 * 3 * 4)};
    for (size_t i = 0; i < 27 * 3; i++)
        if (i % 27 / 3 == 4)
            drawn.Pixels[i * 4] = drawn.Pixels[i * 4 + 3] = 255;
    const Picture picture = still.Finish(drawn);
    auto pixel = [&](int x) { return std::vector<int>(picture.At(x, 0), picture.At(x, 0) + 4); };
    EXPECT_EQ(pixel(4), std::vector({255, 0, 0, 255}));
    // Pixel 3 lies within the rim of 2 and turns dark and opaque. Pixel 0 is four away and stays
    // clear, though it carries the rim's colour.
    EXPECT_EQ(pixel(3), std::vector({0x1A, 0x0F, 0x16, 255}));
    EXPECT_EQ(pixel(0), std::vector({0x1A, 0x0F, 0x16, 0}));
}
