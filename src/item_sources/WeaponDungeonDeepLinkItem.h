/*
 * Declares a deep link item that holds a share in one character, handed over in Init and read on
 * the button press.
 */
#pragma once
#include "item_sources/DeepLinkItem.h"

struct Character;

/// The quest for a hero's next weapon.
class WeaponDungeonDeepLinkItem : public DeepLinkItem {
    OBJECT(WeaponDungeonDeepLinkItem, DeepLinkItem)
public:
    void Init(Shared<Character> character);
    int SortOrder() const override { return LAST; }

protected:
    void OnGoButton() override;

private:
    Shared<Character> _character;
};
