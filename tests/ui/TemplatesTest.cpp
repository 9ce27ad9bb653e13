/*
 * Goes through the game's templates twice: first to see that they can be built with no field left
 * empty, then to see that they wake and run a frame in preview without logging an error.
 */
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "engine/scene/Pattern.h"
#include "tests/ui/ScreenTest.h"

/// The game's own templates, without those that other tests have added.
struct TemplatesTest : ScreenTest {
    TemplatesTest() {
        // The base constructor keeps templates that are already loaded, and with them any that
        // earlier tests have added, such as Sheet.
        Templates::Clear();
        LoadLookFiles(Content::FolderBesideProgram());
    }
};

/// What is worn is tried on somebody.
static const Pattern& Worn(const std::string& name) {
    // Wearer is defined anew for each name, so its old pattern must be forgotten.
    Templates::Add("Wearer.xml", "<Node rig=\"humanoid\"><" + name + "/></Node>");
    Templates::ForgetPatterns();
    return Templates::PatternOf("Wearer");
}

TEST_F(TemplatesTest, EveryIdFillsAFieldAndNoFieldStaysEmpty) {
    for (const std::string& name : Templates::Names())
        try {
            try {
                EXPECT_EQ(Templates::EmptyFields(*Templates::PatternOf(name).Tree()), "");
            } catch (const TemplateError& error) {
                // This error only means that the template needs a figure, so it is tried again on
                // one. Any other goes on to the outer handler, which reports it and lets the loop
                // continue.
                if (!std::string_view(error.what()).ends_with("only a figure has bones"))
                    throw;
                Worn(name);
            }
        } catch (const TemplateError& error) {
            ADD_FAILURE() << error.what();
        }
}

TEST_F(TemplatesTest, EachWakesInAPictureWithoutAGame) {
    Templates::SetPreview(true);
    for (const std::string& name : Templates::Names()) {
        const Element root = Templates::Expand(name);
        if (root.Find("bone"))
            continue;
        // Things of the world get no parent; the rest needs the screen's canvas.
        const bool isInWorld = root.Tag == "Node" || root.Tag == "Shape";
        SCOPED_TRACE(name);
        Templates::Instantiate(name, isInWorld ? nullptr : &Canvas::Screen().Owner())->Destroy();
        Frame::Run(0);
        // The exchange empties the log, so errors of one template aren't blamed on the next.
        EXPECT_EQ(std::exchange(LoggedErrors(), {}), std::vector<std::string>());
    }
    Templates::SetPreview(false);
}
