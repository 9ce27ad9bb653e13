#pragma once
#include "engine/base/MemberName.h"

struct AbilityData;
struct BattleData;
struct CostData;
struct LootBoxData;
struct StatModifier;

/// What records do, in words. Made from their numbers, so that it can be held against what their own texts promise.
namespace Wording {

std::string Of(const AbilityData& ability);
std::string Of(const StatModifier& modifier);
std::string Of(const CostData& cost);
std::string Of(const LootBoxData* box);
/// Wave after wave.
std::string Enemies(const BattleData& battle);

/// The words for each entry, but for those that have none.
template <class List, class Words> std::string Each(const List& list, std::string_view between, Words words) {
    std::string text;
    for (auto& entry : list)
        if (std::string part = words(entry); !part.empty())
            text += (text.empty() ? "" : std::string(between)) + part;
    return text;
}
template <class List> std::string Each(const List& list, std::string_view between = ", ") {
    return Each(list, between, [](auto& entry) { return Of(entry); });
}

}  // namespace Wording
