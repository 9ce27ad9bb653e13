#pragma once
#include "battle_hud/overlays/SquadPlumbobOverlay.h"

/// Marks an enemy squad that the selected one could be sent against. It is filled while it is aimed at.
class EnemyPlumbobOverlay : public SquadPlumbobOverlay {
    OBJECT(EnemyPlumbobOverlay, SquadPlumbobOverlay)
public:
    void Init(std::shared_ptr<::Squad> squad, BattleInputManager* battleInputManager) override;
    void EnableHighlight(bool enable) override;

private:
    Optional<Object> _filledObj;
};
