#pragma once
#include "ui/Breadcrumb.h"

struct BattleData;
struct CampaignData;

/// The way back to the map: to the same battle, or to the next one if the furthest was won meanwhile.
class BreadcrumbCampaignPanelCombo : public BreadcrumbPanel {
public:
    using BreadcrumbPanel::BreadcrumbPanel;
    void Load() override;
    bool IsHere() const override;

    const CampaignData* Campaign = nullptr;
    const BattleData* Battle = nullptr;
    bool BattleWasHighestAvailable = false;
};
