#pragma once
#include "model/stats/StatType.h"

struct CharacterClassData;
struct CombatGlobalsData;
struct StatModifier;

/// How stats are shown.
struct StatTypeUtility {
    static std::string GetDisplayName(StatType type);
    /// `aggregateDefPow`: both powers and both defenses read the same. Throws for the few that have no short form.
    static std::string GetStatShorthand(StatType stat, bool aggregateDefPow);
    /// Is it shown as a percentage, and of what?
    static bool DisplayPercent(StatType stat, const CombatGlobalsData* globals, float* divider);
    /// "+20% Attack". With the class, what modifies its special stat names that one.
    static std::string GetStatModifierDisplayString(const StatModifier* stat, const CombatGlobalsData* globals, bool useShortHand,
                                                    const CharacterClassData* classData = nullptr);
};
