#include "account/AccountManager.h"
#include "characters/powerstones/ModInventoryPanel.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "model/account/UserAccount.h"
#include "model/characters/ModInventory.h"
#include "model/data/Records.h"
#include "tests/content/AdvancedAccount.h"
#include "tests/content/GameRecords.h"
#include "ui/UIManager.h"
#include <benchmark/benchmark.h>

/// The real screen, for a player with 500 stones of all kinds and rolls.
struct FullBag {
    FullBag() {
        ServiceLocator::AllowUnbound(true);
        Templates::SetPreview(false);
        LoadLookFiles(Content::FolderBesideProgram());
        std::shared_ptr<UserAccount> account = AdvancedAccount();
        const std::vector<ModData*> kinds = AllRecords<ModData>();
        for (ModInventory& stones = account->Mods.Edit(); stones.AllMods.size() < 500;) {
            auto stone = std::make_shared<Mod>();
            stone->ModId = stones.GetNextId();
            stone->ModDataId = kinds[size_t(stone->ModId) % kinds.size()]->_guid;
            stone->PrimaryStatModifierIndex = stone->ModId % 3;
            stones.AllMods.push_back(stone);
        }
        SignInAdvancedPlayer()->UpdateUserAccount(account, true);
        Canvas::Screen().SetPixels(1280, 720);
        MakeScreen();
    }
    /// A screen that was never open. Pictures and letters stay ready, as the game has them before a player gets here.
    static void Renew() {
        Open()->Close(false);
        ServiceLocator::Get<UIManager>()->Owner().Destroy();
        Frame::Run(0.01);
        MakeScreen();
    }
    static void MakeScreen() {
        ServiceLocator::Bind<UIManager>(std::make_shared<HierarchyProvider<UIManager>>());
        Object::Create("UIManager")->Add<UIManager>()->_panelTemplates = {"ModInventoryPanel"};
        ServiceLocator::Get<UIManager>()->InstantiatePanels();
        ServiceLocator::Get<UIManager>()->Get<ModInventoryPanel>()->MakeIconsAhead();
        for (int frame = 0; frame < 180; frame++)  // some seconds at home
            Frame::Run(1. / 60);
    }
    /// With the layout and the quads of its first frame.
    static Panel* Open() {
        Panel* panel = ServiceLocator::Get<UIManager>()->Open<ModInventoryPanel>();
        Canvas::Screen().Update();
        return panel;
    }

    GameRecords Catalogue;
};

static void OpenBagWith500Stones(benchmark::State& state) {
    FullBag bag;
    Panel* panel = bag.Open();
    for (auto _ : state) {
        state.PauseTiming();
        panel->Close(false);
        while (panel->State() != PanelState::Closed)
            Frame::Run(0.1);
        state.ResumeTiming();
        bag.Open();
    }
}
BENCHMARK(OpenBagWith500Stones)->Unit(benchmark::kMillisecond)->Iterations(30);

static void OpenBagWith500StonesTheFirstTime(benchmark::State& state) {
    FullBag bag;
    for (auto _ : state) {
        state.PauseTiming();
        bag.Renew();
        state.ResumeTiming();
        bag.Open();
    }
}
BENCHMARK(OpenBagWith500StonesTheFirstTime)->Unit(benchmark::kMillisecond)->Iterations(5);
