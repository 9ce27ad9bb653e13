#include "engine/canvas/Animator.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/canvas/Text.h"
#include "engine/content/Content.h"
#include "engine/render/World.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include <cstdio>

static const char* const USAGE = "picture TEMPLATE OUT.png [WIDTHxHEIGHT] [field=value ...] [--tree]\n"
                                 "Draws a screen, a scene, a figure or any other template without a display. A field is an id in "
                                 "the template; its text is set, or it is\n"
                                 "switched off by =off. Without fields, samples are shown. --tree prints the objects as text.\n";

/// Supersampled, as an icon or a letter would be on a phone's fine screen.
static Picture Draw(Canvas& canvas, int width, int height) {
    canvas.SetPixels(width, height);
    GlTarget target(width, height, Camera::Live() ? 4 : 1);
    target.Bind();
    if (Camera::Live())
        World::Draw();
    else
        Gl::Clear({0.09f, 0.07f, 0.12f, 1});
    canvas.Draw();
    return target.Read();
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
    bool tree = false;
    std::vector<std::pair<std::string, std::string>> values;
    for (int i = 3; i < argc; i++) {
        std::string_view argument = argv[i];
        if (size_t equals = argument.find('='); equals != std::string_view::npos)
            values.emplace_back(argument.substr(0, equals), argument.substr(equals + 1));
        else if (argument == "--tree")
            tree = true;
        else if (std::sscanf(argv[i], "%dx%d", &width, &height) != 2) {
            std::fputs(USAGE, stderr);
            return 2;
        }
    }
    try {
        if (!Gl::Start())
            return 1;
        Templates::SetPreview(true);
        LoadLookFiles(Content::FolderBesideProgram());
        Canvas& canvas = Canvas::Screen();
        Object* screen = Show(argv[1], canvas);
        for (auto& [name, value] : values) {
            bool found = false;
            for (Widget* widget : screen->GetAllInChildren<Widget>(true)) {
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
                throw std::runtime_error(std::string(argv[1]) + " has no " + name);
        }
        Frame::Run(0.01);
        for (Animator* animator : screen->GetAllInChildren<Animator>())
            animator->Finish();
        Draw(canvas, width, height).Save(argv[2]);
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
