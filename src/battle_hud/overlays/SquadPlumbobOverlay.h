/*
 * Declares an overlay that shares ownership of its squad from Init until it returns to the pool.
 */
#pragma once
#include "battle_hud/overlays/AbstractPlumbobOverlay.h"

class Squad;

/// The marker over a squad's leader.
class SquadPlumbobOverlay : public AbstractPlumbobOverlay {
    OBJECT(SquadPlumbobOverlay, AbstractPlumbobOverlay)
public:
    virtual void Init(std::shared_ptr<::Squad> squad, BattleInputManager* battleInputManager);
    // Without this a pooled marker would keep its squad alive.
    void OnReturnToPool() override { _squad.reset(); }
    std::optional<Vec3> GetDesiredWorldPosition() const override;

    const std::shared_ptr<::Squad>& Squad() const { return _squad; }

private:
    std::shared_ptr<::Squad> _squad;
};
