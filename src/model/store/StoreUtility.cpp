/*
 * Works out what a player is offered and at what price, for two kinds of shop. For bundles,
 * IsBundleAvailableForPurchase is the gate behind the catalog, free-offer and card checks; it
 * draws on purchase counts and on start and end times worked out per account. For rotating stores,
 * GetHighestUnlockedStore picks the set whose slots and prices count, while the account's
 * StoreInventory tells what is listed, what was bought and when it was last filled. The functions
 * only read the account, the records and the clock. The slot and timer functions throw
 * std::out_of_range where the store, set or slot they need isn't there.
 */
#include "model/store/StoreUtility.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AccountUtility.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserInventory.h"
#include "model/alliance/AllianceUtility.h"
#include "model/characters/Character.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/ModData.h"
#include "model/costs/CostUtility.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyUtils.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/LootUtility.h"
#include "model/modes/ChallengeUtility.h"
#include "model/store/StoreGlobalsData.h"
#include "model/time/DateTimeExtensions.h"
#include "model/time/UnixTimeUtility.h"

// Goes by the account's own list of active events; no clock is read here.
static bool IsEventActive(const UserAccount& account, const ScheduledEventDataReference& event) {
    return std::ranges::any_of(account.EventInfo->ActiveEvents, [&](auto& active) { return active->EventId == event._guid; });
}

/// Also true where no feature is asked for.
static bool HasUnlocked(const UserAccount* account, const FeatureUnlockDataReference& feature) {
    // The empty id is tested first, so an entry that asks for no feature passes even without an
    // account. One that does ask for a feature counts as locked when there is no account.
    return feature._guid.empty() || (account && account->FeatureUnlocks->Get(feature._guid));
}

// A limit of 0 or less means no limit. With a limit of 3, two purchases still leave it on sale and
// the third sells it out. Without an account the count is 0, so nothing is sold out.
static bool IsSoldOut(const StoreEntryData* entry, const UserAccount* account) {
    return entry->_purchaseLimit > 0 && StoreUtility::BundlePurchaseAmount(entry, account) >= entry->_purchaseLimit;
}

/// A member, and for long enough.
static bool MayTradeAsMember(const UserAccount& account) {
    // AllianceInfo is dereferenced only after IsInAlliance has said yes, so keep this order.
    return AccountUtility::IsInAlliance(account) && !AllianceUtility::IsOnCooldown(*account.AllianceInfo, Records());
}

// The order within a group is its priority: the first entry that passes wins, and later ones stay
// hidden behind it. Availability is tested before _allowAutoPurchase because it also turns down
// null entries.
StoreEntryData* StoreUtility::GetFirstAvailableBundle(const StoreEntryGroup& storeEntryGroup, const UserAccount* account,
                                                      bool autoBuyAllowedOnly) {
    for (StoreEntryData* entry : storeEntryGroup._storeEntries)
        if (IsBundleAvailableForPurchase(entry, account, true) && (!autoBuyAllowedOnly || entry->_allowAutoPurchase))
            return entry;
    return nullptr;
}

// Each check can only refuse, and an entry that none refuses is for sale. Without an account the
// level, event, challenge and character checks are skipped, but an entry for alliance members or
// behind a feature is refused.
bool StoreUtility::IsBundleAvailableForPurchase(const StoreEntryData* storeEntry, const UserAccount* account,
                                                bool checkScheduledTime) {
    if (!storeEntry)
        return false;
    if (account && account->AccountProgress->AccountLevel < storeEntry->_accountLevelRequirement)
        return false;
    if (storeEntry->_onlyAvailableIfInAlliance && (!account || !MayTradeAsMember(*account)))
        return false;
    if (IsSoldOut(storeEntry, account))
        return false;
    if (!HasUnlocked(account, storeEntry->_unlock))
        return false;
    if (account) {
        if (!storeEntry->_hideIfEventActive._guid.empty() && IsEventActive(*account, storeEntry->_hideIfEventActive))
            return false;
        if (!storeEntry->_showIfEventActive._guid.empty() && !IsEventActive(*account, storeEntry->_showIfEventActive))
            return false;
        // A reference that is set but leads to no record refuses the entry, just as a challenge
        // that isn't available does.
        if (!storeEntry->_showIfChallengeActive._guid.empty()) {
            const ChallengeData* challenge = storeEntry->_showIfChallengeActive;
            if (!challenge || !ChallengeUtility::IsChallengeAvailable(challenge))
                return false;
        }
        // A character that is listed in the account but not yet unlocked doesn't count as owned.
        const std::string& unit = storeEntry->_hideIfCharacterNotOwned._guid;
        if (!unit.empty() && std::ranges::none_of(*account->Characters, [&](auto& character) {
                return character->IsUnlocked && character->UnitDataID == unit;
            }))
            return false;
    }
    // With checkScheduledTime off, an entry outside its time window still passes. With it on and
    // no account, only a Forever entry does.
    return !checkScheduledTime || IsBundleTimeActive(storeEntry, account);
}

