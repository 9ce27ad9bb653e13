/*
 * Fills a member's card and reports, when clicked, the unit it was last filled with.
 */
#include "meta/tavern_book/TavernBookGuildieListItem.h"
#include "model/units/UnitData.h"

FIELDS(TavernBookGuildieListItem, _guildyName, _button, _halfbodyIcon)

void TavernBookGuildieListItem::OnCreated() {
    _button->OnClick.AddListener(this, [this] { OnPressed.Invoke(_guildyData); });
}

void TavernBookGuildieListItem::InitGuildyCard(const UnitData* character, bool isUnlocked) {
    _guildyData = character;
    _guildyName->SetText(character->_name);
    _halfbodyIcon->SetSprite(character->_halfbodyIcon);
    // Written for both cases, so a card filled again loses the grey of a member who had not
    // joined.
    _halfbodyIcon->SetGrey(isUnlocked ? 0 : 1);
}
