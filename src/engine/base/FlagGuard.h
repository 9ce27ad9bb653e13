#pragma once

/// Keeps a flag set as long as it lives, so that no way out of a task leaves it set.
class FlagGuard {
public:
    explicit FlagGuard(bool& flag)
        : _flag(flag) {
        _flag = true;
    }
    FlagGuard(const FlagGuard&) = delete;
    FlagGuard& operator=(const FlagGuard&) = delete;
    ~FlagGuard() { _flag = false; }

private:
    bool& _flag;
};
