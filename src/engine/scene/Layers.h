#pragma once
#include <cstdint>
#include <initializer_list>
#include <string_view>

/// What an object is for rays and cameras, by a name of the game's: layer="Environment" in a template. There may be 32 of them.
namespace Layers {

/// A new name gets the next number.
int NumberOf(std::string_view name);
/// A bit for each.
uint32_t MaskOf(std::initializer_list<std::string_view> names);

}  // namespace Layers
