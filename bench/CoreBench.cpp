#include "engine/base/Signal.h"
#include "services/ServiceLocator.h"
#include <benchmark/benchmark.h>

struct Counter {
    int Sum = 0;
    void Add(int value) { Sum += value; }
};

static void SignalWith10Listeners(benchmark::State& state) {
    Signal<int> signal;
    std::vector<Counter> counters(10);
    for (Counter& counter : counters)
        signal.AddListener(&counter, &Counter::Add);
    for (auto _ : state)
        signal.Invoke(1);
    benchmark::DoNotOptimize(counters[9].Sum);
}
BENCHMARK(SignalWith10Listeners);

struct LampService : Component {
    OBJECT(LampService, Component)
};
FIELDS(LampService)

static void LookUp(benchmark::State& state, std::shared_ptr<IProvider> provider) {
    ServiceLocator::Bind<LampService>(std::move(provider));
    Object* object = Object::Create("lamp");
    object->Add<LampService>();
    for (auto _ : state)
        benchmark::DoNotOptimize(ServiceLocator::Get<LampService>());
    ServiceLocator::SoftReset();
    object->Destroy();
}
BENCHMARK_CAPTURE(LookUp, OfTheScene, std::make_shared<HierarchyProvider<LampService>>());
BENCHMARK_CAPTURE(LookUp, Singleton, std::make_shared<SingletonProvider<LampService>>());
