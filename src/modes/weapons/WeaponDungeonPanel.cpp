/*
 * Lists the heroes, shows the chosen one's weapons with their quests, and offers the way to his
 * next weapon: a battle with lent squads or a trip to the smith. Selection goes through
 * SelectCharacter, which finds the hero among the roster's slots, has ShowWeapons rebuild the rows
 * and note the next weapon, and then has ShowWayToNext read that note. The roster must therefore
 * be filled before a hero is selected, and the weapons shown before the way to the next. A change
 * in the craft items runs the same path again for the same hero.
 */
#include "modes/weapons/WeaponDungeonPanel.h"
#include "account/PlayerAccount.h"
#include "battle_setup/squads/SquadConfigElement.h"
#include "characters/cards/CharacterSlotButton.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "model/account/UserInventory.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/costs/CostUtility.h"
#include "model/data/Records.h"
#include "model/loot/CraftItemData.h"
#include "model/modes/WeaponQuestUtility.h"
#include "model/units/UnitData.h"
#include "modes/weapons/BreadcrumbWeaponDungeonPanel.h"
#include "modes/weapons/QuestStoryElement.h"
#include "modes/weapons/WeaponQuest.h"
#include "rewards/RewardUtility.h"
#include "ui/boxes/ErrorStingerPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/Reopen.h"
#include "ui/Screens.h"
#include "ui/UIUtility.h"

FIELDS(WeaponDungeonPanel, _backButton, _rosterContent, _characterSlotPrefab, _selectedCharacterClasIcon, _selectedCharacterName,
       _weaponQuestContent, _weaponQuestScroll, _weaponQuestPrefab, _weaponQuestPrefabSmall, _squadContent, _combatGroup,
       _squadConfigElementPrefab, _goButton, _craftGroup, _craftLinkButton, _inventoryList)

static constexpr int FRAMES_TO_SCROLL = 2;  // the list has its size only then

void WeaponDungeonPanel::Init() {
    Panel::Init();
    AllowBreadcrumb = true;
    _goButton->OnClick.AddListener(this, &WeaponDungeonPanel::OnGoButton);
    // A press on the disabled button explains itself; the reason is worked out at that moment from
    // the current hero and weapon.
    _goButton->OnClickDisabled.AddListener(this, [this] { ErrorStingerPanel::Show(Obstacle()); });
    _backButton->OnClick.AddListener(this, &Panel::Back);
    _craftLinkButton->OnClick.AddListener(this, &WeaponDungeonPanel::OnGoCraft);
}

void WeaponDungeonPanel::OnOpen() {
    Panel::OnOpen();
    // The roster comes before the selection, which searches its slots. The empty id then falls
    // back to the first hero.
    RefreshRoster();
    RefreshInventory();
    SelectCharacter({});
    _accountManager->OnCraftItemInventoryUpdated.AddListener(this, &WeaponDungeonPanel::OnItemsUpdated);
}

void WeaponDungeonPanel::OnClose() {
    Panel::OnClose();
    // Undoes what OnOpen added, so that a closed panel doesn't rebuild itself and a reopened one
    // doesn't listen twice.
    _accountManager->OnCraftItemInventoryUpdated.RemoveListener(this, &WeaponDungeonPanel::OnItemsUpdated);
}

std::shared_ptr<Breadcrumb> WeaponDungeonPanel::BreadCrumb() {
    auto entry = std::make_shared<BreadcrumbWeaponDungeonPanel>(this);
    // With nobody selected the id stays empty, and coming back leads to the first hero.
    if (_selectedCharacter)
        entry->SelectedCharacter = _selectedCharacter->UnitDataID;
    return entry;
}

void WeaponDungeonPanel::OnItemsUpdated() {
    // Refreshing can sort the heroes into other slots, so the selection is made anew by id instead
    // of being left on a slot.
    RefreshRoster();
    RefreshInventory();
    if (_selectedCharacter)
        SelectCharacter(_selectedCharacter->UnitDataID);
}

