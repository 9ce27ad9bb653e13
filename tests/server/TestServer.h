#pragma once
#include "engine/base/Time.h"
#include "engine/http/Http.h"
#include "engine/scene/Scene.h"
#include "server/LocalServer.h"
#include <chrono>
#include <ctime>
#include <filesystem>
#include <thread>
#include <unistd.h>

inline constexpr const char* TEST_REALTIME_KEY = "key-of-the-tests";

/// Servers and workers take as long as the machine lets them.
inline bool IsWaitingForOthers() { return Http::IsBusy() || Tasks::IsWorking(); }

/// Whether to give up after so many steps in which nothing was under way elsewhere. The tests ask the log: an error that nobody
/// expected may be why the rest never comes.
inline bool (*IsInVain)(int steps) = [](int) { return false; };

/// False after a time that only a test that hangs needs: a minute of this process's own, since others may keep the machine busy.
inline bool RepeatUntil(const std::function<bool()>& condition, const std::function<void()>& step) {
    const std::clock_t spent = std::clock() + 60 * CLOCKS_PER_SEC;
    const auto latest = std::chrono::steady_clock::now() + std::chrono::minutes(10);
    for (int steps = 0; !condition();) {
        if (std::clock() > spent || std::chrono::steady_clock::now() > latest || IsInVain(steps))
            return false;
        steps += !IsWaitingForOthers();
        step();
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return true;
}

/// Lets tasks and requests go on, but no objects, until it is so.
inline bool RunUntil(const std::function<bool()>& condition) {
    return RepeatUntil(condition, [] {
        Time::Advance(0.001);
        Tasks::RunDue();
        Http::Update();
        Tasks::RunEndOfFrame();
    });
}

/// Whole frames of so many seconds. Servers and other threads take none of the game's time, so a busy machine plays as an idle
/// one.
inline bool RunFramesUntil(const std::function<bool()>& condition, double seconds = 0.01) {
    return RepeatUntil(condition, [seconds] { Frame::Run(IsWaitingForOthers() ? 0 : seconds); });
}

/// What a task answers, or throws.
template <class T> T Await(Task<T> task) {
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
