#pragma once
#include <string>

class Fight;

/// How the story's battles go with the squads that a player has earned, in Markdown.
struct BalanceTable {
    static std::string Write(Fight& fight, const std::string& folder, int seeds);
};
