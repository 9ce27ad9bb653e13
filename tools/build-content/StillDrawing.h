#pragma once
#include "Still.h"
#include <functional>

/// Draws stills with the engine, whose look files are loaded, and hands each to `drawn` as a finished PNG, on any thread.
void DrawStills(const std::vector<const Still*>& stills, const std::function<void(size_t index, std::string png)>& drawn);
