#pragma once
#include "model/stats/StatModifier.h"
#include <optional>

struct Mod;

/// One of a stone's stats: what it rolled, and what it could have rolled.
struct ModStatLine {
    const StatModifier* Rolled = nullptr;
    const StatModifierWeightedList* Rolls = nullptr;
    int StatIndex = 0;  // 0 for the main stat; the substats count from 1, as the stone stores them
    bool IsMax = false;

    /// One line, or none if the stone's roll isn't in its kind's list.
    static std::vector<ModStatLine> Main(const Mod& mod);
    static std::vector<ModStatLine> Substats(const Mod& mod);
    /// One modifier for each stat and way of counting, in the order of their first lines.
    static std::vector<StatModifier> Combined(const std::vector<ModStatLine>& lines);

    /// "+9 Attack (7 - 12)"
    std::string TextWithRange(bool useShortHand) const;
};
