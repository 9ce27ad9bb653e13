/*
 * Brings the player back to an earlier screen: first the game state, then the panel, then what was
 * open in it. A stack does this for several panels in order.
 */
#include "ui/Breadcrumb.h"
#include "meta/home/HomeState.h"
#include "services/GameStateManager.h"
#include "tutorials/TutorialUtility.h"
#include "ui/BreadcrumbManager.h"
#include "ui/Reopen.h"

BreadcrumbPanel::BreadcrumbPanel(::Panel* panel, GameState* overrideState)
    : Panel(panel)
    , OverrideState(overrideState) {}

BreadcrumbPanel::BreadcrumbPanel(::Panel* panel, std::function<void()> restore)
    : BreadcrumbPanel(panel) {
    _restore = std::move(restore);
}

bool BreadcrumbPanel::IsHere() const { return Panel && Panel->State() == PanelState::Open; }

void BreadcrumbPanel::ReturnTo(GameState* state) {
    auto* manager = ServiceLocator::Get<GameStateManager>();
    if (!manager)
        return;
    // Without a state of its own, a breadcrumb belongs to home.
    if (!state)
        state = manager->GetState<HomeState>();
    if (!state->Active())
        manager->ChangeState(state);
}

void BreadcrumbPanel::Load() {
    ReturnTo(OverrideState);
    // Asked after the state change. If an unread story claims home, the whole trail is dropped and
    // the panel stays closed.
    if (TutorialUtility::TakesOverHome())
        ServiceLocator::Get<BreadcrumbManager>()->Clear();
    else if (Panel)
        Reopen(*Panel);
    // The restore step works on the panel, so it is left out if that isn't open now.
    if (_restore && IsHere())
        _restore();
}

// Needs at least one screen, as front() of an empty vector is undefined.
BreadcrumbStack::BreadcrumbStack(const std::vector<::Panel*>& screens)
    : BreadcrumbPanel(screens.front()) {
    for (::Panel* screen : screens)
        _steps.push_back(screen->BreadCrumb());
}

void BreadcrumbStack::Load() {
    for (const auto& step : _steps) {
        // A step that is over ends the whole return, and later steps aren't loaded.
        if (step->IsOver())
            return;
        step->Load();
    }
}

bool BreadcrumbStack::IsHere() const {
    return std::ranges::all_of(_steps, [](const auto& step) { return step->IsHere(); });
}
