/*
 * Runs the emblem workshop over real files in the Emblems folder beside the program. The fixture
 * opens it over a loading panel, and the test draws, saves, reorders, loads and deletes one
 * emblem, comparing the JSON on disk with the layers on the canvas. Content has to be set up
 * before the panels are made, and is shut down after each test.
 */
#include "alliance/emblems/workshop/EmblemWorkshop.h"
#include "engine/base/Files.h"
#include "engine/canvas/InputField.h"
#include "engine/content/Content.h"
#include "tests/ui/ScreenTest.h"

namespace fs = std::filesystem;

struct EmblemWorkshopTest : ScreenTest {
    EmblemWorkshopTest() {
        Content::UseFolder(Content::FolderBesideProgram());
        Make({"GameStateLoadingPanel"});
        EmblemWorkshop::SetIsOpen(true);
        Robot::Run(0.5f);
    }
    ~EmblemWorkshopTest() override { Content::Shutdown(); }

    static std::vector<std::string> Names(std::string_view place) {
        std::vector<std::string> names;
        for (const Object* child : Robot::At(place).Owner().Children())
            names.push_back(child->Name());
        return names;
    }
    // The name goes in first because saving and loading take it from the field.
    static void Press(std::string_view button, const std::string& name) {
        Robot::At<InputField>("fileNameInput").SetText(name);
        Robot::Tap(button);
    }

    // Set before the constructor's body runs, so it must not depend on anything done there.
    const fs::path Folder = Content::FolderBesideProgram("Emblems");
};

TEST_F(EmblemWorkshopTest, AnEmblemIsAFile) {
    const std::string name = "Emblems of a test", three[] = {"FieldHeater", "PartBend", "PartCross"};
    for (const std::string& shape : three)
        Robot::Tap("ShapeContent/" + shape);
    Robot::Tap("LayersContent/_layerItem/ShapeDisplay");  // the last row: the field
    Robot::Type("editorCordY", "-12");
    Robot::Type("editorScaleX", "0.5");
    // Eight digits carry the alpha last: FF gives 1.0 for red and the final 00 gives 0.0, as in
    // the saved colour below.
    Robot::Type("_hex", "#FF000000");
    Press("saveButton", name);
    const std::string saved = ReadFile(Folder / (name + ".json"));
    // Cut after the first closing brace, which leaves the record of the lowest layer alone.
    EXPECT_EQ(saved.substr(0, saved.find('}') + 1),
              R"({"Stores":[{"order":0,"shape":"FieldHeater","positionX":0.0,"positionY":-12.0,"scaleX":0.5,"scaleY":1.0,)"
              R"("rotation":0.0,"mainColorArr":[1.0,0.0,0.0,0.0]})");

    // Raises the field over PartBend on the canvas only. The file still has the old order, so
    // loading must bring it back.
    Robot::Tap("LayersContent/_layerItem/MoveUp");
    EXPECT_EQ(Names("Canvas"), (std::vector<std::string>{"PartBend", "FieldHeater", "PartCross"}));
    Press("loadButton", name);
    EXPECT_EQ(Names("Canvas"), (std::vector<std::string>(std::begin(three), std::end(three))));
    EXPECT_EQ(Names("LayersContent").size(), 3u);
    Press("saveButton", name);
    // Saving what was loaded must give the same file to the last character, so nothing is lost or
    // rounded on the way.
    EXPECT_EQ(ReadFile(Folder / (name + ".json")), saved);

    // A name that leads out of the folder must write nothing there, and the list still shows the
    // first emblem.
    Press("saveButton", "../" + name);
    EXPECT_FALSE(fs::exists(Folder / ".." / (name + ".json")));
    EXPECT_EQ(Robot::At<Text>("filesContent/fileName").Value(), name);
    Robot::Tap("filesContent/_delete");
    EXPECT_FALSE(fs::exists(Folder / (name + ".json")));

    Robot::Tap("_closeButton");
    Robot::Run(0.1f);
    EXPECT_FALSE(EmblemWorkshop::IsOpen() || Robot::Find("ShapeContent"));
}
