#include <benchmark/benchmark.h>
#include <cstdio>

int main(int argc, char** argv) {
#if !defined(__OPTIMIZE__) || __has_feature(address_sanitizer)
    std::fputs("These numbers mean something in an optimised build only: cmake --preset play\n", stderr);
    return 1;
#endif
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
