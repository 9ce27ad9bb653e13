/*
 * Connects a row's go button with OnGoButton and clears the screen before the row leads on.
 */
#include "item_sources/DeepLinkItem.h"
#include "meta/home/HomeState.h"
#include "services/GameStateManager.h"
#include "services/ServiceLocator.h"
#include "ui/BreadcrumbManager.h"
#include "ui/Screens.h"

FIELDS(DeepLinkItem, _goButton)

static HomeState& Home() { return *ServiceLocator::Get<GameStateManager>()->GetState<HomeState>(); }

void DeepLinkItem::OnCreated() { _goButton->OnClick.AddListener(this, &DeepLinkItem::OnGoButton); }

bool DeepLinkItem::IsAtHome() { return Home().Active(); }

void DeepLinkItem::CloseAllOpenPanels() {
    Screens::Store.Close(false);
    Screens::CloseFullScreens();
    // The raid map is a state of the home screen, so closing screens doesn't leave it.
    if (IsAtHome() && Home().CurrentState() == HomeSubState::AllianceRaidMap)
        Home().ChangeToGuildHallState();
}

void DeepLinkItem::Follow(const Action& way) {
    // Comes before `way`, or it would close what that has just opened.
    CloseAllOpenPanels();
    way();
    ServiceLocator::Get<BreadcrumbManager>()->ForgetStepToHere();
}
