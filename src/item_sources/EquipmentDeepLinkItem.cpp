/*
 * Shows a battle with its stars and the buttons to fight or farm it. Init stores the battle and
 * the reward, which the click handlers and CompareTo read later, so it has to run before them.
 * Stars are asked from the account each time and not kept.
 */
#include "item_sources/EquipmentDeepLinkItem.h"
#include "account/PlayerAccount.h"
#include "battle_setup/RaidSelectState.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/campaign/CampaignUtility.h"
#include "services/GameStateManager.h"
#include "ui/IfThere.h"
#include "ui/Screens.h"

FIELDS(EquipmentDeepLinkItem, _farmButton, _locationText, _filledStars)

void EquipmentDeepLinkItem::OnCreated() {
    DeepLinkItem::OnCreated();
    // Reads the members at the click, so one listener serves however often Init runs.
    _farmButton->OnClick.AddListener(this, [this] { Screens::Farm(_battleData, _deeplink); });
}

int EquipmentDeepLinkItem::Stars() const {
    // Stays 0 if the call below writes nothing.
    int stars = 0;
    CampaignUtility::IsBattleComplete(PlayerAccount(), _battleData, &stars);
    return stars;
}

void EquipmentDeepLinkItem::Init(BattleData* linkLocation, Shared<DeepLinkReward> deepLink) {
    _battleData = linkLocation;
    _deeplink = std::move(deepLink);
    _locationText->SetText(linkLocation->_name);
    const BattleUtility::Farming farming = BattleUtility::GetFarming(PlayerAccount(), linkLocation);
    // Farming that isn't offered hides the button; offered but not allowed, it is only greyed.
    _farmButton->SetActive(farming != BattleUtility::Farming::NotOffered);
    _farmButton->SetInteractable(farming == BattleUtility::Farming::Allowed);
    _goButton->SetInteractable(!CampaignUtility::IsBattleLocked(PlayerAccount(), linkLocation));
    IfThere::ShowFirst(_filledStars, Stars());
}

std::partial_ordering EquipmentDeepLinkItem::CompareTo(const DeepLinkItem& other) const {
    auto* row = dynamic_cast<const EquipmentDeepLinkItem*>(&other);
    if (!row)
        return DeepLinkItem::CompareTo(other);
    if (row->_battleData == _battleData)
        return std::partial_ordering::equivalent;
    const int own = Stars(), others = row->Stars();
    // Two battles without stars fall back on the order of their kinds.
    if (own == 0 && others == 0)
        return DeepLinkItem::CompareTo(other);
    // The flag puts battles without stars last, then fewer stars lead: 0, 3 and 1 sort as 1, 3, 0.
    return std::pair(own == 0, own) <=> std::pair(others == 0, others);
}

void EquipmentDeepLinkItem::OnGoButton() {
    Follow([this] {
        if (!CampaignUtility::MeetsBattleRequirements(PlayerAccount(), _battleData))
            return Screens::CampaignBattle(_battleData);  // the map says what is missing
        ServiceLocator::Get<GameStateManager>()->GetState<RaidSelectState>()->EnterStateRaidConfig({.BattleData = _battleData});
    });
}
