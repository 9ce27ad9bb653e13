/*
 * Stocks the stores whose wares change with time, and sells from them. A refresh leads through
 * FillIfDue, or through a payment, to Fill, where a Shelf rolls an item for each slot of the
 * highest set that the account has unlocked. A purchase finds the rolled item again, takes the
 * price, marks the item as sold and hands its loot to Grant. Writing starts with EditInventory,
 * because what was looked up before it may be the old state. An item belongs to its slot by
 * ItemIndex, not by its place in the list.
 */
#include "engine/base/Clone.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/Mod.h"
#include "model/characters/ModData.h"
#include "model/data/ListUtility.h"
#include "model/events/ScheduledEventData.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/LootUtility.h"
#include "model/net/StoreRequests.h"
#include "model/store/StoreUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "server/GameServer.h"
#include "server/Rewards.h"
#include "server/Stores.h"

namespace {

/// Rolls what lies in the slots of a store, one after the other.
struct Shelf {
    const UserAccount& Account;
    std::vector<Shared<RotatingStoreItem>> Items;

    void Add(const StoreItemQuery& slot, int index);

private:
    LootData Roll(const StoreItemQuery& slot) const;
    LootData RollFromBox(const StoreItemQuery& slot) const;
    template <class Record, class Fits>
    LootData RollItem(const StoreItemQuery& slot, const UserInventory& owned, Fits fits) const;
    LootData RollStone(const StoreItemQuery& slot) const;
    LootData RollShards(const StoreItemQuery& slot) const;
    LootData Pick(LootType type, const std::vector<StaticData*>& choice, int amount) const;
    bool Holds(const StaticData* record) const;
};

}  // namespace

// Keys are amounts, values their weights: with {5: 3, 10: 1}, 5 should come three times as often
// as 10. With an empty table no index is below the size, so the amount is 1.
static int RollAmount(const StoreItemQuery& slot) {
    std::vector<std::pair<int, int>> amounts(slot.ItemAmountsWithWeights.Dict.begin(), slot.ItemAmountsWithWeights.Dict.end());
    size_t drawn = ListUtility::DrawByWeight(amounts, [](auto& entry) { return entry.second; });
    return drawn < amounts.size() ? amounts[drawn].first : 1;
}

static bool IsBetween(int tier, int lowest, int highest) { return tier >= lowest && tier <= highest; }

static int BestGearTier(const UserAccount& account) {
    int best = 0;
    for (auto& hero : account.UnlockedCharacters())
        best = std::max(best, CharacterUtils::EquipmentCeiling(hero.get()));
    return best;
}

bool Shelf::Holds(const StaticData* record) const {
    return std::ranges::any_of(Items, [&](auto& item) { return item->Item._data._guid == record->_guid; });
}

/// The same twice only if there is nothing else.
LootData Shelf::Pick(LootType type, const std::vector<StaticData*>& choice, int amount) const {
    // The full choice is kept beside it for when every candidate is taken: with A and B for three
    // slots, the third slot gets A or B again instead of staying empty.
    std::vector<StaticData*> others;
    std::ranges::copy_if(choice, std::back_inserter(others), [&](auto* record) { return !Holds(record); });
    StaticData* picked = ListUtility::TakeRandom(others.empty() ? choice : others);
    return picked ? LootData(type, amount, picked, 1, false, false) : LootData();
}

LootData Shelf::RollFromBox(const StoreItemQuery& slot) const {
    LootBoxData* box = slot._lootBoxData;
    // The box is sold closed unless the slot asks for one piece; then it is opened now, and one of
    // its loots becomes the ware. This way doesn't pass through Pick, so Items isn't looked at.
    if (!slot.TakeOneLootItemFromLootBox)
        return {LootType::LootBox, 1, box};
    const int limit = slot.NoDuplicatesUntilTotalCharactersOwned;
    return ListUtility::TakeRandom(LootUtility::OpenLootBox(box, Account, limit > 0, limit));
}

