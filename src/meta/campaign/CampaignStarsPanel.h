#pragma once
#include "ui/Panel.h"

/// Tells how a battle's stars are earned, and what they are good for.
class CampaignStarsPanel : public Panel {
    OBJECT(CampaignStarsPanel, Panel)
public:
    void Init() override;

private:
    Ref<Button> _backButton;
};
