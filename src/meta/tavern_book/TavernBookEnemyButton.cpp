/*
 * Fills a button with an enemy and passes on, at a click, whichever enemy and kind it was last
 * filled with.
 */
#include "meta/tavern_book/TavernBookEnemyButton.h"
#include "model/units/UnitData.h"

FIELDS(TavernBookEnemyButton, _title, _button, _portrait, _lockedColor)

void TavernBookEnemyButton::OnCreated() {
    _button->OnClick.AddListener(this, [this] { OnPressed.Invoke(_enemy, _type); });
}

void TavernBookEnemyButton::InitEnemyButton(const UnitData* enemy, BestiaryTypes type, bool isLocked) {
    _enemy = enemy;
    _type = type;
    _title->SetText(enemy->_name);
    _portrait->SetSprite(enemy->_iconAsset);
    // Both cases set the look, otherwise a refilled button could keep the locked colour.
    isLocked ? _portrait->SetColor(_lockedColor) : _portrait->ResetInk();
}
