/*
 * A row for one bundle that ranks itself among other bundles by the time it ends.
 */
#pragma once
#include "item_sources/DeepLinkItem.h"

struct StoreCatalogData;
struct StoreEntryData;

/// A bundle of the store or of the recruit hall.
class StoreBundleDeepLinkItem : public DeepLinkItem {
    OBJECT(StoreBundleDeepLinkItem, DeepLinkItem)
public:
    // In Unix time; empty for a bundle whose schedule is Forever.
    std::optional<double> ExpirationTime;

    static bool IsRecruit(const StoreCatalogData* catalog);
    void Init(const StoreCatalogData* catalog, const StoreEntryData* storeEntry);
    int SortOrder() const override { return 0; }
    std::partial_ordering CompareTo(const DeepLinkItem& other) const override;

protected:
    void OnFrame() override { ShowExpiration(); }
    void OnGoButton() override;

private:
    void ShowExpiration();

    Ref<Text> _linkTitle, _shopName, _expirationText;

    // Null until Init, which keeps bare pointers, so both records have to outlive the row.
    const StoreEntryData* _storeEntry = nullptr;
    const StoreCatalogData* _catalog = nullptr;
};
