#include "InParallel.h"
#include "engine/content/ContentError.h"
#include <atomic>
#include <mutex>
#include <thread>
#include <vector>

void InParallel(size_t count, const std::function<void(size_t)>& work) {
    std::atomic<size_t> next = 0;
    std::mutex mutex;
    std::string faults;
    auto run = [&] {
        for (size_t i; (i = next++) < count;)
            try {
                work(i);
            } catch (const std::exception& error) {
                std::lock_guard lock(mutex);
                faults += (faults.empty() ? "" : "\n") + std::string(error.what());
            }
    };
    std::vector<std::jthread> threads;
    for (size_t i = 1; i < std::min<size_t>(count, std::thread::hardware_concurrency()); i++)
        threads.emplace_back(run);
    run();
    threads.clear();
    if (!faults.empty())
        throw ContentError(faults);
}
