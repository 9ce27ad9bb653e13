#pragma once
#include "characters/cards/CharacterChiclet.h"
#include "engine/scene/Pattern.h"

/// The cards of those who have earned something, in rows.
namespace ResultRoster {

constexpr size_t MAX_ROW_COUNT = 5;

/// One card for each of `count`, still to be filled.
std::vector<Ref<CharacterChiclet>> MakeChiclets(size_t count, const TemplateOf<Widget>& row,
                                                const TemplateOf<CharacterChiclet>& chiclet, Object& content);

}  // namespace ResultRoster