// Gives at most one entry per group, in the order of the groups; a group with nothing to sell
// leaves no gap. Unlike in AnyAvailableEntry, the catalog must not be null.
std::vector<StoreEntryData*> StoreUtility::GetAvailableStoreEntriesForCatalog(const StoreCatalogData* storeCatalog,
                                                                              const UserAccount* account) {
    std::vector<StoreEntryData*> entries;
    for (const StoreEntryGroup& group : storeCatalog->_storeEntryGroups)
        if (StoreEntryData* entry = GetFirstAvailableBundle(group, account, false))
            entries.push_back(entry);
    return entries;
}

// Looks at the entries behind the first available one of a group too, so it can find one that
// GetAvailableStoreEntriesForCatalog doesn't list. The test runs only on entries that are for
// sale, hence never on null.
bool StoreUtility::AnyAvailableEntry(const StoreCatalogData* storeCatalog, const UserAccount& account,
                                     const std::function<bool(const StoreEntryData&)>& test) {
    if (!storeCatalog)
        return false;
    for (const StoreEntryGroup& group : storeCatalog->_storeEntryGroups)
        for (const StoreEntryData* entry : group._storeEntries)
            if (IsBundleAvailableForPurchase(entry, &account, true) && test(*entry))
                return true;
    return false;
}

// A _useIAP entry is paid for with real money, so a _cost of 0 doesn't make it free.
bool StoreUtility::GivesAway(const StoreCatalogData* storeCatalog, const UserAccount& account) {
    return AnyAvailableEntry(storeCatalog, account,
                             [](const StoreEntryData& entry) { return !entry._useIAP && entry._cost._amount == 0; });
}

bool StoreUtility::HasFirstPurchaseOffer(const UserAccount& account) {
    auto& offers = Records().Get<StoreGlobalsData>()->_firstPurchaseEventEntryList;
    return std::ranges::any_of(offers, [&](const StoreEntryData* entry) {
        // Availability comes first, as it turns down a null entry before its cost is read.
        return IsBundleAvailableForPurchase(entry, &account, true) && CostUtility::CanAfford(account, entry->_cost);
    });
}

// The two _showIf flags can hide an entry before anything else is asked. With a limit of 1, one
// purchase and _showIfOverPurchaseLimit set, the entry gets past them, fails as a purchase and is
// then judged by the checks further down, which leave the limit out.
bool StoreUtility::ShouldShowStoreCard(const StoreEntryData* entry, const UserAccount& account) {
    if (!entry)
        return false;
    if (!entry->_showIfCantAfford && !CostUtility::CanAfford(account, entry->_cost))
        return false;
    if (!entry->_showIfOverPurchaseLimit && IsSoldOut(entry, &account))
        return false;
    if (IsBundleAvailableForPurchase(entry, &account, true))
        return true;

    // What only its purchase limit stops is listed as sold out.
    if (account.AccountProgress->AccountLevel < entry->_accountLevelRequirement || entry->_useIAP)
        return false;
    // Entries tied to an active event, an active challenge or an owned character are never listed
    // as sold out, even while that condition holds.
    if (!entry->_showIfEventActive._guid.empty() || !entry->_showIfChallengeActive._guid.empty() ||
        !entry->_hideIfCharacterNotOwned._guid.empty())
        return false;
    if (entry->_onlyAvailableIfInAlliance && !MayTradeAsMember(account))
        return false;
    return HasUnlocked(&account, entry->_unlock) && IsBundleTimeActive(entry, &account);
}

// Gives 0 without an account or its progress, so callers may pass a null account, but not a null
// entry.
int StoreUtility::BundlePurchaseAmount(const StoreEntryData* storeEntry, const UserAccount* account) {
    return account && account->AccountProgress ? account->AccountProgress->StorePacksPurchased.Get(storeEntry->_guid) : 0;
}

// Both ends of the window belong to it. The clock is read once, so that both comparisons see the
// same moment. Without an account only Forever entries are active, since a window may depend on
// the player.
bool StoreUtility::IsBundleTimeActive(const StoreEntryData* storeEntry, const UserAccount* account) {
    if (storeEntry->_scheduleType == ScheduleType::Forever)
        return true;
    DateTime now = UnixTimeUtility::NowDateTime();
    return account && StoreEntryStartTime(storeEntry, *account) <= now && now <= StoreEntryEndTime(storeEntry, *account);
}

