#pragma once
#include "battle_hud/overlays/AbstractPlumbobOverlay.h"

class Hazard;

/// Marks a hazard that the selected squad could be sent to. It is filled while it is aimed at.
class HazardPlumbobOverlay : public AbstractPlumbobOverlay {
    OBJECT(HazardPlumbobOverlay, AbstractPlumbobOverlay)
public:
    void Init(std::shared_ptr<::Hazard> hazard, BattleInputManager* battleInputManager);
    void OnReturnToPool() override { _hazard.reset(); }
    void EnableHighlight(bool enable) override;
    std::optional<Vec3> GetDesiredWorldPosition() const override;

    const std::shared_ptr<::Hazard>& Hazard() const { return _hazard; }

private:
    Optional<Object> _filledObj;
    std::shared_ptr<::Hazard> _hazard;
};
