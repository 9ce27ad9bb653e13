/*
 * Measures what it costs to call components in a frame and to resume waiting tasks. Both
 * benchmarks set up before their timed loop and clear away after it, so that nothing of theirs
 * runs on in the next one.
 */
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include <benchmark/benchmark.h>

struct FrameCounter : Component {
    OBJECT(FrameCounter, Component)
public:
    int Calls = 0;

protected:
    void OnFrame() override { Calls++; }
};
FIELDS(FrameCounter)

static void Clear() {
    Frame::RequestReset({});
    Frame::Run(0.01);
}

/// A frame of ten thousand active components; the counter is the time of one.
static void ComponentFrame(benchmark::State& state) {
    for (int i = 0; i < state.range(0); i++)
        Object::Create("x")->Add<FrameCounter>();
    // This frame goes by untimed, so the components' first one isn't in the figure.
    Frame::Run(0.01);
    for (auto _ : state)
        Frame::Run(0.01);
    // An inverted rate is time divided by count: 100 frames in 0.1 s give 100 ns per component.
    state.counters["per component"] = benchmark::Counter(double(state.range(0)) * double(state.iterations()),
                                                         benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
    Clear();
}
BENCHMARK(ComponentFrame)->Arg(10000);

static Task<> Wakes(int64_t* count) {
    while (true) {
        co_await NextFrame();
        ++*count;
    }
}

static void TaskResume(benchmark::State& state) {
    int64_t count = 0;
    const int TASKS = 1000;
    for (int i = 0; i < TASKS; i++)
        Start(Wakes(&count));
    for (auto _ : state)
        Tasks::RunDue();
    state.counters["per resume"] = benchmark::Counter(double(count), benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
    // The tasks never end by themselves and hold a pointer to count, so they must go before it
    // does.
    Tasks::CancelAll();
}
BENCHMARK(TaskResume);
