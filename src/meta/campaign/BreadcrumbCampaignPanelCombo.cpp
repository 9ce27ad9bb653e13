#include "meta/campaign/BreadcrumbCampaignPanelCombo.h"
#include "meta/campaign/CampaignPanelCombo.h"

void BreadcrumbCampaignPanelCombo::Load() {
    BreadcrumbPanel::Load();
    auto& map = static_cast<CampaignPanelCombo&>(*Panel);
    if (Battle)
        map.SelectBattle(Battle, BattleWasHighestAvailable);
    else
        map.Initialise(Campaign);
}
