#pragma once
#include <string>

class Fight;

/// How auto-play fares in the story with the squads that a player has earned.
struct BalanceTable {
    /// In Markdown, for a folder of squads as `autoplay --campaign --squads` keeps them. BATTLE.txt has a line for the
    /// formation and then the characters in JSON.
    static std::string Write(Fight& fight, const std::string& folder, int seeds);
};
