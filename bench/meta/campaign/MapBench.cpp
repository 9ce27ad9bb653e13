#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "engine/scene/Scene.h"
#include "meta/campaign/CampaignPanelCombo.h"
#include "tests/content/AdvancedAccount.h"
#include "tests/content/GameRecords.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"
#include <benchmark/benchmark.h>

/// From the tap to the first frame's layout and quads.
static void OpenCampaignMap(benchmark::State& state) {
    GameRecords catalogue;
    ServiceLocator::AllowUnbound(true);
    Templates::SetPreview(false);
    LoadLookFiles(Content::FolderBesideProgram());
    Canvas::Screen().SetPixels(1280, 720);
    SignInAdvancedPlayer();
    ServiceLocator::Bind<UIManager>(std::make_shared<HierarchyProvider<UIManager>>());
    Object::Create("UIManager")->Add<UIManager>()->_panelTemplates = {"CampaignPanelCombo"};
    ServiceLocator::Get<UIManager>()->InstantiatePanels();
    for (auto _ : state) {
        Screens::CampaignMap(nullptr);
        Frame::Run(0.016);
        Canvas::Screen().Update();
        state.PauseTiming();
        Screens::CampaignMap.Close(false);
        Frame::Run(0.016);
        state.ResumeTiming();
    }
}
BENCHMARK(OpenCampaignMap)->Unit(benchmark::kMillisecond);
