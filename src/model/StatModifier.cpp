/*
 * Names the fields of a stat modifier and of its weighted forms, and draws one entry's index from
 * a weighted list.
 */
#include "model/StatModifier.h"

FIELDS(StatModifier, StatType, ModifierType, Value, GUID)
FIELDS(StatModifierWeighted, _statModifier, _weight)
FIELDS(StatModifierWeightedList, List)

StatModifier::StatModifier(::StatType statType, StatModifierType modifierType, float value) : StatModifier() {
    StatType = statType;
    ModifierType = modifierType;
    Value = value;
}

int StatModifierWeightedList::RollWeightedModifier() const {
    int total = 0;
    for (auto& entry : List)
        total += entry._weight;
    int drawn = Random::Unseeded().Next(0, total);
    int sum = 0;
    // With weights 2, 3 and 5, a draw of 4 passes index 0 (sum 2) and stops at index 1 (sum 5).
    for (size_t i = 0; i < List.size(); i++)
        if ((sum += List[i]._weight) > drawn)
            return int(i);
    // An empty list ends here too, so 0 does not prove that an entry exists.
    return 0;
}
