#include "combat/units/Unit.h"
#include "combat/visuals/UnitMaterialController.h"
#include "engine/base/Files.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/canvas/Robot.h"
#include "engine/content/Content.h"
#include "engine/render/Gl.h"
#include "engine/render/WorldStyle.h"
#include "engine/scene/Pattern.h"
#include "services/ServiceLocator.h"
#include "tests/content/GameRecords.h"
#include "tools/picture/Sheet.h"
#include "tools/picture/WebP.h"
#include <cstdio>

static const char* const USAGE = R"(face-sheet OUT.png|.webp "Aurelia Brannoc ..." "happy sad ..." [SIZE]
Draws everybody's portrait with each of these emotes, or with none for "neutral".
)";

/// Their stills say where they stand. The stage is drawn live here.
static void AddStage(std::string_view name) {
    const std::string path = "stills/portraits.xml", text = ReadFile(Content::FolderBesideProgram() / path);
    const size_t still = text.find("<Still name=\"" + std::string(name) + "\">");
    if (still == text.npos)
        throw std::runtime_error("there is no portrait of " + std::string(name));
    const size_t begin = text.find('>', still) + 1;
    Templates::Add("Stage.xml", "<Node>" + text.substr(begin, text.find("</Still>", begin) - begin) + "</Node>");
}

int main(int argc, char** argv) {
    if (argc < 4) {
        std::fputs(USAGE, stderr);
        return 2;
    }
    const int size = argc > 4 ? std::atoi(argv[4]) : 192;
    const std::vector<std::string_view> names = Words(argv[2]), emotes = Words(argv[3]);
    try {
        if (!Gl::Start())
            return 1;
        ServiceLocator::AllowUnbound(true);
        Content::UseFolder(Content::FolderBesideProgram());
        LoadLookFiles(Content::FolderBesideProgram());
        const GameRecords records;
        Canvas::Screen().SetPixels(size, size);
        Picture sheet = Sheet::Blank(size * int(emotes.size()), size * int(names.size()));
        for (size_t row = 0; row < names.size(); row++) {
            AddStage(names[row]);
            Object* stage = Templates::Instantiate("Stage", nullptr);
            Robot::Run(0.1f);
            for (size_t column = 0; column < emotes.size(); column++) {
                UnitMaterialController& face = *stage->GetInChildren<Unit>()->UnitMaterialController();
                face.ResetFace();
                face.DoEmote(emotes[column]);
                Robot::Run(0.3f);
                Sheet::Paste(sheet, Robot::Look(size, size), int(column) * size, int(row) * size);
            }
            stage->Destroy();
            Robot::Run(0.1f);
        }
        SavePicture(sheet, argv[1]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
