#pragma once
#include "engine/scene/Element.h"
#include <functional>

/// What a `when` says. One of its words has to hold: "Open" (isn't 0), "Stars=2", "Stars>1", any of these after a "!" for the
/// opposite, or several joined by "+" for all of them.
namespace Condition {

bool Holds(std::string_view when, const std::function<double(std::string_view name)>& valueOf);
std::vector<std::string> Names(std::string_view when);
bool Mentions(std::string_view when, std::string_view name);
/// The element's `when`. Fails for one that can't be read.
std::string Read(const Element& element);

}  // namespace Condition
