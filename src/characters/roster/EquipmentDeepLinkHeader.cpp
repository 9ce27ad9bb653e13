/*
 * Shows one piece of gear for a hero and carries out the ways to get it. Init first hides
 * everything, then asks ShowObstacle for a reason why the piece isn't the one to get now. Only
 * without such a reason does the row expand, and then it shows either an outstanding weapon quest
 * or the crafting, gear currency and search options. The buttons work on the piece and hero that
 * Init stored. A successful craft sets off the celebration of the figure in the home scene.
 */
#include "characters/roster/EquipmentDeepLinkHeader.h"
#include "account/PlayerAccount.h"
#include "characters/cards/CraftItemIcon.h"
#include "characters/cards/EquipmentIcon.h"
#include "characters/roster/AbilityUpgradeCostElement.h"
#include "characters/roster/Affording.h"
#include "characters/roster/HomeStateUICharacterRenderer.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/UpgradeCosts.h"
#include "model/costs/CostUtility.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "rewards/EquipmentRewardCard.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/FillRows.h"
#include "ui/IfThere.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"
#include "ui/UIUtility.h"

FIELDS(EquipmentDeepLinkHeader, _equipmentIcon, _craftItemIcons, _craftButton, _weaponQuestDeeplinkButton, _findEquipmentButton,
       _useGearCurrencyButton, _nameText, _statText, _weaponQuestDescriptionText, _minimumLevelText, _craftCostText,
       _weaponDungeon, _weakerItem, _craftingLocked, _otherGearNeedsMaxedFirst, _minimumLevel, _currentlyEquipped,
       _findEquipmentObject, _gearCurrencyObject, _craftCurrencyIcon, _gearCurrencyTypeLink, _enableWhenExpanded)

static bool IsUnlocked(FeatureUnlockDataReference FeatureUnlockGlobalsData::* feature) {
    // The pointer to member lets a caller name the feature by its field in the global unlock
    // record.
    return ServiceLocator::Get<AccountManager>()->IsFeatureUnlocked(Records().Get<FeatureUnlockGlobalsData>()->*feature);
}

void EquipmentDeepLinkHeader::OnCreated() {
    _weaponQuestDeeplinkButton->OnClick.AddListener(this, &EquipmentDeepLinkHeader::OnWeaponQuestDeeplink);
    _craftButton->OnClick.AddListener(this, &EquipmentDeepLinkHeader::OnCraftButton);
    _useGearCurrencyButton->OnClick.AddListener(this, &EquipmentDeepLinkHeader::OnUseGearCurrencyPressed);
    _findEquipmentButton->OnClick.AddListener(this, [this] { ShowSourcesOf({LootType::Equipment, 1, _equipment}); });
}

void EquipmentDeepLinkHeader::Init(EquipmentData* equipment, Shared<Character> character) {
    _equipment = equipment;
    _character = std::move(character);
    // The steps below only switch groups on, so a row that is filled again would keep the old
    // piece's groups if they weren't all hidden first.
    for (const Ref<Object>& group : {_weaponDungeon, _weakerItem, _craftingLocked, _otherGearNeedsMaxedFirst, _minimumLevel,
                                     _currentlyEquipped, _findEquipmentObject, _gearCurrencyObject})
        group->SetActive(false);
    _craftButton->SetActive(false);
    IfThere::ShowFirst(_craftItemIcons, 0);

    const LootData loot(LootType::Equipment, 1, equipment);
    _equipmentIcon->Initialize(loot, std::make_shared<DeepLinkReward>(loot));
    _equipmentIcon->ShowAmount(false);
    _nameText->SetText(UIUtility::GetItemName(loot));
    _statText->SetText(EquipmentIcon::GetStatIncrease(_character.get(), Records(), equipment));
    // The order matters: the quest is asked for only when no obstacle was shown, and the ways to
    // get the piece only when there is no quest either.
    const bool isNext = !ShowObstacle();
    SetExpanded(isNext);
    if (isNext && !ShowWeaponQuest())
        ShowWaysToGetIt();
}

