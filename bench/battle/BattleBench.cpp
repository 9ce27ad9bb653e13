#include "assets/AudioManager.h"
#include "engine/device/Analytics.h"
#include "model/battle/BattleData.h"
#include "model/net/BattleResult.h"
#include "services/ServiceLocator.h"
#include "tools/fight/Fight.h"
#include <benchmark/benchmark.h>
#include <ctime>
#include <malloc.h>

static constexpr const char* STORY_BATTLE = "mother-mires-kitchen";

/// "speed" is game time by processor time.
static void StoryBattle(benchmark::State& state) {
    Fight fight;
    double seconds = 0;
    int seed = 0;
    for (auto _ : state) {
        state.PauseTiming();
        fight.Begin(Fight::Parameters(fight.Get<BattleData>(STORY_BATTLE), ++seed));
        state.ResumeTiming();
        seconds += fight.Finish().TimeToCompletion;
    }
    state.counters["speed"] = benchmark::Counter(seconds, benchmark::Counter::kIsRate);
}
BENCHMARK(StoryBattle)->Iterations(20)->Unit(benchmark::kMillisecond);

/// From the server's answer to the first frame of the fight, coming from another scene. On a screen each of its frames waits for
/// the display too: "seconds" counts a thirtieth for each, beside the processor's time.
static void BattleLoading(benchmark::State& state) {
    Fight fight;
    Start(ServiceLocator::Get<AudioManager>()->LoadAudio());
    int frames = 0;
    double spent = 0;
    for (auto _ : state) {
        state.PauseTiming();
        fight.Begin(Fight::Parameters(fight.Get<BattleData>("corpse-road"), 1));
        auto params = Fight::Parameters(fight.Get<BattleData>(STORY_BATTLE), 1);
        state.ResumeTiming();
        const int before = Time::Frame();
        const std::clock_t start = std::clock();
        fight.Begin(std::move(params));
        spent = double(std::clock() - start) / CLOCKS_PER_SEC;
        frames = Time::Frame() - before;
    }
    state.counters["frames"] = frames;
    state.counters["seconds"] = spent + frames * Fight::STEP;
}
BENCHMARK(BattleLoading)->Iterations(10)->Unit(benchmark::kMillisecond);

/// What a hundred battles leave behind, after ten that fill the caches.
static void HundredBattles(benchmark::State& state) {
    Fight fight;
    auto play = [&](int count) {
        for (int i = 0; i < count; i++)
            fight.Play(Fight::Parameters(fight.Get<BattleData>(i % 2 ? STORY_BATTLE : "corpse-road"), i % 10), 0.1f);
        Analytics::First = Analytics::Second = {};  // the stand-ins keep what they were told
        return std::pair{double(mallinfo2().uordblks), Referable::Count()};
    };
    const auto [bytesBefore, objectsBefore] = play(10);
    for (auto _ : state) {
        const auto [bytes, objects] = play(100);
        state.counters["bytes"] = bytes - bytesBefore;
        state.counters["objects"] = objects - objectsBefore;
    }
}
BENCHMARK(HundredBattles)->Iterations(1)->Unit(benchmark::kMillisecond);
