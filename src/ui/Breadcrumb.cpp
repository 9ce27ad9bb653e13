#include "ui/Breadcrumb.h"
#include "meta/home/HomeState.h"
#include "services/GameStateManager.h"
#include "tutorials/TutorialUtility.h"
#include "ui/BreadcrumbManager.h"
#include "ui/Reopen.h"

BreadcrumbPanel::BreadcrumbPanel(::Panel* panel, GameState* overrideState)
    : Panel(panel)
    , OverrideState(overrideState) {}

void BreadcrumbPanel::ReturnTo(GameState* state) {
    auto* manager = ServiceLocator::Get<GameStateManager>();
    if (!manager)
        return;
    if (!state)
        state = manager->GetState<HomeState>();
    if (!state->Active())
        manager->ChangeState(state);
}

void BreadcrumbPanel::Load() {
    ReturnTo(OverrideState);
    if (TutorialUtility::TakesOverHome())
        ServiceLocator::Get<BreadcrumbManager>()->Clear();
    else if (Panel)
        Reopen(*Panel);
}
