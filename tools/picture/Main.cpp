/*
 * Draws one template into a picture file without a window. After reading the arguments, main
 * starts GL, sizes the canvas, builds the objects through Show, changes them as asked and then
 * takes the picture. The order matters: elements are added before values are set, so a value can
 * go to an added element, and a tap comes before the animators are switched. Strip and Shapes join
 * several looks at the same objects on one sheet. What goes wrong on the way is thrown, and main
 * turns it into a message and exit code 1.
 */
#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/base/Files.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/canvas/PictureSheet.h"
#include "engine/canvas/Robot.h"
#include "engine/canvas/Text.h"
#include "engine/content/Content.h"
#include "engine/render/World.h"
#include "engine/scene/Pattern.h"
#include "services/ServiceLocator.h"
#include "Sheet.h"
#include "WebP.h"
#include <cstdio>

static const char* const USAGE = R"(picture TEMPLATE OUT [WIDTHxHEIGHT] [id=value ...] [options]
Draws a screen, a scene, a figure or any other template without a display, as .png or .webp. Texts show their samples.
In the place of a template, pictures/things shows a sheet of stills, and pictures/things/gold one of them.
  id=value          sets the text with this id, or switches the element on; id=off switches it off
  --in SCENE        before that scene, such as HomeYard
  --add PLACE XML   with these elements, which the game would make itself, inside that one; or in the "world"
  --tap PLACE       after a tap there
  --play NAME       after that switch of its animators was set, and the clips of that name were started; or "IsWin Stars=2"
  --notch           on a phone that hides its left, right and lower border
  --shapes          16:9, 20:9 and 4:3 on one sheet
  --strip SECONDS   five frames of the time after it was switched on, tapped or played
  --tree            prints the objects as text
)";

// Gives at least one widget, so a caller may take the first unasked. A mistyped name throws
// instead of quietly giving a picture without the change.
static std::vector<Widget*> Named(Object& screen, std::string_view name) {
    std::vector<Widget*> found = screen.GetAllInChildren<Widget>(true);
    std::erase_if(found, [&](Widget* widget) { return widget->Owner().Name() != name; });
    if (found.empty())
        throw std::runtime_error(screen.Name() + " has no " + std::string(name));
    return found;
}

// Applies to all widgets of that name. A text takes the value as its words but isn't switched on
// by it; "off" hides a text too, so it can't be shown as a word. For other widgets, whatever isn't
// "off" means on.
static void SetField(Object& screen, std::string_view name, const std::string& value) {
    for (Widget* widget : Named(screen, name))
        if (auto* text = widget->Owner().Get<Text>(); text && value != "off")
            text->SetText(value);
        else
            widget->SetActive(value != "off");
}

static void AddElements(Object& screen, std::string_view place, const std::string& xml) {
    const bool inWorld = place == "world";
    // The wrapper gives the XML a single root, so it may hold several elements side by side. Only
    // the wrapper's children are built.
    Templates::Add("Added.xml", inWorld ? "<Node>" + xml + "</Node>" : "<Box>" + xml + "</Box>");
    // Where several widgets share the name, the first one gets the elements.
    for (const Element& element : Templates::Expand("Added").Children)
        Templates::Build(element).Instantiate(inWorld ? nullptr : &Named(screen, place).front()->Owner());
}

// Each word goes to all animators: "IsWin Stars=2" sets IsWin to 1 and Stars to 2. Clips are
// compared with the whole name, not word by word.
static void Play(Object& screen, const std::string& name) {
    for (Animator* animator : screen.GetAllInChildren<Animator>())
        for (std::string_view word : Words(name)) {
            const size_t sign = word.find('=');
            animator->SetInteger(std::string(word.substr(0, sign)),
                                 sign == word.npos ? 1 : std::stoi(std::string(word.substr(sign + 1))));
        }
    for (ClipPlayer* player : screen.GetAllInChildren<ClipPlayer>())
        if (player->_clip == name)
            player->Play();
}

using Sheet::GAP;

// Each frame is taken at the end of its share of the time: 2 seconds give looks at 0.4, 0.8, 1.2,
// 1.6 and 2, and none at the very start. At 1280 by 720 a step is 426 + 6 = 432 pixels, and the
// strip is 5 * 432 - 6 = 2154 wide.
static Picture Strip(float seconds, int width, int height) {
    const int FRAMES = 5, SMALLER = 3, step = width / SMALLER + GAP;
    Picture strip = Sheet::Blank(step * FRAMES - GAP, height / SMALLER);
    for (int i = 0; i < FRAMES; i++) {
        Robot::Run(seconds / FRAMES);
        Sheet::Paste(strip, Robot::Look(width, height).Smaller(SMALLER), i * step, 0);
    }
    return strip;
}

// Sets its own sizes whatever size was asked for, and leaves the canvas at the last of them.
static Picture Shapes() {
    auto look = [](int width, int height) {
        Canvas::Screen().SetPixels(width, height);
        Robot::Run(0.1f);
        return Robot::Look(width, height);
    };
    // The lower row sets the width: 1600 / 2 + 6 + 960 / 2 = 1286. The upper picture is 1280 wide,
    // so half a gap at its left centres it.
    Picture sheet = Sheet::Blank(1280 + GAP, 720 + GAP + 360);
    Sheet::Paste(sheet, look(1280, 720), GAP / 2, 0);
    Sheet::Paste(sheet, look(1600, 720).Smaller(2), 0, 720 + GAP);
    Sheet::Paste(sheet, look(960, 720).Smaller(2), 800 + GAP, 720 + GAP);
    return sheet;
}

