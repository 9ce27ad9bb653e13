#include "account/AccountManager.h"
#include "bench/RealScreen.h"
#include "characters/powerstones/ModInventoryPanel.h"
#include "engine/base/Clone.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/Scene.h"
#include "model/account/UserAccount.h"
#include "model/characters/ModInventory.h"
#include "model/data/Records.h"
#include "ui/UIManager.h"
#include <benchmark/benchmark.h>

/// For a player with 500 stones of all kinds and rolls.
struct FullBag : RealScreen {
    FullBag() {
        auto account = std::make_shared<UserAccount>(Cloned(*Accounts->UserAccount()));
        const std::vector<ModData*> kinds = AllRecords<ModData>();
        for (ModInventory& stones = account->Mods.Edit(); stones.AllMods.size() < 500;) {
            auto stone = std::make_shared<Mod>();
            stone->ModId = stones.GetNextId();
            stone->ModDataId = kinds[size_t(stone->ModId) % kinds.size()]->_guid;
            stone->PrimaryStatModifierIndex = stone->ModId % 3;
            stones.AllMods.push_back(stone);
        }
        Accounts->UpdateUserAccount(account, true);
        MakeScreen();
    }
    static void MakeScreen() {
        Make({"ModInventoryPanel"}, [] { ServiceLocator::Get<UIManager>()->Get<ModInventoryPanel>()->MakeIconsAhead(); });
    }
    static void Renew() {
        End(*Open());
        MakeScreen();
    }
    /// With the layout and the quads of its first frame.
    static Panel* Open() {
        Panel* panel = ServiceLocator::Get<UIManager>()->Open<ModInventoryPanel>();
        Canvas::Screen().Update();
        return panel;
    }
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
