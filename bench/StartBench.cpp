#include "engine/content/Content.h"
#include <benchmark/benchmark.h>
#include <cstdio>
#include <unistd.h>

namespace fs = std::filesystem;

/// A start of the real game in a process of its own, with the local servers started first as ./play does it.
class GameRun {
public:
    explicit GameRun(const char* option = "") {
        setenv("XDG_DATA_HOME", Data.c_str(), true);
        setenv("BUILD", Content::FolderBesideProgram("").c_str(), true);
        _output = popen(Format(R"("$BUILD"/../../tools/with-servers "$BUILD" "$BUILD"/autoplay {0})", option).c_str(), "r");
    }
    ~GameRun() {
        while (!NextLine().empty()) {}
        pclose(_output);
    }

    std::string NextLine() {
        char line[256];
        return std::fgets(line, sizeof line, _output) ? line : "";
    }
    /// Seconds since the start; below 0 when the game never says so.
    double WaitFor(std::string_view words) {
        for (std::string line; !(line = NextLine()).empty();)
            if (line.starts_with(words))
                return std::chrono::duration<double>(std::chrono::steady_clock::now() - _start).count();
        return -1;
    }

    static inline const fs::path Data = fs::temp_directory_path() / ("bench-" + std::to_string(getpid()));

private:
    std::chrono::steady_clock::time_point _start = std::chrono::steady_clock::now();
    FILE* _output;
};

/// Of a player who has been here before.
static void Measure(benchmark::State& state, double (*seconds)()) {
    GameRun().WaitFor("home");
    GameRun().WaitFor("home");  // downloads what the first start left
    for (auto _ : state) {
        double measured = seconds();
        if (measured <= 0)
            state.SkipWithError("the game didn't get there");
        state.SetIterationTime(measured);
    }
    fs::remove_all(GameRun::Data);
}

static double ToFirstFrame() { return GameRun().WaitFor("first frame"); }
static double ToHome() { return GameRun("--real-time").WaitFor("home"); }
static double ToHomeWithoutMotions() { return GameRun().WaitFor("home"); }

BENCHMARK_CAPTURE(Measure, StartToFirstFrame, ToFirstFrame)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(7);
BENCHMARK_CAPTURE(Measure, StartToHome, ToHome)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(7);
BENCHMARK_CAPTURE(Measure, StartToHomeWithoutMotions, ToHomeWithoutMotions)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(7);
