/*
 * Labels a card with a kind of enemy and reports that kind when clicked.
 */
#include "meta/tavern_book/TavernBookEnermyTypeCard.h"

FIELDS(TavernBookEnermyTypeCard, _title, _button, _selection)

void TavernBookEnermyTypeCard::OnCreated() {
    _button->OnClick.AddListener(this, [this] { OnPressed.Invoke(_enemyType); });
}

void TavernBookEnermyTypeCard::InitEnemyTypeButton(BestiaryTypes type, const std::string& typeName) {
    _enemyType = type;
    // Each title gets the name, so it reads the same selected or not.
    for (const Ref<Text>& title : _title)
        title->SetText(typeName);
}
