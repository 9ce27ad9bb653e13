#pragma once
#include <map>
#include <string>

/// What the battles can do, and don't: the mechanism, and why nothing uses it.
extern const std::map<std::string, std::string> LEFT_UNUSED;
