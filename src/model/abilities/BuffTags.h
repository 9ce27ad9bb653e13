#pragma once
#include <string_view>

/// The tags of buffs that the battle's rules ask for. Upper and lower case are the same.
namespace BuffTags {
inline constexpr std::string_view DEBUFF = "Debuff";
inline constexpr std::string_view CLEANSE_MAGICAL = "cleanse_magical";
inline constexpr std::string_view CLEANSE_PHYSICAL = "cleanse_physical";
inline constexpr std::string_view STUN = "Stun";
inline constexpr std::string_view FREEZE = "Freeze";
inline constexpr std::string_view CHARM = "Charm";
inline constexpr std::string_view TAUNTED = "Taunted";
inline constexpr std::string_view CLEANSABLE = "cleansable";
inline constexpr std::string_view DOT = "dot";
inline constexpr std::string_view BLEED = "bleed";
inline constexpr std::string_view BLIND = "blind";
inline constexpr std::string_view FEAR = "Fear";
inline constexpr std::string_view ABILITY_RESTROOM = "ability_restroom";
inline constexpr std::string_view SILENCE = "silence";
inline constexpr std::string_view TOTEM_AURA = "totem_aura";
}  // namespace BuffTags
