#pragma once
#include "model/store/RotatingStoreData.h"
#include "model/store/RotatingStoreSetData.h"
#include "model/store/StoreCatalogData.h"
#include "model/store/StoreEntryData.h"
#include "model/time/DateTime.h"

struct StoreInventory;
struct UserAccount;

/// Which bundles are sold, when rotating stores are filled anew, and what that and their slots cost.
struct StoreUtility {
    static StoreEntryData* GetFirstAvailableBundle(const StoreEntryGroup& storeEntryGroup, const UserAccount* account,
                                                   bool autoBuyAllowedOnly);
    /// Without an account, what only an account can tell is left out.
    static bool IsBundleAvailableForPurchase(const StoreEntryData* storeEntry, const UserAccount* account,
                                             bool checkScheduledTime);
    static std::vector<StoreEntryData*> GetAvailableStoreEntriesForCatalog(const StoreCatalogData* storeCatalog,
                                                                           const UserAccount* account);
    /// Of all its groups' entries that are sold right now, does one pass the test?
    static bool AnyAvailableEntry(const StoreCatalogData* storeCatalog, const UserAccount& account,
                                  const std::function<bool(const StoreEntryData&)>& test);
    /// Is anything in it free right now?
    static bool GivesAway(const StoreCatalogData* storeCatalog, const UserAccount& account);
    /// Can the player pay one of the offers for who has never bought anything?
    static bool HasFirstPurchaseOffer(const UserAccount& account);
    /// Is it listed in a shop, be it as sold out?
    static bool ShouldShowStoreCard(const StoreEntryData* entry, const UserAccount& account);
    static int BundlePurchaseAmount(const StoreEntryData* storeEntry, const UserAccount* account);
    static bool IsBundleTimeActive(const StoreEntryData* storeEntry, const UserAccount* account);
    /// Does it give gear that none of the player's characters can use?
    static bool BundleContainsUnmatchedGear(const StoreEntryData* storeEntry, const UserAccount& account);
    static DateTime StoreEntryStartTime(const StoreEntryData* storeEntry, const UserAccount& account);
    static DateTime StoreEntryEndTime(const StoreEntryData* storeEntry, const UserAccount& account);
    /// When its purchases count from 0 again.
    static std::optional<DateTime> GetStoreEntryNextRefreshTime(const StoreEntryData* storeEntry);

    // `eventId` is that of the event whose store is meant.
    static const RotatingStoreData* GetStoreData(RotatingStoreType storeType, const std::string& eventId = {});
    static RotatingStoreSetData* GetHighestUnlockedStore(const UserAccount& account, const RotatingStoreData& store);
    static const StoreInventory* GetStoreInventory(const UserAccount& account, const RotatingStoreData& store,
                                                   const std::string& eventId = {});
    /// In seconds.
    static int TimeUntilNextStoreRefresh(const UserAccount& account, const RotatingStoreData& storeData,
                                         const std::string& eventId = {});
    static int TimeUntilNextStoreInventoryRefresh(const UserAccount& account, const RotatingStoreData& storeData,
                                                  const std::string& eventId = {});
    /// Whether the player may pay for other wares before their time.
    static bool CanBeRefreshed(const RotatingStoreData& store);
    static std::optional<CostData> GetCostForStoreRefresh(const UserAccount& account, const RotatingStoreData& store,
                                                          const std::string& eventId = {});
    static const StoreItemQuery& GetStoreItemQuery(const UserAccount& account, const RotatingStoreData& store, int itemIndex,
                                                   const std::string& eventId = {});
    static CostData GetCostForStoreItem(const UserAccount& account, const RotatingStoreData& store, int itemIndex,
                                        const std::string& eventId = {});
};
