#pragma once
#include "engine/base/Fields.h"

/// Who stands in a squad, and how.
struct SquadLoadout {
    VALUE(SquadLoadout)
    Array<std::string> CharactersIds;  // of their units, by slot; empty for an empty slot
    std::string TacticsId;
    std::string FormationId;
};

struct SavedSquadTab {
    RECORD(SavedSquadTab)
    std::string TabTitle;
    std::vector<SquadLoadout> SquadLoadoutList;
};
