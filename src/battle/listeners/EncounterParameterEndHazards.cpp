/*
 * Each new value that meets the condition ends the hazards then found under the tags. Those that
 * appear later stay until another such value arrives.
 */
#include "battle/listeners/EncounterParameterEndHazards.h"
#include "combat/abilities/Hazard.h"
#include "combat/abilities/HazardManager.h"
#include "services/ServiceLocator.h"

FIELDS(EncounterParameterEndHazards, _tags)

void EncounterParameterEndHazards::DoAction(bool conditionMet) {
    if (!conditionMet)
        return;
    for (const std::string& tag : _tags)
        for (const std::shared_ptr<Hazard>& hazard : ServiceLocator::Get<HazardManager>()->GetHazardsByTag(tag))
            hazard->End();
}
