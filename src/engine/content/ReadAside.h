#pragma once
#include "engine/base/Task.h"
#include <memory>
#include <string>
#include <vector>

namespace Content {

/// As Read, but many assets at once, and on another thread.
Task<std::shared_ptr<std::vector<std::string>>> ReadAside(std::vector<std::string> keys);

}  // namespace Content