// Judges by the one piece of loot that GetWorstLootOfType picks: if ReplaceGuaranteedGear comes
// back empty for it, the gear is unmatched. A box without guaranteed gear gives false.
bool StoreUtility::BundleContainsUnmatchedGear(const StoreEntryData* storeEntry, const UserAccount& account) {
    auto gear = LootUtility::GetWorstLootOfType(storeEntry->_lootBox, LootType::GuaranteedGear);
    return gear && gear->_lootType == LootType::GuaranteedGear && LootUtility::ReplaceGuaranteedGear(account, *gear).empty();
}

// MaxValue stands for "never starts" and MinValue for "has always been running".
// IsBundleTimeActive and StoreEntryEndTime rely on both.
DateTime StoreUtility::StoreEntryStartTime(const StoreEntryData* storeEntry, const UserAccount& account) {
    switch (storeEntry->_scheduleType) {
    case ScheduleType::Date: return storeEntry->StartDateTime();
    // The window is the player's own: it starts at the time noted in his account for this entry.
    // Until one is noted, the entry hasn't started.
    case ScheduleType::Immediate: {
        const double* start = account.AccountProgress->StorePacksStartDate.Find(storeEntry->_guid);
        return start ? UnixTimeUtility::FromUnixTime(*start) : DateTime::MaxValue;
    }
    case ScheduleType::Forever: return DateTime::MinValue;
    default: return DateTime::MaxValue;
    }
}

// A fixed end date goes before everything else. Otherwise the end is the start plus
// _durationHours: a start at 10:00 with 48 hours ends at 10:00 two days later.
DateTime StoreUtility::StoreEntryEndTime(const StoreEntryData* storeEntry, const UserAccount& account) {
    if (storeEntry->_scheduleEndType == ScheduleEndType::Date)
        return UnixTimeUtility::FromUnixTime(storeEntry->_endDate);
    // Must come before the sum below: a Forever entry starts at MinValue, and hours added to that
    // would give an end long past.
    if (storeEntry->_scheduleType == ScheduleType::Forever)
        return DateTime::MaxValue;
    DateTime start = StoreEntryStartTime(storeEntry, account);
    // An entry that never starts gets an end before its start, so its window is empty and no hours
    // are added to MaxValue.
    return start == DateTime::MaxValue ? DateTime::MinValue : start.AddHours(storeEntry->_durationHours);
}

// Counts from the current day or the start of the current month, not from a purchase. On 17 March
// a Monthly limit gives 1 April, and a Daily one gives the coming midnight. Other cadences than
// those listed give no time.
std::optional<DateTime> StoreUtility::GetStoreEntryNextRefreshTime(const StoreEntryData* storeEntry) {
    DateTime now = UnixTimeUtility::NowDateTime();
    DateTime month = DateTimeExtensions::StartOfMonth(now);
    switch (storeEntry->_resetPurchaseLimit) {
    case ScheduleCadence::Daily: return now.Date().AddDays(1);
    case ScheduleCadence::Weekly: return DateTimeExtensions::EndOfWeek(now, DayOfWeek::Monday);
    case ScheduleCadence::Monthly: return month.AddMonths(1);
    case ScheduleCadence::EveryTwoMonths: return month.AddMonths(2);
    case ScheduleCadence::EveryThreeMonths: return month.AddMonths(3);
    default: return {};
    }
}

// The pointer leads into the event's or the globals' record and isn't the caller's to free.
// eventId matters for Event alone; an id without a record gives null, as does a type that isn't
// listed.
const RotatingStoreData* StoreUtility::GetStoreData(RotatingStoreType storeType, const std::string& eventId) {
    if (storeType == RotatingStoreType::Event) {
        auto* event = Records().Get<ScheduledEventData>(eventId);
        return event ? &event->_rotatingEventStore : nullptr;
    }
    auto* stores = Records().Get<StoreGlobalsData>();
    switch (storeType) {
    case RotatingStoreType::ItemShop: return &stores->_rotatingItemShop;
    case RotatingStoreType::ShardShop: return &stores->_recruitTavern;
    case RotatingStoreType::AllianceShop: return &stores->_rotatingAllianceShop;
    case RotatingStoreType::ExtraShardShop: return &stores->_rotatingExtraShardShop;
    case RotatingStoreType::PvPArenaShop: return &stores->_rotatingPvPArenaShop;
    default: return nullptr;
    }
}

