#include "item_sources/DeepLinkItem.h"
#include "meta/home/HomeState.h"
#include "services/GameStateManager.h"
#include "services/ServiceLocator.h"
#include "ui/Screens.h"

FIELDS(DeepLinkItem, _goButton)

static HomeState& Home() { return *ServiceLocator::Get<GameStateManager>()->GetState<HomeState>(); }

void DeepLinkItem::OnCreated() { _goButton->OnClick.AddListener(this, &DeepLinkItem::OnGoButton); }

bool DeepLinkItem::IsAtHome() { return Home().Active(); }

void DeepLinkItem::CloseAllOpenPanels() {
    Screens::ManageCharacters.Close(true);  // first: it comes back with the item's sources, if they are still open
    Screens::Store.Close(false);
    Screens::ItemSources.Close(true);
    Screens::Close("RewardDetailsPanel", true);
    Screens::Achievements.Close(true);
    Screens::Inventory.Close(true);
    Screens::Close("ModInventoryPanel", true);
    Screens::Close("ModFusePanel", true);
    Screens::TavernBook.Close(true);
    Screens::CampaignMap.Close(true);
    Screens::CloseFullScreens();
    if (IsAtHome() && Home().CurrentState() == HomeSubState::AllianceRaidMap)
        Home().ChangeToGuildHallState();
}
