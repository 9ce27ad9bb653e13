#include "alliance/raid_map/BreadcrumbAllianceMapPanel.h"
#include "meta/home/HomeState.h"
#include "ui/Panel.h"

/// The map opens its panel anew once it is there.
void BreadcrumbAllianceMapPanel::Load() {
    BreadcrumbPanel::Load();
    if (!Panel || Panel->State() != PanelState::Open)  // a tutorial has taken over
        return;
    HomeState* home = HomeState::Current();
    if (home && !home->HomeStateSceneScript)  // before anything pops up at home
        home->PostLoadAction = [home] { home->ChangeToAllianceRaidState(); };
    else if (home)
        home->ChangeToAllianceRaidState();
}
