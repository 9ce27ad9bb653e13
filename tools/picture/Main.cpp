#include "core/ServiceLocator.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/canvas/Robot.h"
#include "engine/canvas/Text.h"
#include "engine/content/Content.h"
#include "engine/render/World.h"
#include "engine/scene/Pattern.h"
#include <cstdio>

static const char* const USAGE =
    "picture TEMPLATE OUT.png [WIDTHxHEIGHT] [field=value ...] [--in SCENE] [--tap PLACE] [--strip SECONDS] [--tree]\n"
    "Draws a screen, a scene, a figure or any other template without a display. A field is an id in the template; its text is set, or it is\n"
    "switched off by =off. Without fields, samples are shown. --in: before that scene, as HomeYard.\n"
    "--tap: after a tap there. --tree prints the objects as text.\n"
    "--strip: five small pictures of the time after it was switched on, or tapped.\n";

static void SetField(Object& screen, std::string_view name, const std::string& value) {
    bool found = false;
    for (Widget* widget : screen.GetAllInChildren<Widget>(true)) {
        if (widget->Owner().Name() != name)
            continue;
        found = true;
        if (value == "off")
            widget->SetActive(false);
        else if (auto* text = widget->Owner().Get<Text>())
            text->SetText(value);
        else
            widget->SetActive(true);
    }
    if (!found)
        throw std::runtime_error(screen.Name() + " has no " + std::string(name));
}

static Picture Strip(float seconds, int width, int height) {
    const int FRAMES = 5, SMALLER = 3;                  // of each the middle
    const int frameWidth = width / FRAMES, left = (width - frameWidth * SMALLER) / 2 / SMALLER;
    Picture strip{width, height / SMALLER, std::vector<uint8_t>(size_t(width) * size_t(height / SMALLER) * 4)};
    for (int i = 0; i < FRAMES; i++) {
        if (i > 0)
            Robot::Run(seconds / float(FRAMES - 1));
        Picture frame = Robot::Look(width, height).Smaller(SMALLER);
        for (int y = 0; y < strip.Height; y++)
            std::copy_n(frame.At(left, y), size_t(frameWidth) * 4, &strip.Pixels[(size_t(y) * size_t(width) + size_t(i * frameWidth)) * 4]);
    }
    return strip;
}

/// A scene is shown by its own camera; a figure or a thing stands on the stage of the hero preview.
static Object* Show(const std::string& name, Canvas& canvas) {
    Element root = Templates::Expand(name);
    if (root.Tag != "Node" && root.Tag != "Shape")
        return Templates::Instantiate(name, &canvas.Owner());
    Object* scene = Templates::Instantiate(name, nullptr);
    if (Camera::Live())
        return scene;
    scene->Destroy();
    Templates::Add("Stage.xml", "<HeroPreview><" + name + " turn=\"168\"/></HeroPreview>");
    return Templates::Instantiate("Stage", nullptr);
}

int main(int argc, char** argv) {
    if (argc < 3) {
        std::fputs(USAGE, stderr);
        return 2;
    }
    int width = 1280, height = 720;
    float strip = 0;
    bool tree = false;
    std::string tap, scene;
    std::vector<std::pair<std::string, std::string>> values;
    for (int i = 3; i < argc; i++) {
        std::string_view argument = argv[i];
        if (argument == "--tree")
            tree = true;
        else if (argument == "--in" && i + 1 < argc)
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
        LoadLookFiles(Content::FolderBesideProgram());
        Canvas& canvas = Canvas::Screen();
        canvas.SetPixels(width, height);
        if (!scene.empty())
            Templates::Instantiate(scene, nullptr);
        Object* screen = Show(argv[1], canvas);
        for (auto& [name, value] : values)
            SetField(*screen, name, value);
        if (!tap.empty()) {
            Robot::Settle(2);
            Robot::Tap(tap);
        }
        if (strip > 0)
            Strip(strip, width, height).Save(argv[2]);
        else {
            Robot::Settle(2);
            Robot::Look(width, height).Save(argv[2]);
        }
        if (tree)
            std::fputs(screen->Tree().c_str(), stdout);
        std::fprintf(stderr, "%s: %zu quads, %d draw calls\n", argv[2], canvas.Painted().Quads().size(), canvas.DrawCalls());
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    Gl::Stop();
    return 0;
}
