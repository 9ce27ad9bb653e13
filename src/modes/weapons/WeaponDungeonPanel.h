/*
 * Holds the state of a panel that leads a hero to his next weapon. The selected hero decides the
 * rows, the current quest and the squads, so SelectCharacter renews them together, and none of
 * them should be changed alone.
 */
#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class CharacterSlotButton;
class ItemRewardCard;
class QLVPurchaseButton;
class QuestStoryElement;
class RewardCard;
class SquadConfigElement;
struct BattleData;
struct Character;
struct EquipmentData;

/// The founders' weapons: whose, which, and who goes for the next one.
class WeaponDungeonPanel : public Panel {
    OBJECT(WeaponDungeonPanel, Panel)
public:
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    void Init() override;
    /// One who isn't in the roster gives way to its first.
    void SelectCharacter(const std::string& unitId);

protected:
    void OnOpen() override;
    void OnClose() override;
    void OnLateFrame() override;

private:
    void OnItemsUpdated();
    void RefreshRoster();
    void RefreshInventory();
    void ShowSelected();
    void ShowWeapons();
    std::string Obstacle() const;
    void ShowWayToNext();
    void ShowSquads();
    void ScrollToEquipment(const EquipmentData* equipment);
    void OnCharacterSlotPressed(CharacterSlotButton* slot);
    void OnGoCraft();
    void OnGoButton();

    Ref<Button> _backButton, _craftLinkButton;
    Ref<QLVPurchaseButton> _goButton;
    Ref<Object> _rosterContent, _weaponQuestContent, _squadContent, _inventoryList;
    Ref<Object> _combatGroup, _craftGroup;
    Ref<Image> _selectedCharacterClasIcon;
    Ref<Text> _selectedCharacterName;
    Ref<Scroll> _weaponQuestScroll;
    TemplateOf<CharacterSlotButton> _characterSlotPrefab;
    TemplateOf<QuestStoryElement> _weaponQuestPrefab, _weaponQuestPrefabSmall;
    TemplateOf<SquadConfigElement> _squadConfigElementPrefab;

    // May be longer than the roster; the slots past its end are inactive and are reused when it
    // grows.
    std::vector<Ref<CharacterSlotButton>> _characterSlots;
    std::vector<Ref<QuestStoryElement>> _weaponQuestElements;
    // Runs parallel to _squads: element i shows squad i and supplies its formation.
    std::vector<Ref<SquadConfigElement>> _squadElements;
    std::vector<std::vector<Shared<Character>>> _squads;
    // Null while the roster has nobody to select.
    Shared<Character> _selectedCharacter;
    // Set together with the weapon below, or both null. If that weapon is crafted, this is the
    // quest of a later one and must not be started for it.
    BattleData* _currentWeaponQuest = nullptr;
    EquipmentData* _currentWeaponQuestWeapon = nullptr;
    // Frames on which the list is still to be scrolled; 0 when it is at rest.
    int _scrollNextFrame = 0;
};
