#pragma once

/// Counts as long as it lives: a `FlagGuard` for what several do at once.
class CountGuard {
public:
    explicit CountGuard(int& count)
        : _count(count) {
        _count++;
    }
    CountGuard(const CountGuard&) = delete;
    CountGuard& operator=(const CountGuard&) = delete;
    ~CountGuard() { _count--; }

private:
    int& _count;
};
