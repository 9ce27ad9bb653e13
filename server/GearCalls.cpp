/*
 * Puts gear on heroes, crafts gear straight onto them, and sells what a player can spare.
 * EquipCharacters and CraftAndEquip both go through Wear, which checks the hero and fills the slot
 * but takes no payment; the caller then takes the piece from the inventory or charges the price. A
 * sale goes through Sell, which picks the function for the item's kind. SellItems multiplies each
 * worth by the amount sold and grants the sum once all items have been taken.
 */
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/Mod.h"
#include "model/characters/ModData.h"
#include "model/characters/UpgradeCosts.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/LootUtility.h"
#include "model/net/CharacterRequests.h"
#include "model/store/StoreGlobalsData.h"
#include "server/GameServer.h"
#include "server/Rewards.h"

/// What he wore there before is gone.
static void Wear(Caller& player, const std::string& unitId, EquipmentData& gear) {
    Character& hero = player.EditHero(unitId);
    // Gear may stand for another piece on this hero. That piece is checked and worn, while the
    // caller still deals with the gear that was sent.
    const EquipmentData* piece = CharacterUtils::GetEquipmentForGeneric(&hero, &gear);
    // Only the very record that is next for its slot will do, so no step can be skipped. Both the
    // gear as sent and the piece it becomes must pass CanEquip.
    Require(piece && piece == CharacterUtils::GetNextBestEquipment(&hero, piece->_equipmentSlotType) &&
                CharacterUtils::CanEquip(&hero, &gear, false, false) && CharacterUtils::CanEquip(&hero, piece, false, true),
            403, "That hero can't wear that now");
    hero.Equipment[piece->_equipmentSlotType] = piece->_guid;
    player.Did({AchievementCalculationType::CraftOrNeedOrGreedEquipment, 1, piece->_guid, unitId});
}

static void EquipCharacters(Caller& player, const EquipCharactersRequest& request) {
    // Order matters: each piece is worn before the next is checked, so a later one is judged by
    // what the earlier ones left on the hero.
    for (auto& [unitId, pieces] : request.CharactersEquipmentPairs)
        for (const std::string& piece : pieces) {
            Wear(player, unitId, RequireRecord<EquipmentData>(piece, "gear"));
            // Wear doesn't look at the inventory, so the piece is taken here, under the id that
            // was sent and not the one that ended up in the slot.
            Caller::Take(player.Account.Equipment, piece, 1);
        }
}

static void CraftAndEquip(Caller& player, const CraftEquipRequest& request) {
    player.RequireFeature(&FeatureUnlockGlobalsData::_crafting);
    EquipmentData& piece = RequireRecord<EquipmentData>(request.Equipment._guid, "gear");
    const BattleData* quest = piece._unlockCraftingBattle;
    Require(!quest || CampaignUtility::IsBattleComplete(player.Account, quest), 403, "That gear's battle isn't won yet");
    auto gold = UpgradeCosts::Crafting(piece);
    // A price of nothing counts as no price: gear currency must cost more than 0, and a recipe
    // needs both its gold and at least one material.
    bool hasPrice =
        request.UseGearCurrency ? piece._gearCurrencyCost._amount > 0 : gold && !piece._craftRecipe._craftItems.empty();
    Require(hasPrice && !piece._isGeneric, 403, "That can't be crafted so");
    // The crafted piece never enters the inventory, so nothing is taken from there. Wear counts it
    // for one kind of quest, and the call at the end for another.
    Wear(player, request.CharacterId, piece);
    if (request.UseGearCurrency) {
        player.Pay(piece._gearCurrencyCost);
    } else {
        player.Pay(UpgradeCosts::Materials(piece._craftRecipe));
        // There is gold to pay here, as hasPrice was checked for this way of paying.
        player.Pay(*gold);
    }
    player.Did({AchievementCalculationType::EquipmentCrafted, 1, piece._guid, request.CharacterId});
}

// Each sale takes the item and answers what one of it is worth.

