#pragma once
#include "engine/base/Common.h"

class Fight;
struct PvPArenaMatch;

/// How squads of several levels fare in the arena, in Markdown.
struct ArenaTable {
    /// As they stand on the ladder before any player comes.
    static std::vector<Shared<PvPArenaMatch>> Rivals();
    /// Auto-play climbs until it no longer wins half its fights.
    static std::string Write(Fight& fight, int seeds);
};
