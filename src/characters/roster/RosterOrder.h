#pragma once
#include <optional>
#include <string>
#include <vector>

struct Character;
struct UserAccount;

/// The orders in which a roster can stand.
namespace RosterOrder {

/// In the order of the drop-down's options.
enum class SortMethod { Default, Gear, Level, Stars, Loyalty, Role, Faction, DamageType };

/// The greater stands first.
struct Key {
    std::optional<std::string> Faction;
    std::vector<int> Numbers;
    std::string Id;

    auto operator<=>(const Key&) const = default;
};

Key KeyOf(const Character& character, bool isOwned, SortMethod method, const UserAccount& account);

}  // namespace RosterOrder