static bool HasQuest(const Shared<Character>& hero) {
    return ClientCharacterUtility::WeaponQuestAvailable(PlayerAccount(), hero.get(), true);
}

static std::vector<Shared<Character>> SortedHeroes() {
    std::vector<Shared<Character>> heroes = PlayerAccount().UnlockedCharacters();
    // Heroes without a class are left out, because the sort below and ShowWeapons use the class
    // without a check.
    std::erase_if(heroes, [](const Shared<Character>& hero) { return !CharacterUtils::GetCharacterClass(hero.get()); });
    std::ranges::stable_sort(heroes, {}, [](const Shared<Character>& hero) {
        const CharacterClassData& heroClass = *CharacterUtils::GetCharacterClass(hero.get());
        // False sorts before true, so those with a quest available lead: a level 50 hero with one
        // stands before a level 80 hero without. The negated numbers put the highest first, and
        // the class settles what is still equal.
        return std::tuple(!HasQuest(hero), -hero->CurrentLevel, -CharacterUtils::EquipmentFloor(hero.get()), -hero->CurrentTier,
                          heroClass._categoryType, heroClass._guid);
    });
    return heroes;
}

void WeaponDungeonPanel::RefreshRoster() {
    const std::vector<Shared<Character>> heroes = SortedHeroes();
    // Slots are added but not destroyed; the surplus is hidden below. Each slot thus gets its
    // listener once, however often the roster is refreshed.
    while (_characterSlots.size() < heroes.size()) {
        _characterSlots.push_back(_characterSlotPrefab.Instantiate(_rosterContent.Get()));
        _characterSlots.back()->SlotPressedSignal.AddListener(this, &WeaponDungeonPanel::OnCharacterSlotPressed);
    }
    for (size_t i = 0; i < _characterSlots.size(); i++) {
        CharacterSlotButton& slot = *_characterSlots[i];
        slot.SetActive(i < heroes.size());
        if (i >= heroes.size())
            continue;
        slot.SlotUnit(heroes[i], false, {}, {}, true);
        slot.ShowWeaponQuestAvailable(HasQuest(heroes[i]));
        slot.SetDesaturation(!HasQuest(heroes[i]));
    }
}

void WeaponDungeonPanel::RefreshInventory() {
    const auto& owned = PlayerAccount().CraftItems->Items;
    std::vector<CraftItemData*> materials = AllRecords<CraftItemData>();
    std::ranges::stable_sort(materials, {}, &CraftItemData::_rarityTier);
    int highestTier = 0;
    for (const CraftItemData* material : materials)
        if (owned.Contains(material->_guid))
            highestTier = std::max(highestTier, material->_rarityTier);
    _inventoryList->DestroyChildren();
    // Raid materials he has none of are listed too, up to the highest tier owned. If that is 3, a
    // tier 2 material with amount 0 appears, while one of tier 4 stays out.
    for (CraftItemData* material : materials)
        if (const int amount = owned.Get(material->_guid);
            material->_itemFamily == CraftItemFamily::Raid && (amount > 0 || material->_rarityTier <= highestTier))
            RewardUtility::GetRewardCard(LootData(LootType::CraftItem, amount, material), _inventoryList.Get());
}

void WeaponDungeonPanel::OnCharacterSlotPressed(CharacterSlotButton* slot) { SelectCharacter(slot->CurrentUnit()->_guid); }

void WeaponDungeonPanel::SelectCharacter(const std::string& unitId) {
    const CharacterSlotButton* selected = nullptr;
    // The first active slot is taken as a fallback, and after that only a slot with the right id
    // replaces it. Hidden slots are passed over because they may still hold a unit from a longer
    // roster.
    for (const Ref<CharacterSlotButton>& slot : _characterSlots)
        if (slot->Owner().ActiveSelf() && (!selected || slot->CurrentUnit()->_guid == unitId))
            selected = slot.Get();
    for (const Ref<CharacterSlotButton>& slot : _characterSlots)
        slot->SetSelected(slot.Get() == selected);
    _selectedCharacter = selected ? selected->CurrentCharacter() : nullptr;
    // Cleared before ShowWeapons, which sets both again only if it comes across the next weapon.
    // Otherwise the last hero's quest would stay on offer.
    _currentWeaponQuest = nullptr;
    _currentWeaponQuestWeapon = nullptr;
    ShowWeapons();
    ShowWayToNext();
    _scrollNextFrame = FRAMES_TO_SCROLL;
}

