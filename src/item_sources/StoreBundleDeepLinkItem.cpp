/*
 * Shows a bundle with its title, its shop and a countdown, and leads to it in the store or the
 * recruit hall. Init works out the end time once; the text is then renewed each frame from that
 * value, and CompareTo sorts by it.
 */
#include "item_sources/StoreBundleDeepLinkItem.h"
#include "account/PlayerAccount.h"
#include "model/data/Records.h"
#include "model/store/StoreCatalogData.h"
#include "model/store/StoreEntryData.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "ui/Screens.h"
#include "ui/UIUtility.h"

FIELDS(StoreBundleDeepLinkItem, _linkTitle, _shopName, _expirationText)

bool StoreBundleDeepLinkItem::IsRecruit(const StoreCatalogData* catalog) {
    return Holds(Records().Get<StoreGlobalsData>()->_gachaStoreTabs, catalog);
}

void StoreBundleDeepLinkItem::Init(const StoreCatalogData* catalog, const StoreEntryData* storeEntry) {
    _catalog = catalog;
    _storeEntry = storeEntry;
    if (storeEntry->_scheduleType != ScheduleType::Forever)
        ExpirationTime = UnixTimeUtility::ToUnixTime(StoreUtility::StoreEntryEndTime(storeEntry, PlayerAccount()));
    _shopName->SetText(IsRecruit(catalog) ? "Recruit" : catalog->_displayName);
    _linkTitle->SetText(storeEntry->_title);
    ShowExpiration();
}

void StoreBundleDeepLinkItem::ShowExpiration() {
    // Without an end time, or once it has passed, nothing is left and the text is blank. An end at
    // 1000 with the clock at 940 leaves 60.
    const double left = ExpirationTime ? *ExpirationTime - UnixTimeUtility::Now() : 0;
    _expirationText->SetText(left > 0 ? "Expires in: " + UIUtility::FormatTimeSpan(left) : "");
}

std::partial_ordering StoreBundleDeepLinkItem::CompareTo(const DeepLinkItem& other) const {
    auto* bundle = dynamic_cast<const StoreBundleDeepLinkItem*>(&other);
    if (!bundle)
        return DeepLinkItem::CompareTo(other);
    // No end time counts as infinity, so ends of 500, none and 200 sort as 200, 500, none.
    return ExpirationTime.value_or(HUGE_VAL) <=> bundle->ExpirationTime.value_or(HUGE_VAL);
}

void StoreBundleDeepLinkItem::OnGoButton() {
    if (!IsRecruit(_catalog))
        return Screens::StoreEntry(_storeEntry);
    // If the player isn't at home when the callback runs, nothing opens.
    Follow([this] {
        if (IsAtHome())
            Screens::RecruitEntry(_storeEntry);
    });
}
