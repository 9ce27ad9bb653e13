/*
 * Runs the registered benchmarks between the opening and closing of one window, with a scratch
 * data folder in place, and refuses to start in a build that is unoptimised or address-sanitised.
 */
#include "bench/Screen.h"
#include "engine/base/Log.h"
#include "engine/device/Window.h"
#include "tests/content/ScratchDataFolder.h"
#include <benchmark/benchmark.h>
#include <cstdio>

int main(int argc, char** argv) {
#if !defined(__OPTIMIZE__) || __has_feature(address_sanitizer)
    std::fputs("These numbers mean something in an optimised build only: cmake --preset play\n", stderr);
    return 1;
#endif
    Log::SetSink([](Log::Level level, std::string_view message) {  // nothing between the figures but what went wrong
        if (level != Log::Level::Debug)
            std::fprintf(stderr, "%.*s\n", int(message.size()), message.data());
    });
    ScratchDataFolder device;
    // The false leaves a driver already named in the environment alone. SDL reads the variable
    // when the window opens, so it has to be set first.
    setenv("SDL_VIDEODRIVER", "offscreen", false);
    Window::Open(WIDTH, HEIGHT);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    Window::Close();
}