/// False when this is the piece to get now.
bool EquipmentDeepLinkHeader::ShowObstacle() {
    const EquipmentSlotType slot = _equipment->_equipmentSlotType;
    const EquipmentData* worn = CharacterUtils::GetEquipmentInSlot(_character.get(), slot);
    const bool tooYoung = _character->CurrentLevel < _equipment->_minCharacterLevel;
    const int limit = CharacterUtils::CurrentEquipmentTierLimit(_character.get());
    // The first reason that fits wins, so at most one is shown. A locked crafting feature hides
    // all others, even for the piece that is worn.
    if (!IsUnlocked(&FeatureUnlockGlobalsData::_crafting))
        _craftingLocked->SetActive(true);
    else if (worn && worn->_equipmentTier > _equipment->_equipmentTier)
        _weakerItem->SetActive(true);
    else if (worn == _equipment)
        _currentlyEquipped->SetActive(true);
    else if (tooYoung || CharacterUtils::GetNextBestEquipment(_character.get(), slot) != _equipment) {
        // Two reasons share this label, and the level goes first. A hero of level 20 sees "Lvl 25
        // Required" on a piece for level 25; at 25 he sees the other text for as long as a
        // different piece is his next best.
        _minimumLevel->SetActive(true);
        _minimumLevelText->SetText(tooYoung ? Format("Lvl {0} Required", _equipment->_minCharacterLevel)
                                            : "Equip previous gear first");
    } else if (limit < _equipment->_equipmentTier) {
        // With a limit of 3, a piece of tier 4 is locked and the text names level 3, the limit and
        // not the piece's own tier.
        _otherGearNeedsMaxedFirst->SetActive(true);
        _otherGearNeedsMaxedFirst->GetInChildren<Text>(true)->SetText(Format("Locked - Requires all gear at level {0}", limit));
    } else
        return false;
    return true;
}

bool EquipmentDeepLinkHeader::ShowWeaponQuest() {
    if (_equipment->_equipmentSlotType != EquipmentSlotType::Weapon)
        return false;
    // As long as a quest is left, the weapon shows that quest instead of its price and materials.
    // Once none is left, false sends Init on to ShowWaysToGetIt.
    const BattleData* quest = ClientCharacterUtility::GetNextWeaponQuest(_character.get(), PlayerAccount());
    if (!quest)
        return false;
    // The text prefers the battle that unlocks this very piece, and falls back on the hero's next
    // quest when the piece names none.
    const BattleData* own = _equipment->_unlockCraftingBattle;
    _weaponDungeon->SetActive(true);
    _weaponQuestDescriptionText->SetText("To unlock, complete " + (own ? own : quest)->_name + " in the Weapons Quest Campaign.");
    _weaponQuestDeeplinkButton->SetInteractable(IsUnlocked(&FeatureUnlockGlobalsData::_weaponQuests));
    return true;
}

void EquipmentDeepLinkHeader::ShowWaysToGetIt() {
    // An amount of zero means that the piece can't be had for gear currency, and its group stays
    // hidden.
    if (const CostData& price = _equipment->_gearCurrencyCost; price._amount > 0) {
        _gearCurrencyObject->SetActive(true);
        _useGearCurrencyButton->SetInteractable(CostUtility::CanAfford(PlayerAccount(), price));
        _gearCurrencyTypeLink->Initialize(price);
    }
    _craftButton->SetActive(true);
    _craftButton->SetInteractable(ClientCharacterUtility::CanCraftEquipment(PlayerAccount(), _equipment));
    // A piece without a crafting price yields an empty cost, whose missing data hides the gold
    // below. An empty recipe hides it too, even if there is a price.
    const CostData gold = UpgradeCosts::Crafting(*_equipment).value_or(CostData());
    const bool showsGold = gold.Data() && !_equipment->_craftRecipe._craftItems.empty();
    _craftCostText->SetActive(showsGold);
    _craftCurrencyIcon->SetActive(showsGold);
    if (showsGold) {
        _craftCostText->SetText(NumberText(gold._amount, "N0"));
        _craftCurrencyIcon->SetSprite(gold.Data()->IconAsset());
    }
    const EquipmentSlotType slot = _equipment->_equipmentSlotType;
    // Weapons and accessories don't offer the search for sources.
    _findEquipmentObject->SetActive(slot != EquipmentSlotType::Weapon && slot != EquipmentSlotType::Accessory);
    ShowCraftingItems();
}

