#include "alliance/raid_map/BreadcrumbAllianceMapPanel.h"
#include "account/AccountManager.h"
#include "alliance/raid_map/AllianceRaidMapPanel.h"
#include "meta/home/HomeState.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "services/ServiceLocator.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/UIManager.h"

BreadcrumbAllianceMapPanel::BreadcrumbAllianceMapPanel(::Panel* panel)
    : BreadcrumbPanel(panel) {
    if (const AllianceRaid* raid = ServiceLocator::Get<AccountManager>()->AllianceRaid())
        _raidId = raid->Id;
}

/// The account may not have heard of its end yet.
static bool IsUnderWay(const std::string& raidId) {
    const AllianceRaid* raid = ServiceLocator::Get<AccountManager>()->AllianceRaid();
    return raid && raid->Id == raidId && raid->State == AllianceRaidState::InProgress && raid->EndTime > UnixTimeUtility::Now();
}

/// Then the last fight has ended it, and counts.
static bool IsWholeMapWon(const std::string& raidId) {
    const AllianceRaid* last = ServiceLocator::Get<AccountManager>()->AllianceInfo()->Alliance->LastRaidInfo.get();
    return last && last->Id == raidId && AllianceRaidUtility::AllianceRaidNodesCompleted(*last) == int(last->NodeInfos.size());
}

static void ReturnToRaid(HomeState& home, const std::string& raidId) {
    if (IsUnderWay(raidId) || !ServiceLocator::Get<AccountManager>()->IsInAlliance())  // the map knows what to say then
        return home.ChangeToAllianceRaidState();
    ServiceLocator::Get<UIManager>()->Get<AllianceRaidMapPanel>()->OnBackButton();
    if (!IsWholeMapWon(raidId))
        MessageBoxPanel::ShowMessageBox("Alliance Raid", "The raid is over. A fight that ends after it doesn't count.");
}

/// The map opens its panel anew once it is there.
void BreadcrumbAllianceMapPanel::Load() {
    BreadcrumbPanel::Load();
    if (!Panel || Panel->State() != PanelState::Open)  // a tutorial has taken over
        return;
    HomeState* home = HomeState::Current();
    if (home && !home->HomeStateSceneScript)  // before anything pops up at home
        home->PostLoadAction = [home, raidId = _raidId] { ReturnToRaid(*home, raidId); };
    else if (home)
        ReturnToRaid(*home, _raidId);
}
