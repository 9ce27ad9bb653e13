/*
 * Two fuzz targets for what appears on the canvas. One builds an object from a template and lays
 * it out on the screen, the other splits a rich text and measures it at several widths. Both need
 * the look files, which LoadLook reads on first use. A TemplateError is the proper answer to a bad
 * template; other exceptions leave the target and fail the test.
 */
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Font.h"
#include "engine/canvas/LookFiles.h"
#include "engine/canvas/RichText.h"
#include "engine/content/Content.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "tests/fuzz/Fuzz.h"
#include "tests/Test.h"

// Whether "Window" is known tells if the files were read already, so either target may run first
// or alone, and thousands of runs load them once.
static void LoadLook() {
    if (!Templates::Contains("Window"))
        LoadLookFiles(Content::FolderBesideProgram());
}

/// A template from its text to a laid-out and painted screen.
bool BuildsTemplate(std::string_view bytes) {
    LoadLook();
    try {
        Templates::Add("Fuzzed.xml", std::string(bytes));
        // Each run adds its text under the same name, so patterns are forgotten before
        // Instantiate, lest an earlier text be built.
        Templates::ForgetPatterns();
        Object* made = Templates::Instantiate("Fuzzed", &Canvas::Screen().Owner());
        Canvas::Screen().Update();
        made->Destroy();
        Frame::Run(0.01);
        // A changed icon name often matches no icon. The answer is ignored, because an input may
        // or may not raise that error.
        TookError("There is no icon");
    } catch (const TemplateError&) {
        return false;
    }
    return true;
}

std::vector<std::string> TemplateSeeds() {
    return {
        R"(<Box frame="veil"><Window title="Quests" size="1500 90%"><Row gap="14" pad="6 0 16"><QLVToggle icon="sundial" text="Daily"/></Row>
<Grid columns="3" gap="4"><Text text="a b c" wrap="no"/><Slider size="fill 20" value="0.5"/></Grid></Window></Box>)",
        R"(<Column at="bottom left" offset="28 22" size="50% fit" min="10 20" ratio="1.5" align="stretch" justify="spread" motion="popup">
<Icon icon="castle" size="128" color="cream fire"/><Scroll size="300 200"><Text style="small" text="{a|x}"/><slot/></Scroll></Column>)",
        R"(<Grid columns="fit" size="900 fit"><Box frame="round" size="fit 50%" ratio="1" max="300 0" mask="yes" clip="spin"><Icon icon="cog" size="90" glow="8 fire"/></Box>
<Grid rows="2"><Slider style="control" value="1"/><Input _placeholder="a" _characterLimit="3"/><QLVDropdown _options="a b"/></Grid></Grid>)",
        R"(<Node><Shape form="box" size="1 2 1" at="0 1 0" turn="20" color="wood" repeat="3" step="1 0 0"/><Light color="fire" power="2" reach="3"/></Node>)"};
}

bool BreaksRichText(std::string_view bytes) {
    LoadLook();
    std::vector<TextStretch> stretches = ReadRichText(bytes, Canvas::Styles());
    TextLayout layout;
    const TextType& type = Canvas::Styles()->TypeOf("body", {});
    // The demands hold for any input, so even an empty text must have a height above 0.
    for (float width : {0.f, 1.f, 300.f}) {
        layout.Set(stretches, type, width);
        if (!std::isfinite(layout.Width()) || !std::isfinite(layout.Height()) || layout.Height() <= 0)
            throw std::logic_error("a text without a size");
    }
    // Only a text that was split counts as sensible. Plain text stays out of the pool, which keeps
    // the changes near working tags.
    return stretches.size() > 1;
}

std::vector<std::string> RichTextSeeds() {
    // Here size is closed before color, though color was opened inside it, so overlapping tags are
    // among the seeds.
    return {"<size=120%> 5<color=#8A7F6B><b>/</b></size>9</color> <link=\"https://a.b\">x</link>",
            "<style=\"yellow\">a</style><indent=8%>b<br>c</indent> \xF0\x9F\x98\x8A "
            "<i>d</i><u>e</u><s>f</s><material=\"m\">g</material> and more words"};
}
