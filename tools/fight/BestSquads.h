#pragma once
#include "tools/fight/Fight.h"

/// Which of all squads that a player can form by then wins each of the story's battles most surely, and soonest; and where each
/// hero is needed. In Markdown, two tables.
struct BestSquads {
    static std::string Write(Fight& fight, Fight::Hand playedBy, const std::string& folder);
};
