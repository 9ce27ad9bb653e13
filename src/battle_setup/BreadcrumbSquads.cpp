#include "battle_setup/BreadcrumbSquads.h"
#include "battle_setup/RaidSelectState.h"
#include "model/time/UnixTimeUtility.h"
#include "services/GameStateManager.h"
#include "services/ServiceLocator.h"

static int CurrentBattle() {
    auto* states = ServiceLocator::Get<GameStateManager>();
    return states ? states->GetState<RaidSelectState>()->BattlesPrepared() : 0;
}

BreadcrumbSquads::BreadcrumbSquads(::Panel* squads, std::function<void()> restore)
    : BreadcrumbPanel(squads, std::move(restore))
    , _battle(CurrentBattle())
    , _day(UnixTimeUtility::Today()) {}

bool BreadcrumbSquads::IsOver() const { return _battle != CurrentBattle() || _day != UnixTimeUtility::Today(); }
