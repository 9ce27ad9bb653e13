/*
 * Fills a panel with one bundle, reports its showing to analytics, and closes on either of two
 * buttons. The card's own signal closes it as well, be it for a purchase, a countdown that has run
 * out or a bundle no longer available.
 */
#include "store/shop/SalePanel.h"
#include "model/store/StoreEntryData.h"
#include "net/HttpManager.h"
#include "services/AnalyticsManager.h"
#include "services/ServiceLocator.h"
#include "store/shop/StoreCard.h"

FIELDS(SalePanel, _storeCard, _close, _backClose)

void SalePanel::Init() {
    Panel::Init();
    _close->OnClick.AddListener(this, &SalePanel::ClosePanel);
    _backClose->OnClick.AddListener(this, &SalePanel::ClosePanel);
}

void SalePanel::Init(StoreEntryData* storeEntry) {
    _storeCard->Initialize(storeEntry);
    _storeCard->OnPurchaseComplete.AddListener(this, &SalePanel::ClosePanel);
    auto properties = _networkManager->CreateAnalyticsBaseProperties();
    properties["BundleId"] = storeEntry->_guid;
    ServiceLocator::Get<AnalyticsManager>()->TrackEvent("ShowBundleEvent", properties);
}
