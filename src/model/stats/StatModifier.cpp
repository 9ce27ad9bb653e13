/*
 * Registers the modifier types, builds single modifiers and draws one from a weighted list.
 */
#include "model/stats/StatModifier.h"
#include "model/data/ListUtility.h"

FIELDS(StatModifier, StatType, ModifierType, Value, GUID)
FIELDS(StatModifierWeighted, _statModifier, _weight)
FIELDS(StatModifierWeightedList, List)

StatModifier::StatModifier(::StatType statType, StatModifierType modifierType, float value)
    : StatModifier() {
    // Assigned in the body because a constructor that delegates can't initialize members itself;
    // the default one has already made a fresh GUID.
    StatType = statType;
    ModifierType = modifierType;
    Value = value;
}

int StatModifierWeightedList::RollWeightedModifier() const {
    size_t drawn = ListUtility::DrawByWeight(List, &StatModifierWeighted::_weight);
    // An index past the end means nothing was drawn. With an empty list the 0 returned is no valid
    // index either, so check the list before using it.
    return drawn < List.size() ? int(drawn) : 0;
}
