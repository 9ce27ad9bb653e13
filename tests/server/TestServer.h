#pragma once
#include "engine/http/Http.h"
#include "engine/base/Time.h"
#include "server/LocalServer.h"
#include <chrono>
#include <filesystem>
#include <thread>
#include <unistd.h>

inline constexpr const char* TEST_REALTIME_KEY = "key-of-the-tests";

/// Steps frames until it is so. False after some seconds.
inline bool RunUntil(const std::function<bool()>& condition) {
    auto end = std::chrono::steady_clock::now() + std::chrono::seconds(5);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        Time::Advance(0.001);
        Tasks::RunDue();
        Http::Update();
        Tasks::RunEndOfFrame();
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return true;
}

/// What a task answers, or throws.
template <class T>
T Await(Task<T> task) {
    if (!RunUntil([&] { return task.IsDone(); }))
        throw std::runtime_error("The task takes too long");
    return task.await_resume();
}

inline std::filesystem::path TemporaryFolder() {
    std::string name = std::filesystem::temp_directory_path() / "game-test-XXXXXX";
    if (!mkdtemp(name.data()))
        throw std::runtime_error("No temporary folder");
    return name;
}
