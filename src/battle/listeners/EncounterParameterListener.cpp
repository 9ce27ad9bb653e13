/*
 * Follows one named parameter through the manager's change signal. Each signal, whichever
 * parameter caused it, leads to a lookup of this name, and the derived class is called only if the
 * value differs from the remembered one.
 */
#include "battle/listeners/EncounterParameterListener.h"
#include "assets/TagUtility.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/encounters/EncounterUtility.h"
#include "services/ServiceLocator.h"

FIELDS(EncounterParameterListener, _encounterParameter)

void EncounterParameterListener::OnCreated() {
    _encounterParameter = TagUtility::Lowered(_encounterParameter);
    ServiceLocator::Populate(_encounterManager);
    if (_encounterManager)  // or the scene is only drawn
        _encounterManager->OnParameterChanged.AddListener(this, &EncounterParameterListener::OnCheckParameters);
}

void EncounterParameterListener::OnCheckParameters() {
    // The room number is filled in at the first signal, and tried again at later ones until it
    // succeeds.
    if (_firstUpdate)
        _firstUpdate = !EncounterUtility::EncounterParameterReplaceWidcards(Owner(), _encounterParameter);
    const int* value = _encounterManager->Parameters().Find(_encounterParameter);
    // An empty old value differs from every number, so even a first value of 0 triggers the
    // action.
    if (value && _oldValue != *value) {
        _oldValue = *value;
        DoAction(*value);
    } else if (!value && _oldValue) {
        DoAction(0);
        _oldValue.reset();
    }
}
