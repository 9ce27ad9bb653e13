/*
 * Holds shared ownership of the active hazards and updates them from a copy of the list, since a
 * hazard's turn may add or remove entries.
 */
#include "combat/abilities/HazardManager.h"
#include "assets/TagUtility.h"
#include "combat/abilities/Hazard.h"
#include "engine/base/ObjectPool.h"
#include "engine/scene/Scene.h"
#include "model/abilities/HazardData.h"

FIELDS(HazardManager)

HazardManager::Hazards HazardManager::GetHazardsByTag(std::string_view tag) const {
    Hazards found;
    for (const std::shared_ptr<Hazard>& hazard : _activeHazards)
        if (TagUtility::ContainsTag(hazard->Data()->_tags, tag))
            found.push_back(hazard);
    return found;
}

void HazardManager::RegisterHazard(std::shared_ptr<Hazard> hazard) {
    // Listed before the signal, so listeners already find it among the active hazards.
    _activeHazards.push_back(hazard);
    OnHazardRegistered.Invoke(hazard);
}

void HazardManager::DeregisterHazard(std::shared_ptr<Hazard> hazard) {
    // The signal comes before the removal, so listeners still find it listed.
    OnHazardDeregistered.Invoke(hazard);
    std::erase(_activeHazards, hazard);
}

/// Those that are placed meanwhile have their first turn in the next step.
void HazardManager::Tick() {
    const auto hazards = ListPool<std::shared_ptr<Hazard>>::Retrieve(_activeHazards);
    for (const std::shared_ptr<Hazard>& hazard : *hazards)
        Frame::Guarded(*hazard, [&] { hazard->Update(); });
}

void HazardManager::Clear() {
    OnClearAll.Invoke();
    for (const std::shared_ptr<Hazard>& hazard : Hazards(_activeHazards))
        hazard->End();
    // Last effects of the first pass may have placed new hazards. Ending these without effects
    // keeps the chain from going on.
    for (const std::shared_ptr<Hazard>& placedByTheirEnds : Hazards(_activeHazards))
        placedByTheirEnds->End(false);
}
