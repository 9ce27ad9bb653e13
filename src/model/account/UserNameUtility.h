#pragma once
#include <optional>
#include <string>

struct GlobalsData;

/// What a player may call himself. The client asks before it sends a name, the server before it takes one.
namespace UserNameUtility {

/// As the player is told.
struct Objection {
    std::string Title, Text;
};
/// Nothing for a name that is allowed.
std::optional<Objection> Check(const std::string& username, const GlobalsData& globals);

}  // namespace UserNameUtility
