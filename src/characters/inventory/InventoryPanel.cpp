/*
 * Builds a flat list of loot entries and shows each as a reward card in a row of its own. The
 * entries come either from the player's account or, with ShowAllItems set, from the game's records
 * with random amounts. Opening the panel draws the list, and account updates redraw it while it is
 * open. Rows and cards are kept between draws, so a redraw creates and destroys only what has
 * changed in number or kind.
 */
#include "characters/inventory/InventoryPanel.h"
#include "account/PlayerAccount.h"
#include "characters/powerstones/ModInventoryPanel.h"
#include "engine/base/Random.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserInventory.h"
#include "model/characters/EquipmentData.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/loot/CraftItemData.h"
#include "rewards/RewardUtility.h"
#include "ui/CloseBy.h"
#include "ui/UIManager.h"

FIELDS(InventoryPanel, _listItemParent, _listItem, _closeButtons, _openModInventoryButton)

void InventoryPanel::Init() {
    Panel::Init();
    CloseBy(_closeButtons, this);
    _openModInventoryButton->OnClick.AddListener(this, &InventoryPanel::OnModInventoryButton);
    // The full list is left alone here because its amounts are random: each redraw would roll new
    // ones under the player's eyes. A closed panel can skip the update, since OnOpen redraws
    // anyway.
    _accountManager->OnUserAccountAnythingUpdated.AddListener(this, [this] {
        if (State() == PanelState::Open && !ShowAllItems)
            Redraw();
    });
}

void InventoryPanel::OnOpen() {
    Panel::OnOpen();
    _openModInventoryButton->SetActive(_accountManager->IsFeatureUnlocked(Records().Get<FeatureUnlockGlobalsData>()->_mods));
    Redraw();
}

void InventoryPanel::OnModInventoryButton() {
    Close(true);
    _uiManager->Open<ModInventoryPanel>();
}

// Also takes null, so an id without a record can be passed straight in.
static bool IsListed(const IItemData* item) { return item && !item->HideInInventory() && !item->HideInRewards(); }

// Adds what is held in a positive amount. Ids that have no record are skipped, as are entries that
// have dropped to zero but are still in the inventory.
template <class Record> static void AddOwned(std::vector<LootData>& list, LootType type, const UserInventory& inventory) {
    for (auto& [id, amount] : inventory.Items)
        if (auto* record = Records().Get<Record>(id, true); record && amount > 0)
            list.emplace_back(type, amount, record);
}

std::vector<LootData> InventoryPanel::GetInventory() {
    const UserAccount& account = PlayerAccount();
    std::vector<LootData> list;
    // A currency at zero is normally left out, unless its record asks to be shown even then.
    for (auto& [id, amount] : account.Currencies->Items)
        if (auto* currency = Records().Get<CurrencyData>(id, true);
            IsListed(currency) && (amount > 0 || currency->_showInInventoryIfOwnZero))
            list.emplace_back(LootType::Currency, amount, currency);
    // Training XP has no record behind it and is added even at zero.
    list.emplace_back(LootType::TrainingXP, account.TrainingXPInfo->TrainingXP);
    for (auto& [id, held] : account.Energies->UserEnergies)
        if (auto* energy = Records().Get<EnergyData>(id, true); IsListed(energy))
            list.emplace_back(LootType::Energy, ServiceLocator::Get<AccountManager>()->GetEnergyAmount(energy), energy);
    AddOwned<CraftItemData>(list, LootType::CraftItem, *account.CraftItems);
    AddOwned<EquipmentData>(list, LootType::Equipment, *account.Equipment);
    return list;
}

std::vector<LootData> InventoryPanel::GetFakeInventoryAllItems() {
    std::vector<CraftItemData*> materials = AllRecords<CraftItemData>();
    // Stable sorting keeps records of equal rarity in the order in which they were loaded into the
    // list.
    std::ranges::stable_sort(materials, {}, &CraftItemData::_rarityTier);
    std::vector<EquipmentData*> gear = AllRecords<EquipmentData>();
    std::erase_if(gear, [](const EquipmentData* piece) { return piece->_isGeneric; });
    std::ranges::stable_sort(
        gear, {}, [](const EquipmentData* piece) { return std::pair(piece->_equipmentTier, piece->_equipmentSlotType); });

    std::vector<LootData> list;
    // Amounts run from 1 to `most`, hence the + 1 on the upper bound: powerstones, with a `most`
    // of 1, ask for Next(1, 2) and so come singly.
    auto add = [&](LootType type, const auto& records, int most) {
        for (StaticData* record : records)
            list.emplace_back(type, Random::Cosmetic().Next(1, most + 1), record);
    };
    add(LootType::Currency, AllRecords<CurrencyData>(), 99'999);
    list.emplace_back(LootType::TrainingXP, Random::Cosmetic().Next(1, 100'000));
    add(LootType::Energy, AllRecords<EnergyData>(), 99);
    add(LootType::CraftItem, materials, 99);
    add(LootType::Mod, AllRecords<ModData>(), 1);
    add(LootType::Equipment, gear, 9);
    return list;
}

void InventoryPanel::Redraw() {
    std::vector<LootData> entries = ShowAllItems ? GetFakeInventoryAllItems() : GetInventory();
    std::erase_if(entries, RewardUtility::IsHidden);  // they get no card
    // Brings the rows to the number of entries. With 12 rows and 9 entries the last three are
    // destroyed; with 9 rows and 12 entries three are made, still without a card.
    for (; _list.size() > entries.size(); _list.pop_back())
        _list.back().ListItem->Destroy();
    while (_list.size() < entries.size())
        _list.push_back({&_listItem.Instantiate(_listItemParent.Get())->Owner()});

    for (size_t i = 0; i < entries.size(); i++) {
        auto& [row, card] = _list[i];
        // A card suits one loot type only. If row 4 held a currency and now gets a craft item, its
        // old card is removed and another is made; otherwise the card is just filled again.
        if (!card || card->Loot()._lootType != entries[i]._lootType) {
            row->DestroyChildren();
            card = RewardUtility::GetRewardCard(entries[i], row.Get(), AspectRatioFitterType::AspectRatioFitter, false);
        }
        card->Initialize(entries[i], nullptr);
        card->ShowName(true);
    }
}
