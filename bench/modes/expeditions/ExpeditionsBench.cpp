#include "bench/RealScreen.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/Scene.h"
#include "modes/expeditions/ExpeditionListItem.h"
#include "modes/expeditions/ExpeditionPanel.h"
#include "ui/UIManager.h"
#include <benchmark/benchmark.h>

/// Closed, for a player with 150 heroes.
struct Expeditions150 : RealScreen {
    Expeditions150() {
        JoinUpTo150();
        MakeScreen();
    }
    static void MakeScreen() {
        Make({"ExpeditionPanel"}, [] { ServiceLocator::Get<UIManager>()->Get<ExpeditionPanel>()->MakeCardsAhead(); });
    }
    static void Renew() {
        End(*Open());
        MakeScreen();
    }
    /// With the layout and the quads of its first frame.
    static Panel* Open() {
        Panel* panel = ServiceLocator::Get<UIManager>()->Open<ExpeditionPanel>();
        Canvas::Screen().Update();
        return panel;
    }
};

static void OpenExpeditionsWith150(benchmark::State& state) {
    Expeditions150 expeditions;
    Panel* panel = expeditions.Open();
    for (auto _ : state) {
        state.PauseTiming();
        panel->Close(false);
        Frame::Run(0.01);
        state.ResumeTiming();
        expeditions.Open();
    }
}
BENCHMARK(OpenExpeditionsWith150)->Unit(benchmark::kMillisecond);

static void OpenExpeditionsWith150TheFirstTime(benchmark::State& state) {
    Expeditions150 expeditions;
    for (auto _ : state) {
        state.PauseTiming();
        expeditions.Renew();
        state.ResumeTiming();
        expeditions.Open();
    }
}
BENCHMARK(OpenExpeditionsWith150TheFirstTime)->Unit(benchmark::kMillisecond)->Iterations(5);

/// The roster with all of them comes in beside the rows.
static void ChooseAmong150(benchmark::State& state) {
    Expeditions150 expeditions;
    Panel* panel = expeditions.Open();
    auto* row = panel->Owner().GetInChildren<ExpeditionListItem>();
    for (auto _ : state) {
        static_cast<ExpeditionPanel*>(panel)->OnExpeditionChicletPressed(row);
        Canvas::Screen().Update();
        state.PauseTiming();
        static_cast<ExpeditionPanel*>(panel)->OnExpeditionChicletPressed(row);
        state.ResumeTiming();
    }
}
BENCHMARK(ChooseAmong150)->Unit(benchmark::kMillisecond);