void WeaponDungeonPanel::ShowWeapons() {
    _weaponQuestContent->DestroyChildren();
    _weaponQuestElements.clear();
    const Character* hero = _selectedCharacter.get();
    _selectedCharacterName->SetText(hero ? CharacterUtils::GetUnitData(hero)->_name : "");
    if (!hero)
        return;
    _selectedCharacterClasIcon->SetSprite(CharacterUtils::GetCharacterClass(hero)->_iconAsset);

    const EquipmentData* worn = CharacterUtils::GetEquipmentInSlot(hero, EquipmentSlotType::Weapon);
    const EquipmentData* next = CharacterUtils::GetNextBestEquipment(hero, EquipmentSlotType::Weapon);
    const std::vector<EquipmentData*> weapons = CharacterUtils::GetAllValidEquipmentForSlot(hero, EquipmentSlotType::Weapon);
    const std::vector<BattleData*> quests = WeaponQuest::Of(hero);
    // Weapons and quests are walked in step, and the quest moves on only after an earned weapon.
    // With weapons A, B (crafted), C and D (earned) and the quests of C and D, B and C both get
    // C's quest and D gets its own. The pairing needs the skipped first weapon not to be an earned
    // one. The loop stops once the quests run out, so crafted weapons after the last earned one
    // get no row.
    auto quest = quests.begin();
    for (size_t i = 1; i < weapons.size() && quest != quests.end(); i++) {  // he began with the first
        EquipmentData* weapon = weapons[i];
        if (weapon == next) {
            _currentWeaponQuest = *quest;
            _currentWeaponQuestWeapon = weapon;
        }
        // Only an earned weapon above the worn tier gets the large row; crafted and already
        // reached ones get the small one.
        const bool isToEarn = WeaponQuestUtility::IsEarned(*weapon) && weapon->_equipmentTier > (worn ? worn->_equipmentTier : 0);
        const auto& pattern = isToEarn ? _weaponQuestPrefab : _weaponQuestPrefabSmall;
        _weaponQuestElements.push_back(pattern.Instantiate(_weaponQuestContent.Get()));
        _weaponQuestElements.back()->Init(_selectedCharacter, weapon, *quest);
        if (WeaponQuestUtility::IsEarned(*weapon))
            ++quest;
    }
}

/// What keeps the chosen one from setting out, or nothing.
std::string WeaponDungeonPanel::Obstacle() const {
    // Needs a selected hero and a next weapon, since both are used unchecked. ShowWayToNext asks
    // only once it knows the next weapon is an earned one.
    const std::string& name = CharacterUtils::GetUnitData(_selectedCharacter.get())->_name;
    const EquipmentData& weapon = *_currentWeaponQuestWeapon;
    if (_selectedCharacter->CurrentLevel < weapon._minCharacterLevel)
        return Format("{0} must reach level {1} first.", name, weapon._minCharacterLevel);
    // Level is checked before gear. With a limit of 4 and a tier 5 weapon the message asks for
    // tier 4 gear, in Roman numerals.
    const int limit = CharacterUtils::CurrentEquipmentTierLimit(_selectedCharacter.get());
    return limit < weapon._equipmentTier ? Format("{0} needs tier {1} gear in every slot first.", name, UIUtility::ToRoman(limit))
                                         : "";
}