// A record needs a soft currency value above 0 and must pass fits; with AlreadyOwned it must also
// lie in owned at least once.
template <class Record, class Fits>
LootData Shelf::RollItem(const StoreItemQuery& slot, const UserInventory& owned, Fits fits) const {
    std::vector<StaticData*> choice;
    for (Record* record : AllRecords<Record>())
        if (record->_softCurrencyValue > 0 && fits(*record) && (!slot.AlreadyOwned || owned.Items.Get(record->_guid) > 0))
            choice.push_back(record);
    return Pick(slot.LootType, choice, RollAmount(slot));
}

/// Its stats are rolled now, so that one sees what one buys.
LootData Shelf::RollStone(const StoreItemQuery& slot) const {
    LootData stone = RollItem<ModData>(
        slot, UserInventory(), [&](const ModData& kind) { return IsBetween(kind._tier, slot.MinModTier, slot.MaxModTier); });
    // The cast is null when no stone was picked, and the empty loot then goes back as it is. A
    // slot with UnrolledMod sells the kind alone, without rolled stats.
    if (auto* kind = dynamic_cast<const ModData*>(stone._data.Data()); kind && !slot.UnrolledMod) {
        stone._unrolledMod = true;
        stone._unrolledModData = std::make_shared<Mod>(::RollStone(*kind));
    }
    return stone;
}

LootData Shelf::RollShards(const StoreItemQuery& slot) const {
    const auto heroes = Account.UnlockedCharacters();
    // Below the limit only units that the account lacks are offered: with a limit of 10 and 7
    // heroes, owned ones stay out, and from 10 heroes on they come in. AlreadyOwned keeps out the
    // lacking ones, so while both apply the slot has nothing.
    const bool onlyNew = int(heroes.size()) < slot.NoDuplicatesUntilTotalCharactersOwned;
    std::vector<StaticData*> choice;
    for (UnitData* unit : slot._possibleUnits.list) {
        const bool owned = unit && std::ranges::any_of(heroes, [&](auto& hero) { return hero->UnitDataID == unit->_guid; });
        if (unit && (owned ? !onlyNew : !slot.AlreadyOwned))
            choice.push_back(unit);
    }
    const auto& ranges = slot.ShardAmounts.ShardAmounts;
    // A drawn range counts with both ends, hence the + 1 on an exclusive bound: 10 to 15 can give
    // 15. If ShardMax is below ShardMin, the max makes ShardMin the only result. Without ranges
    // the slot's weighted amounts decide.
    const size_t drawn = ListUtility::DrawByWeight(ranges, &ShardAmountChanceSet::Weight);
    const int amount =
        drawn < ranges.size()
            ? Random::Default().Next(ranges[drawn].ShardMin, std::max(ranges[drawn].ShardMin, ranges[drawn].ShardMax) + 1)
            : RollAmount(slot);
    return Pick(slot.LootType, choice, amount);
}

LootData Shelf::Roll(const StoreItemQuery& slot) const {
    if (slot._lootBoxData)
        return RollFromBox(slot);
    switch (slot.LootType) {
    case LootType::Currency: return {slot.LootType, slot._currencyAmount, slot._currencyData};
    case LootType::Energy: return {slot.LootType, slot._energyAmount, slot._energyData};
    case LootType::TrainingXP: return {slot.LootType, RollAmount(slot)};
    case LootType::Mod: return RollStone(slot);
    case LootType::Character:
    case LootType::CharacterShards: return RollShards(slot);
    case LootType::CraftItem:
        return RollItem<CraftItemData>(slot, *Account.CraftItems, [&](const CraftItemData& item) {
            return item._category == slot.CraftItemCategory && !item._hideInInventory;
        });
    case LootType::Equipment: {
        // The offset asks for one exact tier: with a best ceiling of 6 and an offset of 1, only
        // tier 7 fits. Without it the fixed bounds count, both included.
        const int tier = BestGearTier(Account) + slot.TierOffset;
        return RollItem<EquipmentData>(slot, *Account.Equipment, [&](const EquipmentData& piece) {
            return slot.UseTierOffset ? piece._equipmentTier == tier
                                      : IsBetween(piece._equipmentTier, slot.MinGearTier, slot.MaxGearTier);
        });
    }
    default: return {};
    }
}