/// One still, or all of a sheet in a grid, as a template.
static std::string TemplateOfStills(const std::string& name) {
    const std::filesystem::path sheet = Content::FolderBesideProgram() / (name + ".sheet");
    std::string images;
    // Without a sheet file of that name, the name is taken for one still, which may itself lie in
    // a sheet.
    if (!std::filesystem::exists(sheet))
        images = "<Image image='" + name + "' size='860'/>";
    else
        for (const std::string& part : PictureSheet(ReadFile(sheet)).Names())
            images += "<Image image='" + name + "/" + part + "' size='150'/>";
    Templates::Add("Stills.xml",
                   "<Box frame='cover' fill='common'><Grid columns='fit' size='fill fit' gap='6'>" + images + "</Grid></Box>");
    return "Stills";
}

static Object* ShowOnStage(const std::string& things) {
    Templates::Add("Stage.xml", "<HeroPreview>" + things + "</HeroPreview>");
    return Templates::Instantiate("Stage", nullptr);
}

/// A scene is shown by its own camera; a figure or a thing stands on the stage of the hero preview, and what a figure wears or
/// holds is where it would be on one.
static Object* Show(const std::string& name, Canvas& canvas) {
    Element root = Templates::Expand(name);
    // Other roots belong to the screen and need the canvas as their parent.
    if (root.Tag != "Node" && root.Tag != "Shape")
        return Templates::Instantiate(name, &canvas.Owner());
    // What hangs on a bone needs a rig around it that has one.
    if (root.Find("bone"))
        return ShowOnStage("<Node rig=\"humanoid\" turn=\"168\"><" + name + "/></Node>");
    // Whether it brings a camera shows only once it is built. After --in, that scene's camera may
    // be live already, and then the thing stays there instead of going on the stage.
    Object* scene = Templates::Instantiate(name, nullptr);
    if (Camera::Live())
        return scene;
    // The stage builds it anew, so the first one has to go.
    scene->Destroy();
    return ShowOnStage("<" + name + " turn=\"168\"/>");
}

int main(int argc, char** argv) {
    if (argc < 3) {
        std::fputs(USAGE, stderr);
        return 2;
    }
    int width = 1280, height = 720;
    float strip = 0;
    bool tree = false, shapes = false, notch = false;
    std::string tap, play, scene;
    std::vector<std::pair<std::string, std::string>> values, added;
    // An option that lacks its value at the end of the line matches no branch of its own and ends
    // at the usage text.
    for (int i = 3; i < argc; i++) {
        std::string_view argument = argv[i];
        if (argument == "--tree")
            tree = true;
        else if (argument == "--shapes")
            shapes = true;
        else if (argument == "--notch")
            notch = true;
        else if (argument == "--play" && i + 1 < argc)
            play = argv[++i];
        else if (argument == "--add" && i + 2 < argc) {
            added.emplace_back(argv[i + 1], argv[i + 2]);
            i += 2;
        } else if (argument == "--in" && i + 1 < argc)
            scene = argv[++i];
        else if (argument == "--strip" && i + 1 < argc)
            strip = std::strtof(argv[++i], nullptr);
        else if (argument == "--tap" && i + 1 < argc)
            tap = argv[++i];
        else if (size_t equals = argument.find('='); equals != std::string_view::npos)
            values.emplace_back(argument.substr(0, equals), argument.substr(equals + 1));
        else if (std::sscanf(argv[i], "%dx%d", &width, &height) != 2) {
            std::fputs(USAGE, stderr);
            return 2;
        }
    }
    try {
        if (!Gl::Start())
            return 1;
        ServiceLocator::AllowUnbound(true);
        Templates::SetPreview(true);
        Content::UseFolder(Content::FolderBesideProgram());
        LoadLookFiles(Content::FolderBesideProgram());
        Canvas& canvas = Canvas::Screen();
        canvas.SetPixels(width, height);
        // Borders grow with the height: at 720 they are about 79 pixels left and right and 36
        // below.
        if (notch)
            canvas.SetBorders(Vec4(0.11f, 0, 0.11f, 0.05f) * float(height));
        if (!scene.empty())
            Templates::Instantiate(scene, nullptr);
        Object* screen = Show(std::string_view(argv[1]).starts_with("pictures/") ? TemplateOfStills(argv[1]) : argv[1], canvas);
        for (auto& [place, xml] : added)
            AddElements(*screen, place, xml);
        for (auto& [name, value] : values)
            SetField(*screen, name, value);
        // Lets the screen come to rest first, so that the tap or the switch meets it as a player
        // would.
        if (!tap.empty() || !play.empty())
            Robot::Settle(2);
        if (!tap.empty())
            Robot::Tap(tap);
        if (!play.empty())
            Play(*screen, play);
        // A strip must begin right after the change, since settling would use up the motion it is
        // to show.
        if (strip <= 0)
            Robot::Settle(2);
        // A strip goes before shapes. A time that isn't a number reads as 0 and gives no strip.
        Picture picture = strip > 0 ? Strip(strip, width, height) : shapes ? Shapes() : Robot::Look(width, height);
        SavePicture(picture, argv[2]);
        if (tree)
            std::fputs(screen->Tree().c_str(), stdout);
        // Goes to stderr, so that stdout holds nothing but the tree.
        std::fprintf(stderr, "%s: %zu quads, %d draw calls; in the world %d triangles, %d calls\n", argv[2],
                     canvas.Painted().Quads().size(), canvas.DrawCalls(), World::LastCount().Triangles, World::LastCount().Calls);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
