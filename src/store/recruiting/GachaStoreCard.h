#pragma once
#include "store/shop/StoreCard.h"

/// A notice in the recruit hall: a bundle that brings heroes. Its panel buys it.
class GachaStoreCard : public StoreCard {
    OBJECT(GachaStoreCard, StoreCard)
public:
    Signal<> OnBundleExpired;
    Signal<StoreEntryData*> OnPurchase;

    void Initialize(StoreEntryData* storeEntry);
    void OnRetrievedFromPool() override;

protected:
    std::optional<DateTime> CountsDownTo() const override;
    void OnExpired() override { OnBundleExpired.Invoke(); }
    void OnPurchaseButton() override { OnPurchase.Invoke(StoreEntry()); }
    void OnDetailsButton() override;

private:
    Optional<Object> _ownedGroup;
    Optional<Text> _ownedText;
};
