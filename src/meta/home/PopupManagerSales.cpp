#include "account/PlayerAccount.h"
#include "account/PrefsWrapper.h"
#include "engine/base/FlagGuard.h"
#include "meta/home/PopupManager.h"
#include "model/data/Records.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "store/IAPPurchasingManager.h"
#include "store/shop/SalePanel.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/Reopen.h"

/// Bundles that may pop up and can be had now: those of running events first.
static std::vector<StoreEntryData*> FindSales() {
    std::vector<const StoreCatalogData*> catalogs;
    for (const ScheduledEventData* event : ClientScheduledEventUtility::RunningEvents())
        catalogs.push_back(event->_eventBundleStoreReference);
    auto* stores = Records().Get<StoreGlobalsData>();
    catalogs.insert(catalogs.end(), stores->_specialsStoreTabs.begin(), stores->_specialsStoreTabs.end());
    catalogs.insert(catalogs.end(), stores->_currenciesStoreTabs.begin(), stores->_currenciesStoreTabs.end());

    std::vector<StoreEntryData*> sales;
    for (const StoreCatalogData* catalog : catalogs)
        if (catalog)
            for (const StoreEntryGroup& group : catalog->_storeEntryGroups)
                for (StoreEntryData* entry : group._storeEntries)
                    if (entry && entry->_showSale && StoreUtility::IsBundleAvailableForPurchase(entry, &PlayerAccount(), true))
                        sales.push_back(entry);
    return sales;
}

bool PopupManager::CheckSales() {
    if (_isSaleComing)
        return true;
    for (StoreEntryData* entry : FindSales()) {
        const StoredDate* viewed = _accountManager->UserPrefs()->SalesViewed.Find(entry->_guid);
        if (!viewed) {
            if (!_saleShown || entry->_forceShowSaleWhenUnlocked)
                ShowSale(entry);
            return true;
        }
        if (_saleShown)
            return false;
        if (UnixTimeUtility::NowDateTime().Date().AddDays(-std::max(entry->_everyNumDays, 1)) > *viewed) {
            ShowSale(entry);
            return true;
        }
    }
    return false;
}

void PopupManager::ShowSale(StoreEntryData* storeEntry) {
    _saleShown = true;
    StartRoutine(ShowSaleWhenPossible(storeEntry));
}

/// The platform's store may take its time, and the player be elsewhere by then.
Task<> PopupManager::ShowSaleWhenPossible(StoreEntryData* storeEntry) {
    FlagGuard coming(_isSaleComing);
    while ((storeEntry->_useIAP && !ServiceLocator::Get<IAPPurchasingManager>()->Initialized()) || !MayPopUp())
        co_await NextFrame();
    if (!StoreUtility::IsBundleAvailableForPurchase(storeEntry, &PlayerAccount(), true))
        co_return;
    Reopen<SalePanel>()->Init(storeEntry);
    _accountManager->SaveSaleViewed(*storeEntry);
}
