/*
 * Shows one weapon of a hero as done, next or locked, with the battle or the recipe that leads to
 * it. Init works out where the weapon stands against the one he wears, then hands over to
 * ShowQuest for an earned weapon and to ShowCost for either kind. Whether _weaponQuest is set
 * decides between the two ways throughout, so it has to be settled before anything is shown. The
 * debug button skips the panel's squad display and starts the battle straight from here.
 */
#include "modes/weapons/QuestStoryElement.h"
#include "account/PlayerAccount.h"
#include "characters/cards/EquipmentIcon.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/costs/CostUtility.h"
#include "model/loot/CraftItemData.h"
#include "model/modes/WeaponQuestUtility.h"
#include "model/squads/FormationUtility.h"
#include "modes/weapons/WeaponQuest.h"
#include "rewards/ItemRewardCard.h"
#include "services/DebugUtility.h"
#include "ui/IfThere.h"
#include "ui/UIUtility.h"

FIELDS(QuestStoryElement, _weaponIcon, _costIcon, _cantAffordGroup, _currentParent, _completedParent, _lockedParent, _craftParent,
       _weaponQuestParent, _debugParent, _dungeonGroup, _raidGroup, _reccomendedLevelGroup, _requiredLevelGroup,
       _requiredGearTierGroup, _combatName, _raidSize, _reccomendedLevel, _requiredLevelText, _requiredGearTierText, _raidImage,
       _debugFightBtn)

void QuestStoryElement::OnCreated() {
    if (_debugFightBtn)
        _debugFightBtn->OnClick.AddListener(this, &QuestStoryElement::OnDebugFight);
}

void QuestStoryElement::Init(Shared<Character> character, EquipmentData* weapon, BattleData* weaponQuest) {
    _character = std::move(character);
    _weapon = weapon;
    // The panel passes a quest even for a crafted weapon, namely that of the next earned one. It
    // is dropped here, or the row would show a battle that doesn't give this weapon.
    _weaponQuest = WeaponQuestUtility::IsEarned(*weapon) ? weaponQuest : nullptr;

    const EquipmentData* worn = CharacterUtils::GetEquipmentInSlot(_character.get(), EquipmentSlotType::Weapon);
    const bool isNext = weapon == CharacterUtils::GetNextBestEquipment(_character.get(), EquipmentSlotType::Weapon);
    // No weapon worn counts as tier 0. With tier 3 worn and tier 4 next, the row for 3 is
    // completed, 4 is current, and 5 is ahead but not next, so locked.
    const bool isAhead = weapon->_equipmentTier > (worn ? worn->_equipmentTier : 0), isLocked = isAhead && !isNext;
    _completedParent->SetActive(!isAhead);
    _lockedParent->SetActive(isLocked);
    _currentParent->SetActive(isNext);
    _weaponIcon->Init(weapon, EquipmentSlotType::Weapon, _character, false, false, false);

    _debugParent->SetActive(_weaponQuest && DebugUtility::WeaponQuestsAllUnlocked);
    _weaponQuestParent->SetActive(_weaponQuest != nullptr);
    _craftParent->SetActive(!_weaponQuest && isAhead && !isLocked);
    // ShowQuest reads the quest without a check, so it runs only when there is one.
    if (_weaponQuest)
        ShowQuest(isLocked);
    ShowCost(isAhead);
}

/// Of a recipe, what only raids give, if there is any of that.
static CostData RarestMaterialOf(const EquipmentData& weapon) {
    const auto& materials = weapon._craftRecipe._craftItems;
    auto rarest = std::ranges::find_if(
        materials, [](const auto& entry) { return entry.first && entry.first->_itemFamily == CraftItemFamily::Raid; });
    // Without a raid material the first entry of the recipe stands in; an empty recipe gives an
    // empty cost, which hides the icon in ShowCost.
    if (rarest == materials.end())
        rarest = materials.begin();
    return rarest == materials.end() ? CostData() : CostData(rarest->first, rarest->second);
}