static CostData Gold(int amount) { return {Records().Globals()->_softCurrency, amount}; }

static std::vector<CostData> SellStone(Caller& player, const SellItemInfo& item) {
    Shared<Mod> stone = player.TakeStone(item.SecondaryId);
    Require(item.Amount == 1, 400, "There is only one of each powerstone");
    return {Gold(RequireRecord<ModData>(stone->ModDataId, "powerstone")._sellSoftCurrencyValue)};
}

static std::vector<CostData> SellGear(Caller& player, const SellItemInfo& item, bool takeApart) {
    const EquipmentData& piece = RequireRecord<EquipmentData>(item.Id, "gear");
    Caller::Take(player.Account.Equipment, item.Id, item.Amount);
    player.Did({AchievementCalculationType::CraftOrNeedOrGreedEquipment, item.Amount, item.Id});
    // Gear without a recipe is sold for gold even when it was to be taken apart.
    if (takeApart && !piece._craftRecipe._craftItems.empty())
        return UpgradeCosts::Materials(piece._craftRecipe);
    return {Gold(piece._softCurrencyValue)};
}

static std::vector<CostData> SellSkin(Caller& player, const SellItemInfo& item) {
    const SkinData& skin = RequireRecord<SkinData>(item.Id, "skin");
    // One copy must stay: of 3 copies 2 can be sold, but not 3.
    Require(item.Amount < player.Account.Skins->Items.Get(item.Id), 402, "Only copies of a skin can be sold");
    Caller::Take(player.Account.Skins, item.Id, item.Amount);
    return {skin._duplicateRefund};
}

static std::vector<CostData> SellShards(Caller& player, const SellItemInfo& item) {
    Character& hero = player.EditHero(item.Id);
    Require(item.Amount <= CharacterUtils::OverflowShards(&hero), 402, "Only surplus shards can be sold");
    hero.ShardProgress -= item.Amount;
    return {
        {Records().Globals()->_extraShardCurrency, Records().Get<StoreGlobalsData>()->_characterShardsExtraShardsCurrencyValue}};
}

static std::vector<CostData> Sell(Caller& player, const SellItemInfo& item, bool takeApart) {
    // This comes before any kind is handled, as a negative amount would pass the comparisons for
    // skins and shards, and would add shards instead of taking them.
    RequireAmount(item.Amount);
    switch (item.ItemType) {
    case LootType::Mod: return SellStone(player, item);
    case LootType::Equipment: return SellGear(player, item, takeApart);
    case LootType::Skin: return SellSkin(player, item);
    case LootType::Character: return SellShards(player, item);
    default: throw Refusal(400, "That can't be sold");
    }
}

static LootData AsLoot(const CostData& worth, int times) {
    // The product is made as a double, so that it can't overflow an int before ToInt converts it.
    // A worth of 250 sold 4 times makes 1000.
    int amount = ToInt(double(worth._amount) * times);
    if (worth._currency)
        return {LootType::Currency, amount, worth._currency.Data()};
    if (worth._energy)
        return {LootType::Energy, amount, worth._energy.Data()};
    return {worth._craftItem ? LootType::CraftItem : LootType::None, amount, worth._craftItem.Data()};
}

static SellItemsResponse SellItems(Caller& player, const SellItemsRequest& request) {
    std::vector<LootData> proceeds;
    // Each item is sold from what the earlier ones left, so listing the same thing twice doesn't
    // get around the limits.
    for (const SellItemInfo& item : request.SellItems)
        for (const CostData& worth : Sell(player, item, request.DeSynthEquipmentIfPossible))
            proceeds.push_back(AsLoot(worth, item.Amount));
    SellItemsResponse response;
    response.Loot = Grant(player, LootUtility::AggregateLoot(proceeds));
    return response;
}

void AddGearCalls(GameServer& server) {
    server.On(EQUIP_CHARACTERS, EquipCharacters);
    server.On(CRAFT_AND_EQUIP, CraftAndEquip);
    server.On(SELL_ITEMS, SellItems);
}
