#include "combat/abilities/HazardManager.h"
#include "assets/TagUtility.h"
#include "combat/abilities/Hazard.h"
#include "engine/base/ObjectPool.h"
#include "model/abilities/HazardData.h"
#include "services/FrameOrder.h"

FIELDS(HazardManager)

int HazardManager::FramePhase() const { return FrameOrder::Projectiles; }

HazardManager::Hazards HazardManager::GetHazardsByTag(std::string_view tag) const {
    Hazards found;
    for (const std::shared_ptr<Hazard>& hazard : _activeHazards)
        if (TagUtility::ContainsTag(hazard->Data()->_tags, tag))
            found.push_back(hazard);
    return found;
}

void HazardManager::RegisterHazard(std::shared_ptr<Hazard> hazard) {
    _activeHazards.push_back(hazard);
    OnHazardRegistered.Invoke(hazard);
}

void HazardManager::DeregisterHazard(std::shared_ptr<Hazard> hazard) {
    OnHazardDeregistered.Invoke(hazard);
    std::erase(_activeHazards, hazard);
}

/// Those that are placed meanwhile have their first turn in the next frame.
void HazardManager::OnFrame() {
    const auto hazards = ListPool<std::shared_ptr<Hazard>>::Retrieve(_activeHazards);
    for (const std::shared_ptr<Hazard>& hazard : *hazards)
        hazard->Update();
}

void HazardManager::Clear() {
    OnClearAll.Invoke();
    for (const std::shared_ptr<Hazard>& hazard : Hazards(_activeHazards))
        hazard->End();
    _activeHazards.clear();
}