/// One for which there is nothing stays out.
void Shelf::Add(const StoreItemQuery& slot, int index) {
    auto item = std::make_shared<RotatingStoreItem>();
    item->Item = Roll(slot);
    // The slot's number, not the place in Items: if slot 1 of three has nothing, the list holds
    // the indexes 0 and 2.
    item->ItemIndex = index;
    if (item->Item._lootType != LootType::None)
        Items.push_back(item);
}

/// Stores change at the same hours for everybody.
static int LastChange(int rate) {
    // Rounds down to a multiple of rate: at 7300 with a rate of 3600 it is 7200. A rate below 1
    // counts as 1, which keeps the remainder from dividing by zero.
    const int now = ToInt(UnixTimeUtility::Now());
    return now - now % std::max(rate, 1);
}

// The edit must come before the lookup, since it makes the copy that may be written to. References
// taken from the account earlier may still show the state before.
static StoreInventory& EditInventory(Caller& player, const RotatingStoreData& store, const std::string& eventId) {
    if (store._storeType == RotatingStoreType::Event)
        player.EditEvent(eventId);
    else
        player.Account.StoreInfo.Edit();
    return const_cast<StoreInventory&>(*StoreUtility::GetStoreInventory(player.Account, store, eventId));  // a copy by now
}

static Shared<RotatingStoreItem> WithPurchased(const RotatingStoreItem& item, bool purchased) {
    auto copy = std::make_shared<RotatingStoreItem>(Cloned(item));
    copy->Purchased = purchased;
    return copy;
}

/// Everything is for sale again. The wares are others, too, unless the store keeps them for longer.
static StoreInventory& Fill(Caller& player, const RotatingStoreData& store, const std::string& eventId) {
    // Not checked for null here: FillIfDue tests for a set before it calls, and Refresh has passed
    // RequireStore.
    const RotatingStoreSetData& set = *StoreUtility::GetHighestUnlockedStore(player.Account, store);
    StoreInventory& inventory = EditInventory(player, store, eventId);
    const int keeps = store._rotatingStoreInventoryRefreshRate;
    // The wares stay only while their own period runs and the account has the same set. With 86400
    // for the refresh and 259200 for the wares, the same items come back unsold on three days,
    // then new ones are rolled.
    if (keeps > 0 && inventory.StoreSetDataId == set._guid && inventory.LastInventoryRefreshTime == LastChange(keeps)) {
        for (auto& item : inventory.StoreItems)
            item = WithPurchased(*item, false);
    } else {
        Shelf shelf{player.Account, {}};
        for (size_t i = 0; i < set._storeItems.size(); i++)
            shelf.Add(set._storeItems[i], int(i));
        inventory.StoreItems = std::move(shelf.Items);
        inventory.StoreSetDataId = set._guid;
        inventory.LastInventoryRefreshTime = LastChange(keeps > 0 ? keeps : store._rotatingStoreRefreshRate);
    }
    return inventory;
}

/// False if there is nothing new.
static bool FillIfDue(Caller& player, const RotatingStoreData& store, const std::string& eventId = {}) {
    const RotatingStoreSetData* set = StoreUtility::GetHighestUnlockedStore(player.Account, store);
    const StoreInventory* inventory = StoreUtility::GetStoreInventory(player.Account, store, eventId);
    const int change = LastChange(store._rotatingStoreRefreshRate);
    // Due means that the stored period start isn't the current one, or that the account has
    // reached another set. A store without a set or an inventory is passed over.
    if (!set || !inventory || (inventory->StoreSetDataId == set->_guid && inventory->LastRefreshTime == change))
        return false;
    StoreInventory& filled = Fill(player, store, eventId);
    filled.RefreshCount = 0;
    // Set only here: a refresh that the player pays for leaves it alone, so the regular change
    // still comes at its hour.
    filled.LastRefreshTime = change;
    return true;
}

void FillStall(Caller& player, const ScheduledEventData& event) { FillIfDue(player, event._rotatingEventStore, event._guid); }

void FillDueStores(Caller& player) {
    using enum RotatingStoreType;
    for (RotatingStoreType type : {ItemShop, ShardShop, AllianceShop, ExtraShardShop, PvPArenaShop})
        FillIfDue(player, *StoreUtility::GetStoreData(type));
    // The ids are copied first, because filling an event's store edits the events and may replace
    // the list that the loop walks.
    std::vector<std::string> events;
    for (auto& active : player.Account.EventInfo->ActiveEvents)
        events.push_back(active->EventId);
    for (const std::string& eventId : events)
        if (auto* event = RecordNamedBy<ScheduledEventData>(eventId))
            FillStall(player, *event);
}

