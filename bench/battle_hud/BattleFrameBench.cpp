#include "battle_hud/overlays/DamageFlyOffPanel.h"
#include "combat/units/UnitManager.h"
#include "engine/canvas/Canvas.h"
#include "engine/device/Device.h"
#include "engine/render/Gl.h"
#include "engine/render/World.h"
#include "model/battle/BattleData.h"
#include "model/units/UnitData.h"
#include "tools/fight/Fight.h"
#include "ui/UIManager.h"
#include <benchmark/benchmark.h>
#include <ctime>
#include <epoxy/gl.h>

static constexpr int WIDTH = 1920, HEIGHT = 1080;
static constexpr float FRAME = 1.f / 60;

/// The raid's enemies are joined by more of their kinds. Nobody falls, so that all of them go on fighting.
static void Muster(Fight& fight, int count) {
    std::vector<UnitData*> kinds;
    for (; kinds.empty(); fight.Step())
        for (const Unit* unit : fight.Units->Units())
            if (!unit->PlayerControlled && !unit->IsMainBoss())
                kinds.push_back(fight.Get<UnitData>(unit->UnitData->_guid));
    for (int i = 0; fight.Units->Units().Count() < count; i++) {
        std::vector<UnitWrapperData> entries;
        entries.emplace_back(kinds[size_t(i) % kinds.size()], 1, 1, std::vector<BuffData*>());
        const Vec3 at(1 + float(i / 8) * 0.8f, 0, float(i % 8) - 3.2f);
        fight.Units->SpawnUnits(entries, at, Quat(1, 0, 0, 0), 0, false, {}, nullptr, true, false, nullptr);
    }
    for (Unit* unit : fight.Units->Units()) {
        unit->HitPointsStat()->SetMax(100'000);
        unit->HitPointsStat()->SetCurrent(100'000);
    }
}

template <class Work> static double Microseconds(Work work) {
    auto now = [] {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) * 1e6 + double(time.tv_nsec) / 1e3;
    };
    const double start = now();
    work();
    return now() - start;
}

/// A raid with its HUD, numbers and effects: all that a frame does before the driver draws. The counters say in microseconds
/// where the time goes, and how many numbers are in the air.
static void BattleFrame(benchmark::State& state) {
    if (!Gl::Start())
        return state.SkipWithError("no graphics");
    Fight fight;
    Fight::Watch(WIDTH, HEIGHT);
    fight.Begin(Fight::Parameters(fight.Get<BattleData>("raid-gate"), 1));
    Muster(fight, int(state.range(0)));
    Canvas& canvas = Canvas::Screen();
    const auto& numbers = ServiceLocator::Get<UIManager>()->Get<DamageFlyOffPanel>()->ActiveElements();
    auto play = [&](benchmark::UserCounters& counters) {
        counters["step"] += Microseconds([&] { fight.Step(FRAME); });
        counters["world"] += Microseconds([] { benchmark::DoNotOptimize(World::Look(*Camera::Live(), float(WIDTH) / HEIGHT)); });
        counters["paint"] += Microseconds([&] { canvas.Update(); });
        counters["send"] += Microseconds([&] { canvas.Send(); });
        counters["numbers"] += double(numbers.size());
    };
    benchmark::UserCounters warmUp;
    for (int frame = 0; frame < 600; frame++)
        play(warmUp);
    for (auto _ : state)
        play(state.counters);
    for (auto& [name, counter] : state.counters)
        counter.flags = benchmark::Counter::kAvgIterations;
}
BENCHMARK(BattleFrame)->Arg(45)->Iterations(1200)->Unit(benchmark::kMicrosecond);

/// Every twelfth frame of a story battle, with the driver: milliseconds of all threads. An effect that hitches shows in the
/// worst.
static void BattleDrawn(benchmark::State& state, const char* battle) {
    const int width = 1344, height = 756;
    if (!Gl::Start())
        return state.SkipWithError("no graphics");
    Fight fight;
    Device::SetScreen({.Width = width, .Height = height});
    World::SetQualityLevel(1);
    Fight::Watch(width, height);
    fight.Begin(Fight::Parameters(fight.Get<BattleData>(battle), 1));
    GlTarget window(width, height, 1);
    auto draw = [&] {
        const std::clock_t start = std::clock();
        window.Bind();
        World::DrawOnScreen();
        Canvas::Screen().Draw();
        glFinish();
        return 1e3 * double(std::clock() - start) / CLOCKS_PER_SEC;
    };
    for (int frame = 0; frame < 10; frame++, fight.Step())  // the scene and the HUD are shown for the first time
        draw();
    std::vector<double> frames;
    for (auto _ : state)
        for (int frame = 1; !fight.IsOver(); frame++, fight.Step())
            if (frame % 12 == 0)
                frames.push_back(draw());
    std::ranges::sort(frames);
    state.counters["median"] = frames[frames.size() / 2];
    state.counters["busy"] = frames[frames.size() * 95 / 100];
    state.counters["worst"] = frames.back();
    Device::Reset();
}
BENCHMARK_CAPTURE(BattleDrawn, Fens, "mother-mires-kitchen")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(BattleDrawn, Crypt, "hollow-throne")->Iterations(1)->Unit(benchmark::kSecond);