void QuestStoryElement::ShowCost(bool isAhead) {
    // Without the icon the whole cost display is skipped, the group for a cost he can't meet
    // included.
    if (!_costIcon)
        return;
    const CostData cost = _weaponQuest ? _weaponQuest->_cost : RarestMaterialOf(*_weapon);
    // A crafted weapon is judged as a whole by CanCraftEquipment, although just one of its
    // materials is on show.
    const bool isAffordable = _weaponQuest ? CostUtility::CanAfford(PlayerAccount(), cost)
                                           : ClientCharacterUtility::CanCraftEquipment(PlayerAccount(), _weapon);
    _costIcon->SetActive(bool(cost._craftItem));
    if (cost._craftItem)
        _costIcon->Initialize(LootData(LootType::CraftItem, cost._amount, cost._craftItem), {});
    // A weapon he has already reached or passed is not marked as too dear, whatever is in the
    // inventory.
    IfThere::Show(_cantAffordGroup, isAhead && !isAffordable);
}

void QuestStoryElement::ShowQuest(bool locked) {
    const bool tierTooLow = CharacterUtils::CurrentEquipmentTierLimit(_character.get()) < _weapon->_equipmentTier;
    const bool levelTooLow = _character->CurrentLevel < _weaponQuest->_recommendedCharacterLevel;
    // Just one of the three groups is on. A level that is too low goes before a gear tier that is
    // too low, so with both he sees the level first.
    _reccomendedLevelGroup->SetActive(!tierTooLow && !levelTooLow);
    _requiredLevelGroup->SetActive(levelTooLow);
    _requiredGearTierGroup->SetActive(tierTooLow && !levelTooLow);
    (levelTooLow ? _requiredLevelText : _reccomendedLevel)
        ->SetText("Lv " + std::to_string(_weaponQuest->_recommendedCharacterLevel));
    // Names the tier to complete before this one: a tier 5 weapon asks for 4, in Roman numerals.
    if (tierTooLow)
        _requiredGearTierText->SetText(UIUtility::ToRoman(_weapon->_equipmentTier - 1));

    const bool isDungeon = BattleUtility::GetBattleFormat(_weaponQuest) == BattleFormatType::Dungeon;
    const auto& sizes = _weaponQuest->_squadSizes;
    // A locked weapon keeps its battle's name and kind hidden, while the size and picture below
    // are set regardless.
    _combatName->SetText(locked ? "" : _weaponQuest->_name);
    _dungeonGroup->SetActive(!locked && isDungeon);
    _raidGroup->SetActive(!locked && !isDungeon);
    // The first squad's size speaks for all: sizes of 5, 5 and 5 give "3x5 Squads", and an empty
    // list gives "0x0 Squads".
    _raidSize->SetText(Format("{0}x{1} Squads", int(sizes.size()), sizes.empty() ? 0 : sizes[0]));
    _raidImage->SetSprite(_weaponQuest->_campaignSpriteAsset);
}

void QuestStoryElement::OnDebugFight() {
    WeaponQuest::Squads squads = WeaponQuest::SquadsFor(_character, *_weaponQuest);
    std::vector<FormationData*> formations;
    for (auto& squad : squads) {
        // Empty places are taken out before a formation is sought, so those behind them move up.
        std::erase(squad, nullptr);
        const std::vector<FormationData*> all = FormationUtility::GetFormations(false);
        const auto fitting = std::ranges::find_if(
            all, [&](const FormationData* formation) { return FormationUtility::ValidFormation(formation, squad); });
        // A squad that no formation fits still gets an entry, a null one, so that formations and
        // squads keep the same index.
        formations.push_back(fitting == all.end() ? nullptr : *fitting);
    }
    Start(WeaponQuest::Begin(_debugFightBtn, _weaponQuest, std::move(squads), std::move(formations)));
}
