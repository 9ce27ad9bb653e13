#pragma once
#include "model/StaticDataManager.h"
#include <atomic>
#include <mutex>

/// Something worked out from the static data: when first asked for, and anew once that is replaced. Any thread may ask.
template <class T>
class StaticDataIndex {
public:
    const T& Get(void (*fill)(T& index)) {
        if (_version.load(std::memory_order_acquire) != StaticDataManager::Version()) {
            std::scoped_lock lock(_locker);
            if (_version.load(std::memory_order_relaxed) != StaticDataManager::Version()) {
                T made;
                fill(made);
                _held = std::move(made);
                _version.store(StaticDataManager::Version(), std::memory_order_release);
            }
        }
        return _held;
    }

private:
    T _held;
    std::atomic<int64_t> _version = -1;
    std::mutex _locker;
};
