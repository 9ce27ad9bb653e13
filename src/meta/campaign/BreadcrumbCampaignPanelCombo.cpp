/*
 * Brings the player back to the battle the map was left on, or to its campaign if none was chosen,
 * and counts as here only while that battle is selected.
 */
#include "meta/campaign/BreadcrumbCampaignPanelCombo.h"
#include "meta/campaign/CampaignPanelCombo.h"

bool BreadcrumbCampaignPanelCombo::IsHere() const {
    return BreadcrumbPanel::IsHere() && static_cast<CampaignPanelCombo&>(*Panel).SelectedBattle() == Battle;
}

void BreadcrumbCampaignPanelCombo::Load() {
    BreadcrumbPanel::Load();
    auto& map = static_cast<CampaignPanelCombo&>(*Panel);
    if (Battle)
        map.SelectBattle(Battle, BattleWasHighestAvailable);
    else
        map.Initialise(Campaign);
}
