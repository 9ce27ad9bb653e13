#include "ui/Breadcrumb.h"
#include "core/states/GameStateManager.h"
#include "core/states/HomeState.h"
#include "ui/UIManager.h"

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

/// There are no tutorials yet. One that forces the home state and hasn't been shown will keep the panel closed and clear the
/// history.
void BreadcrumbPanel::Load() {
    ReturnTo(OverrideState);
    if (Panel)
        ServiceLocator::Get<UIManager>()->Open(Panel.Get());
}
