#pragma once
#include <functional>

/// Calls `work` for every index, on all cores. Those that fail are told together in one ContentError, when all have ended.
void InParallel(size_t count, const std::function<void(size_t index)>& work);
