/*
 * Fills a faction's card and reports the faction when clicked; both counts are worked out by the
 * caller.
 */
#include "meta/tavern_book/TavernBookFactionCard.h"
#include "model/units/FactionData.h"

FIELDS(TavernBookFactionCard, _title, _button, _factionIcon, _factionAchievementBadge, _factionTotalOwned)

void TavernBookFactionCard::OnCreated() {
    _button->OnClick.AddListener(this, [this] { OnPressed.Invoke(_factionData); });
}

void TavernBookFactionCard::InitFactionButton(const FactionData* faction, int userTotalOwnedCharacters, int memberCount) {
    _factionData = faction;
    _title->SetText(faction->_name);
    _factionIcon->SetSprite(faction->_iconAsset);
    // Owned comes first, then the total: 3 joined out of 12 reads "3/12".
    _factionTotalOwned->SetText(NumberText(userTotalOwnedCharacters, "N0") + "/" + NumberText(memberCount, "N0"));
}
