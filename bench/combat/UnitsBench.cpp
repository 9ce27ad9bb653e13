#include "combat/units/UnitManager.h"
#include "engine/scene/Object.h"
#include "tests/combat/Arena.h"
#include <benchmark/benchmark.h>

static const char* const HEROES[] = {"brannoc", "durgan", "kestra", "corvin", "isolde"};
static const char* const ENEMIES[] = {"gnasher", "bonewalker", "mudslinger", "gnasher", "bog-troll", "hexer"};

/// A third are heroes, in squads of five. Nobody falls, so that all of them go on fighting.
static void Muster(Arena& arena, int count) {
    arena.Begin();
    const int heroes = count / 3;
    for (int i = 0; i < heroes; i += int(std::size(HEROES)))
        arena.HeroSquad({std::begin(HEROES), std::end(HEROES)});
    for (int i = 0; i < count - heroes; i++)
        arena.Enemy(ENEMIES[size_t(i) % std::size(ENEMIES)], {1 + float(i / 8) * 0.8f, 0, float(i % 8) - 3.2f});
    int place = 0;
    for (Unit* unit : arena.Units->Units()) {
        unit->HitPointsStat()->SetMax(10'000'000);
        unit->HitPointsStat()->SetCurrent(10'000'000);
        if (unit->PlayerControlled)
            unit->Owner().SetPosition({-2 - float(place % 5), 0, float(place / 5) * 1.1f - 2.5f}), place++;
    }
}

/// The battle's own tick: squads, threat, choosing, walking, casting and buffs.
static void UnitsTick(benchmark::State& state) {
    Arena arena;
    Muster(arena, int(state.range(0)));
    for (auto _ : state) {
        state.PauseTiming();
        arena.Step();
        state.ResumeTiming();
        arena.Units->Tick();
    }
}
BENCHMARK(UnitsTick)->Arg(45)->Arg(90)->Iterations(1800)->Unit(benchmark::kMicrosecond);
