/*
 * Ties a pooled marker to one hazard and follows its position.
 */
#include "battle_hud/overlays/HazardPlumbobOverlay.h"
#include "combat/abilities/Hazard.h"
#include "ui/IfThere.h"

FIELDS(HazardPlumbobOverlay, _filledObj)

void HazardPlumbobOverlay::Init(std::shared_ptr<::Hazard> hazard, BattleInputManager* battleInputManager) {
    AbstractPlumbobOverlay::Init(battleInputManager);
    _hazard = std::move(hazard);
}

void HazardPlumbobOverlay::EnableHighlight(bool enable) { IfThere::Show(_filledObj, enable); }

// Without a hazard, as after OnReturnToPool, there is no position, and PlumbobPanel then leaves
// the marker where it is.
std::optional<Vec3> HazardPlumbobOverlay::GetDesiredWorldPosition() const {
    return _hazard ? std::optional(_hazard->Position()) : std::nullopt;
}