/// A battle, the smith, or neither if he has them all.
void WeaponDungeonPanel::ShowWayToNext() {
    _squadContent->DestroyChildren();
    _squadElements.clear();
    _squads.clear();
    const EquipmentData* next = _currentWeaponQuestWeapon;
    const bool isEarned = next && WeaponQuestUtility::IsEarned(*next);
    // With no next weapon both groups are off; otherwise exactly one is on.
    _combatGroup->SetActive(isEarned);
    _craftGroup->SetActive(next && !isEarned);
    if (!isEarned)
        return;
    // Cost plays no part here. A hero who is ready but can't pay may still press, and OnGoButton
    // then shows where the item is found.
    _goButton->SetInteractable(Obstacle().empty());
    _goButton->SetCost(_currentWeaponQuest->_cost);
    ShowSquads();
}

void WeaponDungeonPanel::ShowSquads() {
    _squads = WeaponQuest::SquadsFor(_selectedCharacter, *_currentWeaponQuest);
    // Chosen from all squads together, so each element is told of the same one.
    const Shared<Character> mainTank = ClientCharacterUtility::GetMainTank(WeaponQuest::CharactersOf(_squads));
    for (size_t i = 0; i < _squads.size(); i++) {
        Ref<SquadConfigElement> element = _squadConfigElementPrefab.Instantiate(_squadContent.Get());
        element->Setup(int(i), int(_squads[i].size()));
        element->AllowUnslot(false);
        // Bounded by both sizes, as a squad may have more places than the element has buttons, or
        // fewer. An empty place leaves its button as it was.
        for (size_t slot = 0; slot < std::min(_squads[i].size(), element->SlotButtons().size()); slot++)
            if (const Shared<Character>& character = _squads[i][slot])
                element->SlotButtons()[slot]->SlotUnit(character, character->IsNPC, {}, {}, character->IsNPC);
        element->UpdateSquadInfo();
        element->UpdateFormation();
        element->UpdateMainTankIndicator(mainTank);
        // Kept in the order of _squads, because OnGoButton collects the formations from these
        // elements by position.
        _squadElements.push_back(element);
    }
}

void WeaponDungeonPanel::OnGoButton() {
    const CostData& cost = _currentWeaponQuest->_cost;
    // A cost without data counts as free.
    if (!cost.Data() || CostUtility::CanAfford(PlayerAccount(), cost)) {
        std::vector<FormationData*> formations;
        for (const Ref<SquadConfigElement>& squad : _squadElements)
            formations.push_back(squad->CurrentValidFormation());
        // The squads are copied, not moved: if the battle doesn't start, the panel stays open and
        // still needs them.
        Start(WeaponQuest::Begin(_goButton, _currentWeaponQuest, _squads, std::move(formations)));
        return;
    }
    if (cost._craftItem)
        Screens::ItemSources(LootData(LootType::CraftItem, cost._amount, cost._craftItem), nullptr, true);
    MessageBoxPanel::ShowMessageBox("Need More", "You need more of this item. Look for more.");
}

void WeaponDungeonPanel::OnGoCraft() {
    auto* heroes = Reopen<ManageCharactersPanel>();
    // The hero is selected before the slot, and this panel closes last, once the other is open.
    heroes->SelectCharacter(_selectedCharacter->UnitDataID);
    heroes->SelectEquipmentSlot(EquipmentSlotType::Weapon);
    Close(true);
}

/// Before the frame is drawn, so that the list doesn't jump.
void WeaponDungeonPanel::OnLateFrame() {
    if (_scrollNextFrame <= 0)
        return;
    // A selection sets the count to 2, so the list is centred on two frames running, and the
    // second catches a size that wasn't settled on the first.
    _scrollNextFrame--;
    ScrollToEquipment(_currentWeaponQuestWeapon);
}

void WeaponDungeonPanel::ScrollToEquipment(const EquipmentData* equipment) {
    // Without a next weapon the pointer is null, no row matches, and the list stays where it is.
    for (const Ref<QuestStoryElement>& row : _weaponQuestElements)
        if (row->Weapon() == equipment)
            return _weaponQuestScroll->ScrollToCenter(*row->Owner().Get<Widget>());
}
