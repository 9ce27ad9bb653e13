/*
 * Sells the bundles of the store catalogues and keeps count of them in AccountProgress.
 * PurchaseStoreEntry takes one of two ways: an entry with _useIAP goes to Deliver, which checks
 * the receipt and the store_transaction table, and anything else must be on sale and is paid from
 * the account. Both ways end in GrantBundle, so a purchase counts the same either way.
 */
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/events/ScheduledEventData.h"
#include "model/loot/LootUtility.h"
#include "model/net/StoreRequests.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "model/store/TransactionHistory.h"
#include "model/time/UnixTimeUtility.h"
#include "server/GameServer.h"
#include "server/Rewards.h"
#include "server/Stores.h"

/// Which of its periods a time lies in, counted from some beginning.
static int PeriodOf(ScheduleCadence cadence, DateTime time) {
    // Months are counted through: March 2031 is 2031 * 12 + 2 = 24374, which divided by 3 gives
    // 8124 as for January, while April gives 8125.
    const int day = int(std::floor(UnixTimeUtility::ToUnixTime(time) / 86'400)), month = time.Year() * 12 + time.Month() - 1;
    switch (cadence) {
    case ScheduleCadence::Daily: return day;
    // Sunday, day 3, gives 6 / 7 = 0 and Monday, day 4, gives 7 / 7 = 1.
    case ScheduleCadence::Weekly: return (day + 3) / 7;  // from Monday on; day 0 was a Thursday
    case ScheduleCadence::Monthly: return month;
    case ScheduleCadence::EveryTwoMonths: return month / 2;
    case ScheduleCadence::EveryThreeMonths: return month / 3;
    // Any other cadence stays in period 0, so RenewPurchaseLimits never drops its count.
    default: return 0;
    }
}

void RenewPurchaseLimits(Caller& player) {
    AccountProgressInfo& progress = player.Account.AccountProgress.Edit();
    const DateTime last = UnixTimeUtility::FromUnixTime(progress.LastStorePackRefreshTime), now = UnixTimeUtility::NowDateTime();
    // Periods are compared, not hours gone by: a weekly limit used up on Sunday evening is free
    // again on Monday morning.
    for (const StoreEntryData* entry : AllRecords<StoreEntryData>())
        if (PeriodOf(entry->_resetPurchaseLimit, last) != PeriodOf(entry->_resetPurchaseLimit, now))
            progress.StorePacksPurchased.Remove(entry->_guid);
    // Moved on even if nothing was removed; otherwise the next call would find the old period
    // again and drop purchases made since.
    progress.LastStorePackRefreshTime = UnixTimeUtility::Now();
}

void StartOffers(Caller& player) {
    // An entry with a start date is left alone, so its time can't begin anew. Edit is called only
    // when there is a date to write.
    for (const StoreEntryData* entry : AllRecords<StoreEntryData>())
        if (entry->_scheduleType == ScheduleType::Immediate &&
            !player.Account.AccountProgress->StorePacksStartDate.Contains(entry->_guid) &&
            StoreUtility::IsBundleAvailableForPurchase(entry, &player.Account, false))
            player.Account.AccountProgress.Edit().StorePacksStartDate[entry->_guid] = UnixTimeUtility::Now();
}

static bool Lists(const StoreCatalogData* catalog, const StoreEntryData& entry) {
    // A null catalogue lists nothing.
    return catalog && std::ranges::any_of(catalog->_storeEntryGroups, [&](const StoreEntryGroup& group) {
               return std::ranges::any_of(group._storeEntries, [&](auto& listed) { return listed._guid == entry._guid; });
           });
}

static bool AnyLists(const std::vector<StoreCatalogDataReference>& catalogs, const StoreEntryData& entry) {
    return std::ranges::any_of(catalogs, [&](const StoreCatalogData* catalog) { return Lists(catalog, entry); });
}

static bool IsRecruiting(const StoreEntryData& entry) {
    return AnyLists(Records().Get<StoreGlobalsData>()->_gachaStoreTabs, entry);
}

/// Not every bundle that there is can be had: some catalogue must list it.
static bool IsSold(const StoreEntryData& entry, const UserAccount& account) {
    auto* stores = Records().Get<StoreGlobalsData>();
    return IsRecruiting(entry) || AnyLists(stores->_currenciesStoreTabs, entry) || AnyLists(stores->_specialsStoreTabs, entry) ||
           std::ranges::any_of(account.EventInfo->ActiveEvents, [&](const Shared<UserEvent>& active) {
               // Through an event, a bundle is for sale only while the account has that event
               // active and its record exists.
               auto* event = RecordNamedBy<ScheduledEventData>(active->EventId);
               return event && Lists(event->_eventBundleStoreReference, entry);
           });
}

/// They are spent at once, on what counts as looking for heroes.
static bool BuysScrolls(const StoreEntryData& entry) {
    return entry._rewardDisplayType == RewardDisplayType::SilentAutoConsumeGachaScrolls ||
           entry._rewardDisplayType == RewardDisplayType::RewardsScreenAndAutoConsumeGachaScrolls;
}

static std::vector<LootData> GrantBundle(Caller& player, const StoreEntryData& entry) {
    // Counted before the box is opened, for both ways of paying; a first purchase makes the entry
    // and leaves it at 1.
    player.Account.AccountProgress.Edit().StorePacksPurchased[entry._guid]++;
    if (entry._achievementCurrencySpoofedAmount > 0)
        player.Did({AchievementCalculationType::SpendCurrency, entry._achievementCurrencySpoofedAmount,
                    entry._achievementCurrencySpoofed._guid});
    // Scroll bundles are left out here even if a recruiting tab lists them.
    if (IsRecruiting(entry) && !BuysScrolls(entry))
        player.Did({AchievementCalculationType::RecruitShopPurchases});
    return Grant(player, LootUtility::OpenLootBox(entry._lootBox, player.Account));
}

/// Who has paid gets it, whatever the rules say by now. The same transaction again gets the same answer and gives nothing, so
/// that the client can finish it.
static std::vector<LootData> Deliver(GameServer& server, Caller& player, const StoreEntryData& entry,
                                     const PurchaseStoreEntryRequest& request) {
    // A server that takes money asks the platform's store here.
    Require(!request.TransactionId.empty() &&
                request.IAPReceipt == Format("local:{0}:{1}", entry._iapIdentifier, request.TransactionId),
            402, "That wasn't paid for");
    // Looked up before anything is granted: a known id answers with the stored loot, without
    // another count or achievement, and is refused if another account had it.
    auto known = server.Data.Run("SELECT account, data FROM store_transaction WHERE id = ?", {request.TransactionId});
    if (!known.empty()) {
        Require(known[0][0] == player.Account.Id, GRANTED_TO_ANOTHER, "Another guild has had that");
        return FromJson<TransactionHistory>(known[0][1]).LootGiven;
    }
    TransactionHistory transaction;
    transaction.Id = request.TransactionId;
    transaction.AccountId = player.Account.Id;
    transaction.TransactionState = TransactionState::Completed;
    transaction.StoreEntryId = entry._guid;
    transaction.Receipt = request.IAPReceipt;
    transaction.LootGiven = GrantBundle(player, entry);
    // Written after the grant, because the row must hold what Grant really gave for a repeat to
    // answer the same.
    server.Data.Run("INSERT INTO store_transaction VALUES (?, ?, ?)",
                    {transaction.Id, transaction.AccountId, ToJson(transaction)});
    return transaction.LootGiven;
}

static PurchaseStoreEntryResponse PurchaseStoreEntry(GameServer& server, Caller& player,
                                                     const PurchaseStoreEntryRequest& request) {
    const StoreEntryData& entry = RequireRecord<StoreEntryData>(request.StoreEntry._guid, "offer");
    PurchaseStoreEntryResponse response;
    // Leaves before IsSold, the availability check and Pay, none of which apply to what was paid
    // for outside the account.
    if (entry._useIAP) {
        response.Loot = Deliver(server, player, entry, request);
        return response;
    }
    Require(IsSold(entry, player.Account) && StoreUtility::IsBundleAvailableForPurchase(&entry, &player.Account, true), 403,
            "That isn't for sale now");
    player.Pay(entry._cost);
    response.Loot = GrantBundle(player, entry);
    return response;
}

static DebugStorePurchaseLimitResetResponse ForgetPurchases(GameServer& server, Caller& player,
                                                            const DebugStorePurchaseLimitResetRequest&) {
    server.RequireDeveloper();
    player.Account.AccountProgress.Edit().StorePacksPurchased.clear();
    return {};
}

void AddStoreCalls(GameServer& server) {
    // The table must be there before the first purchase, since Deliver reads it.
    server.Data.Run("CREATE TABLE IF NOT EXISTS store_transaction (id TEXT PRIMARY KEY, account TEXT, data TEXT) WITHOUT ROWID");
    server.On(PURCHASE_STORE_ENTRY, std::bind_front(PurchaseStoreEntry, std::ref(server)));
    server.On(RESET_STORE_PURCHASE_LIMITS, std::bind_front(ForgetPurchases, std::ref(server)));
}
