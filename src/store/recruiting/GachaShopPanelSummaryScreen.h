#pragma once
#include "engine/canvas/Controls.h"

class CharacterRewardCard;
struct GachaRewardMomentDataBlob;

/// All who came for one pull, side by side.
class GachaShopPanelSummaryScreen : public Component {
    OBJECT(GachaShopPanelSummaryScreen, Component)
public:
    void Setup(const std::vector<GachaRewardMomentDataBlob>& gachas);
    /// Since then.
    bool HitCloseButton() const { return _hitCloseButton; }

protected:
    void OnCreated() override;

private:
    std::vector<Ref<CharacterRewardCard>> _icons;
    Ref<Button> _closeButton;
    bool _hitCloseButton = false;
};