// The feature comes first, then an optional threshold. If both a currency and an energy are named,
// only the currency is looked at. With _amountToCheck at 100, holding 100 passes and 99 doesn't.
static bool Applies(const RotatingStoreSetData& set, const UserAccount& account) {
    if (!HasUnlocked(&account, set._requiredFeatureUnlock))
        return false;
    if (set._amountToCheck <= 0)
        return true;
    if (!set._currencyToCheck._guid.empty())
        return account.Currencies->Items.Get(set._currencyToCheck._guid) >= set._amountToCheck;
    // An amount with neither currency nor energy to hold it against is no condition.
    if (set._energyToCheck._guid.empty())
        return true;
    // An energy that the account has no entry for fails the check. The amount is the simulated
    // one, not a stored number read directly.
    const UserEnergy* energy = account.Energies->UserEnergies.Find(set._energyToCheck._guid);
    return energy && EnergyUtils::GetEnergyAmountSimulated(*energy, account, Records()) >= set._amountToCheck;
}

// Later sets win, so _stores must run from the lowest to the highest. The loop tests i before
// lowering it, which keeps the unsigned index from wrapping: with three sets it visits 2, 1, 0,
// and with none it ends at once.
RotatingStoreSetData* StoreUtility::GetHighestUnlockedStore(const UserAccount& account, const RotatingStoreData& store) {
    for (size_t i = store._stores.size(); i-- > 0;)
        if (RotatingStoreSetData* set = store._stores[i]; set && Applies(*set, account))
            return set;
    return nullptr;
}

// The pointer leads into the account. For Event it is null unless an active event has this id; the
// other types ignore eventId.
const StoreInventory* StoreUtility::GetStoreInventory(const UserAccount& account, const RotatingStoreData& store,
                                                      const std::string& eventId) {
    switch (store._storeType) {
    case RotatingStoreType::ItemShop: return &account.StoreInfo->ItemShop;
    case RotatingStoreType::ShardShop: return &account.StoreInfo->RecruitShop;
    case RotatingStoreType::AllianceShop: return &account.StoreInfo->AllianceShop;
    case RotatingStoreType::ExtraShardShop: return &account.StoreInfo->ExtraShardShop;
    case RotatingStoreType::PvPArenaShop: return &account.StoreInfo->PvPArenaShop;
    case RotatingStoreType::Event:
        for (auto& event : account.EventInfo->ActiveEvents)
            if (event->EventId == eventId)
                return &event->RotatingEventStoreInventory;
    }
    return nullptr;
}

/// What must be there, or the caller has asked for a store that the player can't have.
static const StoreInventory& InventoryOf(const UserAccount& account, const RotatingStoreData& store, const std::string& eventId) {
    if (auto* inventory = StoreUtility::GetStoreInventory(account, store, eventId))
        return *inventory;
    throw std::out_of_range("The account has no such store");
}

// Seconds left until lastTime + rate, and 0 once that has passed. With a last time of 1000 and a
// rate of 600, the result is 100 at 1500 and 0 at 1700. The sum is made in double, so it can't
// overflow an int.
static int TimeUntil(int lastTime, int rate) {
    return RoundToInt(std::max(0.0, double(lastTime) + rate - UnixTimeUtility::Now()));
}

int StoreUtility::TimeUntilNextStoreRefresh(const UserAccount& account, const RotatingStoreData& storeData,
                                            const std::string& eventId) {
    return TimeUntil(InventoryOf(account, storeData, eventId).LastRefreshTime, storeData._rotatingStoreRefreshRate);
}

// Without a rate of its own, the inventory follows the refresh of the store as a whole.
int StoreUtility::TimeUntilNextStoreInventoryRefresh(const UserAccount& account, const RotatingStoreData& storeData,
                                                     const std::string& eventId) {
    if (storeData._rotatingStoreInventoryRefreshRate <= 0)
        return TimeUntilNextStoreRefresh(account, storeData, eventId);
    return TimeUntil(InventoryOf(account, storeData, eventId).LastInventoryRefreshTime,
                     storeData._rotatingStoreInventoryRefreshRate);
}

static bool IsPurchased(const Shared<RotatingStoreItem>& item) { return item->Purchased; }

// Without a cost table there is no price to ask, so that rules out a refresh too.
// GetCostForStoreRefresh doesn't make this check itself.
bool StoreUtility::CanBeRefreshed(const RotatingStoreData& store) {
    return !store._noStoreRefreshAllowed && !store._rotatingStoreRefreshCosts._costs.empty();
}

