#pragma once
#include "engine/base/Random.h"
#include "model/stats/StatType.h"

ENUM(StatModifierType, Additive, Multiplicative)

/// Changes a stat: by an amount, whose fraction doesn't count, or by a factor. Factors add up: two of 1.5 make 2.
struct StatModifier {
    VALUE(StatModifier)
    ::StatType StatType = ::StatType::HitPoints;
    StatModifierType ModifierType = StatModifierType::Additive;
    float Value = 0;
    std::string GUID = NewGuid();

    StatModifier(::StatType statType, StatModifierType modifierType, float value);
};

struct StatModifierWeighted {
    RECORD(StatModifierWeighted)
    StatModifier _statModifier;
    int _weight = 0;
};

/// Modifiers of which one is drawn.
struct StatModifierWeightedList {
    RECORD(StatModifierWeightedList)
    std::vector<StatModifierWeighted> List;

    /// The index of the entry that was drawn; 0 if there is none to draw.
    int RollWeightedModifier() const;
};
DICTIONARY(StatTypeStatModifierWeightedListDictionary, StatType, StatModifierWeightedList)
