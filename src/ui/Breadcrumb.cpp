#include "ui/Breadcrumb.h"
#include "meta/home/HomeState.h"
#include "model/story/TutorialData.h"
#include "services/GameStateManager.h"
#include "tutorials/StoryDialogWindow.h"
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

static bool TutorialTakesOverHome() {
    const TutorialData* tutorial = TutorialUtility::Available();
    if (!tutorial || !tutorial->_forceHomeStateAndCloseUI)
        return false;
    const auto* story = ServiceLocator::Get<UIManager>()->Get<StoryDialogWindow>();
    return story->ActiveTutorial() != tutorial || !story->AlreadyViewed();
}

void BreadcrumbPanel::Load() {
    ReturnTo(OverrideState);
    if (TutorialTakesOverHome())
        ServiceLocator::Get<BreadcrumbManager>()->Clear();
    else if (Panel)
        Reopen(*Panel);
}
