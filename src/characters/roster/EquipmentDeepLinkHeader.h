/*
 * A row that can be filled again and again for different pieces. The Show methods run within Init,
 * the On handlers at later taps, and they have only _equipment and _character in common, so Init
 * must come before any tap.
 */
#pragma once
#include "engine/canvas/Controls.h"
#include "model/loot/LootData.h"

class AbilityUpgradeCostElement;
class CraftItemIcon;
class EquipmentRewardCard;
struct Character;
struct EquipmentData;

/// One piece of gear for one hero: why he can't have it yet, or the ways to get it.
class EquipmentDeepLinkHeader : public Component {
    OBJECT(EquipmentDeepLinkHeader, Component)
public:
    void Init(EquipmentData* equipment, Shared<Character> character);
    EquipmentData* Equipment() const { return _equipment; }

protected:
    void OnCreated() override;

private:
    bool ShowObstacle();
    // True if a quest is still outstanding, in which case the ways to get the piece stay hidden.
    bool ShowWeaponQuest();
    void ShowWaysToGetIt();
    void ShowCraftingItems();
    void SetExpanded(bool expanded);
    void OnWeaponQuestDeeplink();
    void OnCraftButton();
    void OnUseGearCurrencyPressed();
    void OnCraftItemPressed(CraftItemIcon* icon);
    void ShowSourcesOf(const LootData& loot);
    // The flag chooses between paying with gear currency and the ordinary crafting price.
    Task<> Craft(bool useGearCurrency);

    Ref<EquipmentRewardCard> _equipmentIcon;
    std::vector<Ref<CraftItemIcon>> _craftItemIcons;
    Ref<Button> _craftButton, _weaponQuestDeeplinkButton, _findEquipmentButton, _useGearCurrencyButton;
    Ref<Text> _nameText, _statText, _weaponQuestDescriptionText, _minimumLevelText, _craftCostText;
    Ref<Object> _weaponDungeon, _weakerItem, _craftingLocked, _otherGearNeedsMaxedFirst, _minimumLevel, _currentlyEquipped;
    Ref<Object> _findEquipmentObject, _gearCurrencyObject;
    Ref<Image> _craftCurrencyIcon;
    Ref<AbilityUpgradeCostElement> _gearCurrencyTypeLink;
    std::vector<Ref<Object>> _enableWhenExpanded;

    EquipmentData* _equipment = nullptr;
    // Shared, so the hero stays alive for this row's handlers even after the list has let go of
    // him.
    Shared<Character> _character;
};
