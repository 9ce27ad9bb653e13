#include "bench/RealScreen.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/Scene.h"
#include "ui/UIManager.h"
#include <benchmark/benchmark.h>

/// Closed, for a player with 150 heroes.
struct FullRoster : RealScreen {
    FullRoster() {
        JoinUpTo150();
        MakeScreen();
    }
    static void MakeScreen() {
        Make({"ManageCharactersPanel"}, [] { ServiceLocator::Get<UIManager>()->Get<ManageCharactersPanel>()->MakeCardsAhead(); });
    }
    static void Renew() {
        End(*Open());
        MakeScreen();
    }
    /// Up to its first layout and quads. The figure is loaded afterwards.
    static Panel* Open() {
        const Log::Sink sink = Log::SetSink([](Log::Level, std::string_view) {});  // it misses the home scene
        Panel* panel = ServiceLocator::Get<UIManager>()->Open<ManageCharactersPanel>();
        Log::SetSink(sink);
        Frame::Run(0.01);
        Canvas::Screen().Update();
        return panel;
    }
};

static void OpenHeroesScreenWith150(benchmark::State& state) {
    FullRoster roster;
    Panel* panel = roster.Open();
    for (auto _ : state) {
        state.PauseTiming();
        panel->Close(false);
        Frame::Run(0.01);
        state.ResumeTiming();
        roster.Open();
    }
}
BENCHMARK(OpenHeroesScreenWith150)->Unit(benchmark::kMillisecond)->Iterations(30);

static void OpenHeroesScreenWith150TheFirstTime(benchmark::State& state) {
    FullRoster roster;
    for (auto _ : state) {
        state.PauseTiming();
        roster.Renew();
        state.ResumeTiming();
        roster.Open();
    }
}
BENCHMARK(OpenHeroesScreenWith150TheFirstTime)->Unit(benchmark::kMillisecond)->Iterations(5);
