/*
 * Switches the filled part of an enemy marker, and starts unfilled because the pooled overlay may
 * come back still filled.
 */
#include "battle_hud/overlays/EnemyPlumbobOverlay.h"
#include "ui/IfThere.h"

FIELDS(EnemyPlumbobOverlay, _filledObj)

void EnemyPlumbobOverlay::Init(std::shared_ptr<::Squad> squad, BattleInputManager* battleInputManager) {
    SquadPlumbobOverlay::Init(std::move(squad), battleInputManager);
    EnableHighlight(false);
}

void EnemyPlumbobOverlay::EnableHighlight(bool enable) { IfThere::Show(_filledObj, enable); }