// Gives nothing if no set is open to the player, which is different from a cost of 0.
std::optional<CostData> StoreUtility::GetCostForStoreRefresh(const UserAccount& account, const RotatingStoreData& store,
                                                             const std::string& eventId) {
    const RotatingStoreSetData* set = GetHighestUnlockedStore(account, store);
    if (!set)
        return {};
    const StoreInventory* inventory = GetStoreInventory(account, store, eventId);
    // Once everything is bought, such a set refreshes for 0 in soft currency. An inventory without
    // items counts as all bought, because all_of holds for an empty list.
    if (set->_autoRefreshWhenAllPurchased && inventory && std::ranges::all_of(inventory->StoreItems, IsPurchased))
        return CostData(Records().Globals()->_softCurrency, 0);
    // The price goes by the number of refreshes so far; without an inventory it is that of the
    // first.
    return store._rotatingStoreRefreshCosts.At(inventory ? inventory->RefreshCount : 0);
}

// For callers that need a set to look up a slot in: it throws where GetHighestUnlockedStore gives
// null.
static const RotatingStoreSetData& SetOf(const UserAccount& account, const RotatingStoreData& store) {
    if (auto* set = StoreUtility::GetHighestUnlockedStore(account, store))
        return *set;
    throw std::out_of_range("No set of the store is open to the player");
}

// The index belongs to the highest set open right now, so it may mean another query once a higher
// one opens. eventId isn't used.
const StoreItemQuery& StoreUtility::GetStoreItemQuery(const UserAccount& account, const RotatingStoreData& store, int itemIndex,
                                                      const std::string&) {
    return SetOf(account, store)._storeItems.at(size_t(itemIndex));
}

// The cast gives null if the loot has no record or one of another type, and the item is then worth
// 0.
template <class Item> static int ValueAs(const LootData& item) {
    auto* record = dynamic_cast<const Item*>(item._data.Data());
    return record ? record->_softCurrencyValue : 0;
}

/// Of one piece, in soft currency.
static int64_t ValueOf(const LootData& item) {
    switch (item._lootType) {
    case LootType::Character: return Records().Get<StoreGlobalsData>()->_characterShardSoftCurrencyValue;
    case LootType::Equipment: return ValueAs<EquipmentData>(item);
    case LootType::CraftItem: return ValueAs<CraftItemData>(item);
    case LootType::Mod: return ValueAs<ModData>(item);
    // Other loot is worth 0, so its slot costs 0 unless _fixedCost or _overrideCostData sets a
    // price.
    default: return 0;
    }
}

// Three prices are tried in turn: the slot's fixed cost, the set's override table, then the value
// of the listed item. A fixed cost returns before the inventory is asked for, so it needs none.
CostData StoreUtility::GetCostForStoreItem(const UserAccount& account, const RotatingStoreData& store, int itemIndex,
                                           const std::string& eventId) {
    const RotatingStoreSetData& set = SetOf(account, store);
    const StoreItemQuery& query = set._storeItems.at(size_t(itemIndex));
    if (query._fixedCost._amount > 0)
        return query._fixedCost;
    const StoreInventory& inventory = InventoryOf(account, store, eventId);
    // The price depends on how many items are bought, not on the slot: after two purchases the
    // remaining slots without a fixed cost are all priced by At(2).
    if (!set._overrideCostData._costs.empty())
        return set._overrideCostData.At(int(std::ranges::count_if(inventory.StoreItems, IsPurchased)));

    // Matched by ItemIndex, since an item's place in the list need not be its slot number.
    auto item = std::ranges::find_if(inventory.StoreItems, [&](auto& listed) { return listed->ItemIndex == itemIndex; });
    if (item == inventory.StoreItems.end())
        throw std::out_of_range("The store has nothing in slot " + std::to_string(itemIndex));
    const GlobalsData* globals = Records().Globals();
    // The slot's own currency goes first, then hard currency if asked for, else soft.
    CurrencyData* currency = !query.CustomBaseCurrency._guid.empty() ? query.CustomBaseCurrency
                             : query.HardCurrency                    ? globals->_hardCurrency
                                                                     : globals->_softCurrency;
    if (!currency)
        throw std::out_of_range("The slot's currency has no record");
    // ValueOf gives 64 bits, so 50,000 times 100,000 doesn't overflow here. The total is then
    // divided by what one unit of the currency is worth in soft currency: 5 pieces at 30 make 150,
    // which at a conversion of 2 costs 75.
    float value = float(ValueOf((*item)->Item) * (*item)->Item._amount);
    return {currency, ToInt(double(1.0f / float(currency->_softCurrencyConversion) * value))};
}
