#pragma once
#include <benchmark/benchmark.h>
#include <chrono>
#include <simdjson.h>

/// Times `read`, and in turn with it the bare parsing of the same text: their ratio holds on any machine.
/// What `read` answers is thrown away off the clock.
template <class Read> void MeasureAgainstParsing(benchmark::State& state, const std::string& text, Read read) {
    using Clock = std::chrono::steady_clock;
    simdjson::dom::parser parser;
    std::vector<double> ratios;
    for (auto _ : state) {
        auto start = Clock::now();
        benchmark::DoNotOptimize(parser.parse(text.data(), text.size()).error());
        auto parsed = Clock::now();
        auto result = read();
        std::chrono::duration<double> reading = Clock::now() - parsed;
        state.SetIterationTime(reading.count());
        ratios.push_back(reading / (parsed - start));
    }
    std::ranges::sort(ratios);
    state.counters["times parsing"] = ratios[ratios.size() / 2];
    state.counters["MB"] = double(text.size()) / 1e6;
}