void EquipmentDeepLinkHeader::ShowCraftingItems() {
    std::vector<CostData> materials = UpgradeCosts::Materials(_equipment->_craftRecipe);
    // What the player still lacks comes first, and both groups keep their order. If B and D are
    // lacking among A, B, C, D, the icons read B, D, A, C.
    std::ranges::stable_partition(materials, [](const CostData& cost) { return !CostUtility::CanAfford(PlayerAccount(), cost); });
    FillRows(_craftItemIcons, materials, [this](CraftItemIcon& icon, const CostData& material) {
        icon.Init(material._craftItem, material._amount, _equipment, nullptr, true);
        icon.OnCraftItemIconPressed.AddListener(this, &EquipmentDeepLinkHeader::OnCraftItemPressed);
    });
}

void EquipmentDeepLinkHeader::SetExpanded(bool expanded) {
    for (const Ref<Object>& object : _enableWhenExpanded)
        object->SetActive(expanded);
}

void EquipmentDeepLinkHeader::OnWeaponQuestDeeplink() {
    ServiceLocator::Get<UIManager>()->Close<ManageCharactersPanel>(true);
    // The map is opened first and the battle after it. If no quest is left by now, the player
    // stays at the map.
    Screens::CampaignMap(Records().Globals()->_weaponQuestCampaign);
    if (const BattleData* quest = ClientCharacterUtility::GetNextWeaponQuest(_character.get(), PlayerAccount()))
        Screens::CampaignBattle(quest);
}

void EquipmentDeepLinkHeader::OnCraftButton() {
    // Switched off at once, so that a second tap can't start another craft while the first is
    // under way.
    _craftButton->SetInteractable(false);
    if (AffordsOrOffers(UpgradeCosts::Crafting(*_equipment).value_or(CostData())))
        Start(Craft(false));
}

void EquipmentDeepLinkHeader::OnUseGearCurrencyPressed() {
    // Checked again at the tap, since the balance may have changed after the row was drawn. If it
    // no longer suffices, nothing happens.
    if (CostUtility::CanAfford(PlayerAccount(), _equipment->_gearCurrencyCost))
        Start(Craft(true));
}

Task<> EquipmentDeepLinkHeader::Craft(bool useGearCurrency) {
    // Lives in the coroutine, so it lasts through the wait for the account and ends with it,
    // whether the craft succeeds or not.
    WaitingGuard waiting;
    // The row isn't refreshed here. EquipmentDeepLink listens to the account's changes and fills
    // its rows again.
    if (co_await ServiceLocator::Get<AccountManager>()->CraftEquipment(_character, _equipment, useGearCurrency))
        HomeStateUICharacterRenderer::Celebrate();
}

void EquipmentDeepLinkHeader::OnCraftItemPressed(CraftItemIcon* icon) {
    ShowSourcesOf({LootType::CraftItem, 1, icon->CraftItem()});
}

void EquipmentDeepLinkHeader::ShowSourcesOf(const LootData& loot) {
    // The piece goes along with the item, so that the sources of a material still know for which
    // gear it is wanted.
    Screens::ItemSources(loot, std::make_shared<DeepLinkReward>(loot, _equipment), true);
}