// Whoever gets past this has a store, an inventory and an unlocked set, which is why Refresh and
// PurchaseItem follow those pointers without a test. The alliance and arena shops need their own
// feature besides that of the item shop.
static const RotatingStoreData& RequireStore(const Caller& player, RotatingStoreType type, const std::string& eventId) {
    if (type == RotatingStoreType::Event)
        RequireRecord<ScheduledEventData>(eventId, "event");
    else
        player.RequireFeature(&FeatureUnlockGlobalsData::_itemShop);
    if (type == RotatingStoreType::AllianceShop)
        player.RequireFeature(&FeatureUnlockGlobalsData::_alliances);
    if (type == RotatingStoreType::PvPArenaShop)
        player.RequireFeature(&FeatureUnlockGlobalsData::_pvpArena);
    const RotatingStoreData* store = StoreUtility::GetStoreData(type, eventId);
    Require(store && StoreUtility::GetStoreInventory(player.Account, *store, eventId) &&
                StoreUtility::GetHighestUnlockedStore(player.Account, *store),
            404, "That store is closed");
    return *store;
}

static StoreRefreshResponse Refresh(Caller& player, const StoreRefreshRequest& request) {
    if (!request.PlayerRefresh) {
        FillDueStores(player);
        return {};
    }
    const RotatingStoreData& store = RequireStore(player, request.StoreType, request.EventId);
    Require(StoreUtility::CanBeRefreshed(store), 403, "That store can't be hurried");
    if (FillIfDue(player, store, request.EventId))  // which costs nothing
        return {};
    const CostData cost = *StoreUtility::GetCostForStoreRefresh(player.Account, store, request.EventId);
    player.Pay(cost);
    StoreInventory& filled = Fill(player, store, request.EventId);
    if (cost._amount > 0)
        filled.RefreshCount++;
    return {};
}

static PurchaseRotatingStoreItemResponse PurchaseItem(Caller& player, const PurchaseRotatingStoreItemRequest& request) {
    const RotatingStoreData& store = RequireStore(player, request.StoreType, request.EventId);
    const auto& slots = StoreUtility::GetHighestUnlockedStore(player.Account, store)->_storeItems;
    const auto& items = StoreUtility::GetStoreInventory(player.Account, store, request.EventId)->StoreItems;
    // Slots without wares leave gaps, so the place in items can be lower than the slot's number.
    // The bound on slots matters too: the set may have changed to a shorter one since the items
    // were rolled.
    const auto sought = std::ranges::find(items, request.ItemIndex, &RotatingStoreItem::ItemIndex);
    Require(sought != items.end() && size_t(request.ItemIndex) < slots.size(), 404, "The store doesn't have that any more");
    Require(!(*sought)->Purchased, 409, "That is sold");
    const std::string& lock = slots[size_t(request.ItemIndex)]._featureLock._guid;
    Require(lock.empty() || player.Account.FeatureUnlocks->Get(lock), 403, "That isn't unlocked yet");

    // Place and loot are taken out before Pay and EditInventory, after which sought may point into
    // a list that has been replaced.
    const size_t place = size_t(sought - items.begin());
    const LootData bought = (*sought)->Item;
    player.Pay(StoreUtility::GetCostForStoreItem(player.Account, store, request.ItemIndex, request.EventId));
    auto& edited = EditInventory(player, store, request.EventId).StoreItems[place];
    edited = WithPurchased(*edited, true);
    player.Did({request.StoreType == RotatingStoreType::ShardShop ? AchievementCalculationType::ShardShopPurchases
                                                                  : AchievementCalculationType::RotatingStoreItemsPurchased});
    PurchaseRotatingStoreItemResponse response;
    response.Loot = Grant(player, {bought});
    return response;
}

void AddRotatingStoreCalls(GameServer& server) {
    server.On(REFRESH_ROTATING_STORE, Refresh);
    server.On(PURCHASE_ROTATING_STORE_ITEM, PurchaseItem);
}
