#include "account/PlayerAccount.h"
#include "battle_setup/arena/PvpSetupPanel.h"
#include "battle_setup/squads/RaidConfigPanel.h"
#include "bench/RealScreen.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/Scene.h"
#include "model/battle/BattleData.h"
#include "model/net/BattleResult.h"
#include "model/pvp/PvPArenaMatch.h"
#include "ui/UIManager.h"
#include <benchmark/benchmark.h>

/// For a player with 150 heroes.
struct SquadSetup : RealScreen {
    SquadSetup() {
        JoinUpTo150();
        Make({"RaidConfigPanel", "PvpSetupPanel"}, [] {  // as the way home does
            ServiceLocator::Get<UIManager>()->Get<RaidConfigPanel>()->MakeCardsAhead();
            ServiceLocator::Get<UIManager>()->Get<PvpSetupPanel>()->MakeCardsAhead();
        });
    }
    /// With the layout and the quads of its first frame.
    RaidConfigPanel* Open() {
        auto* panel = ServiceLocator::Get<UIManager>()->Open<RaidConfigPanel>();
        panel->Setup({.BattleData = Catalogue.Get<BattleData>("mother-mires-kitchen")});
        Canvas::Screen().Update();
        return panel;
    }
    PvpSetupPanel* OpenArena() {
        auto rival = std::make_shared<BattleResult>();
        for (size_t i = 0; i < 4; i++) {
            rival->CharacterResults.emplace_back().Character = PlayerAccount().Characters->at(i);
            rival->CharacterResults.back().EquippedMods.emplace();
        }
        auto match = std::make_shared<PvPArenaMatch>();
        match->BattleResult = rival;
        auto* panel = ServiceLocator::Get<UIManager>()->Open<PvpSetupPanel>();
        panel->Setup({.BattleData = Catalogue.Get<BattleData>("arena-bout"), .PvPMatchInfo = match});
        Canvas::Screen().Update();
        return panel;
    }
};

static void OpenSquadSetupWith150(benchmark::State& state) {
    SquadSetup setup;
    RaidConfigPanel* panel = setup.Open();
    for (auto _ : state) {
        state.PauseTiming();
        panel->Close(false);
        Frame::Run(0.01);
        state.ResumeTiming();
        setup.Open();
    }
}
BENCHMARK(OpenSquadSetupWith150)->Unit(benchmark::kMillisecond);

static void OpenArenaSetupWith150(benchmark::State& state) {
    SquadSetup setup;
    PvpSetupPanel* panel = setup.OpenArena();
    for (auto _ : state) {
        state.PauseTiming();
        panel->Close(false);
        Frame::Run(0.01);
        state.ResumeTiming();
        setup.OpenArena();
    }
}
BENCHMARK(OpenArenaSetupWith150)->Unit(benchmark::kMillisecond);

/// The cards are still blank, and have never been laid out.
static void OpenSquadSetupWith150TheFirstTime(benchmark::State& state) {
    std::optional<SquadSetup> setup;
    for (auto _ : state) {
        state.PauseTiming();
        setup.emplace();
        state.ResumeTiming();
        setup->Open();
    }
}
BENCHMARK(OpenSquadSetupWith150TheFirstTime)->Unit(benchmark::kMillisecond)->Iterations(5);
