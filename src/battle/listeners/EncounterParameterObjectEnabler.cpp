/*
 * Passes the condition on as the active state of each listed object, skipping empty references.
 */
#include "battle/listeners/EncounterParameterObjectEnabler.h"

FIELDS(EncounterParameterObjectEnabler, _objects)

void EncounterParameterObjectEnabler::DoAction(bool conditionMet) {
    for (const Ref<Object>& object : _objects)
        if (object)
            object->SetActive(conditionMet);
}
