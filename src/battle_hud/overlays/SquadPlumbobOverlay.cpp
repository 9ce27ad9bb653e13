/*
 * Binds a marker to a squad and places it at the top of the leader, who is looked up at each call,
 * so a new leader is followed.
 */
#include "battle_hud/overlays/SquadPlumbobOverlay.h"
#include "combat/ai/Squad.h"
#include "combat/units/Unit.h"

FIELDS(SquadPlumbobOverlay)

void SquadPlumbobOverlay::Init(std::shared_ptr<::Squad> squad, BattleInputManager* battleInputManager) {
    AbstractPlumbobOverlay::Init(battleInputManager);
    _squad = std::move(squad);
    // Needs a squad with a leader; neither is checked here.
    _allowInteraction = _squad->GetLeader()->IsCharacter;
}

std::optional<Vec3> SquadPlumbobOverlay::GetDesiredWorldPosition() const {
    const Unit* leader = _squad ? _squad->GetLeader() : nullptr;
    return leader ? std::optional(leader->Top()) : std::nullopt;
}
