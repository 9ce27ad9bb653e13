/*
 * Lists, orders and sells the wares of a rotating store. In is the base of the rest: it reads the
 * account's inventory and drops slots that the current set doesn't have. Sorted adds prices and
 * puts the wares in display order, while Shuffled derives an order from a seed. Buy goes through
 * BuyAsSeen, which compares the ware and price that the player saw with an up-to-date list before
 * it pays, and then hands the loot to the reward state.
 */
#include "store/shop/StoreItems.h"
#include "account/PlayerAccount.h"
#include "engine/base/Json.h"
#include "model/characters/EquipmentData.h"
#include "model/data/ListUtility.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/IItemData.h"
#include "model/loot/LootUtility.h"
#include "model/store/StoreUtility.h"
#include "net/HttpManager.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/boxes/ErrorStingerPanel.h"
#include "ui/boxes/WaitingGuard.h"

namespace StoreItems {

using Item = Shared<RotatingStoreItem>;

std::vector<Item> In(const RotatingStoreData& store, const std::string& eventId) {
    const StoreInventory* inventory = StoreUtility::GetStoreInventory(PlayerAccount(), store, eventId);
    const RotatingStoreSetData* set = StoreUtility::GetHighestUnlockedStore(PlayerAccount(), store);
    std::vector<Item> items;
    if (inventory && set)
        std::ranges::copy_if(inventory->StoreItems, std::back_inserter(items), [&](const Item& item) {
            // The slot number is an index into the set's items, so with six items only 0 to 5 are
            // kept. The sign is tested first because the cast would turn a negative number into a
            // huge one.
            return item->ItemIndex >= 0 && size_t(item->ItemIndex) < set->_storeItems.size();
        });
    return items;
}

namespace {

struct PricedItem {
    Item Of;
    CostData Cost;
};

}  // namespace

static std::string IdOf(const CostData& cost) { return cost.Data() ? cost.Data()->Guid() : ""; }

// Lower tiers come first, and within a tier the cheaper item: two of tier 2 at 500 and 300 give
// 200, so y goes first. Records of another type than expected count as equal.
template <class Record> static int Compare(const PricedItem& x, const PricedItem& y, int Record::* tier) {
    auto *left = dynamic_cast<Record*>(x.Of->Item._data.Data()), *right = dynamic_cast<Record*>(y.Of->Item._data.Data());
    if (!left || !right)
        return 0;
    const int byTier = left->*tier - right->*tier;
    return byTier ? byTier : x.Cost._amount - y.Cost._amount;
}

/// Negative when x comes first. It can go round in a circle, which only an insertion sort survives.
static int Compare(const PricedItem& x, const PricedItem& y) {
    // The criteria go from coarse to fine: kind of loot, currency with gold in front, then tier
    // and price for craft items and equipment, and the slot for the rest.
    const LootType left = x.Of->Item._lootType, right = y.Of->Item._lootType;
    if (left != right)
        return LootUtility::GetUIStoreSortOrderForLootType(left) - LootUtility::GetUIStoreSortOrderForLootType(right);
    // The slot is what can close a circle. Take craft items A (gems, tier 3, slot 0), B (another
    // currency, slot 1) and C (gems, tier 1, slot 2). A precedes B and B precedes C by slot, yet C
    // precedes A by tier.
    const int byPlace = x.Of->ItemIndex - y.Of->ItemIndex;
    if (IdOf(x.Cost) != IdOf(y.Cost)) {
        const std::string& gold = Records().Globals()->_softCurrency._guid;
        return IdOf(x.Cost) == gold ? -1 : IdOf(y.Cost) == gold ? 1 : byPlace;
    }
    if (left == LootType::CraftItem)
        return Compare(x, y, &CraftItemData::_rarityTier);
    if (left == LootType::Equipment)
        return Compare(x, y, &EquipmentData::_equipmentTier);
    return byPlace;
}

std::vector<Item> Sorted(const RotatingStoreData& store, const std::string& eventId) {
    std::vector<PricedItem> sorted;
    for (const Item& item : In(store, eventId)) {
        PricedItem next{item, StoreUtility::GetCostForStoreItem(PlayerAccount(), store, item->ItemIndex, eventId)};
        auto place = sorted.end();
        // Steps back only past neighbours that the new item strictly precedes, so equal items keep
        // the order in which they came. It ends at the front at the latest, whatever Compare says,
        // whereas std::sort requires a consistent order.
        while (place != sorted.begin() && Compare(next, *std::prev(place)) < 0)
            --place;
        sorted.insert(place, std::move(next));
    }
    std::vector<Item> items;
    std::ranges::transform(sorted, std::back_inserter(items), &PricedItem::Of);
    return items;
}

// Each draw removes its item, so every item appears once. The result depends on the order of the
// input as well as on the seed: the same wares passed in another order come out differently.
std::vector<Item> Shuffled(std::vector<Item> items, int seed) {
    Random random(seed);
    std::vector<Item> shuffled;
    while (!items.empty())
        shuffled.push_back(ListUtility::TakeAt(items, size_t(random.Next(0, int(items.size())))));
    return shuffled;
}

bool IsAnyFree(const RotatingStoreData& store, const std::string& eventId) {
    return std::ranges::any_of(In(store, eventId), [&](const Item& item) {
        const auto& lock = StoreUtility::GetStoreItemQuery(PlayerAccount(), store, item->ItemIndex, eventId)._featureLock;
        // Free means not yet bought, not behind a locked feature, and priced at 0. An item without
        // a lock passes the middle test.
        return !item->Purchased && (!lock || ServiceLocator::Get<AccountManager>()->IsFeatureUnlocked(lock)) &&
               StoreUtility::GetCostForStoreItem(PlayerAccount(), store, item->ItemIndex, eventId)._amount == 0;
    });
}

static bool IsListOld(RotatingStoreType storeType, const std::string& eventId) {
    const auto* accounts = ServiceLocator::Get<AccountManager>();
    const RotatingStoreData& store = *StoreUtility::GetStoreData(storeType, eventId);
    // A missing inventory doesn't make the list old by itself. Its refresh time is only asked for
    // when there is an inventory, and 0 seconds left already counts as due.
    return accounts->IsBehind() || accounts->IsFetching() ||
           (StoreUtility::GetStoreInventory(PlayerAccount(), store, eventId) &&
            StoreUtility::TimeUntilNextStoreRefresh(PlayerAccount(), store, eventId) <= 0);
}

Task<bool> AreKnown(RotatingStoreType storeType, std::string eventId) {
    // The wait comes first, so that the age of the list is judged after a renewal and not in the
    // middle of one. A list that is current then answers true without a fetch.
    co_await Until([] { return !AreBeingRenewed; });
    if (!IsListOld(storeType, eventId) || co_await ServiceLocator::Get<AccountManager>()->BringUpToDate())
        co_return true;
    ErrorStingerPanel::Show(CONNECTION_LOST);
    co_return false;
}

/// Nothing if something else lies there.
static std::optional<PricedItem> FindOnShelf(RotatingStoreType storeType, const RotatingStoreItem& item,
                                             const std::string& eventId) {
    const RotatingStoreData& store = *StoreUtility::GetStoreData(storeType, eventId);
    // Slot and contents must both match. The same item in another slot is refused, since the
    // purchase is made by slot number. The contents are compared as JSON, by value.
    for (const Item& held : In(store, eventId))
        if (held->ItemIndex == item.ItemIndex && ToJson(held->Item) == ToJson(item.Item))
            return PricedItem{held, StoreUtility::GetCostForStoreItem(PlayerAccount(), store, held->ItemIndex, eventId)};
    return {};
}

static std::nullopt_t Refuse(const char* reason) {
    ErrorStingerPanel::Show(reason);
    return std::nullopt;
}

/// A slot is bought by its number, whatever lies in it by then: so only by a list that is up to date.
static Task<std::optional<std::vector<LootData>>> BuyAsSeen(RotatingStoreType storeType, Item item, CostData price,
                                                            std::string eventId) {
    const char* const GONE = "The store doesn't have that any more.";
    // Looked up twice: here, to refuse early what is already gone, and again after AreKnown, which
    // may have replaced the whole list.
    if (!FindOnShelf(storeType, *item, eventId))
        co_return Refuse(GONE);
    auto* accounts = ServiceLocator::Get<AccountManager>();
    const WaitingGuard waiting;
    const auto untilHeKnows = ServiceLocator::Get<HttpManager>()->KeepCalls();
    // Read before AreKnown, because bringing the account up to date can change the answer.
    const bool mayHaveBoughtIt = accounts->IsBehind();  // by a try whose answer was lost, and which is told once more
    if (!co_await AreKnown(storeType, eventId))
        co_return std::nullopt;
    const auto held = FindOnShelf(storeType, *item, eventId);
    // A slot marked as bought is normally refused. If the account was behind, the mark may stem
    // from this player's own earlier try, so the purchase goes on to fetch its loot.
    if (!held || (held->Of->Purchased && !mayHaveBoughtIt))
        co_return Refuse(GONE);
    // The price counts only for a slot that isn't bought yet. If the player saw 100 and it costs
    // 120 now, nothing is paid.
    if (!held->Of->Purchased && ToJson(held->Cost) != ToJson(price))
        co_return Refuse("It has another price now.");
    co_return co_await accounts->PurchaseRotatingStoreItem(storeType, item->ItemIndex, eventId);
}

Task<> Buy(RotatingStoreType storeType, Item item, CostData price, std::string eventId) {
    // BuyAsSeen has finished by the time its loot arrives here, and its waiting guard with it, so
    // the rewards open without the guard. A refusal has shown its message already and yields
    // nothing.
    if (const auto loot = co_await BuyAsSeen(storeType, item, price, eventId))
        ServiceLocator::Get<GameStateManager>()->GetState<RewardState>()->EnterState(*loot, {}, {}, true);
}

}  // namespace StoreItems
