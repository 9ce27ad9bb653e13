#pragma once
#include "assets/IPoolable.h"
#include "engine/canvas/Controls.h"
#include "model/store/StoreEntryData.h"
#include "model/time/DateTime.h"

class FirstTimePurchaseBadge;
class QLVPurchaseButton;
class StoreCardStepupElement;

/// One bundle, and all that leads to having it.
class StoreCard : public Component, public IPoolable {
    OBJECT(StoreCard, Component)
public:
    Signal<> OnPurchaseComplete;  // also when its countdown has run out

    void Initialize(StoreEntryData* storeEntry);
    StoreEntryData* StoreEntry() const { return _storeEntry; }

    void OnRetrievedFromPool() override { OnPurchaseComplete = {}; }
    void OnReleasedToPool() override;

protected:
    void OnFrame() override;
    virtual std::optional<DateTime> CountsDownTo() const;
    virtual void OnExpired();
    virtual void OnPurchaseButton();
    virtual void OnDetailsButton();

    Ref<QLVPurchaseButton> PurchaseButton;

private:
    void ShowPrice(bool available);
    void ShowSteps();
    void StartCountdown();
    void ShowCountdown();
    void UpdateLimit();

    void TryPurchase(StoreEntryData* entry);
    Task<> PurcahseStoreEntryAsync(StoreEntryData* entry);

    Ref<Image> Icon;
    Ref<Text> Title, Description;
    Ref<Object> _hotBanner, _bestValueBanner, _promoBanner;
    Ref<Text> _promoBannerText;
    Optional<Button> _detailsButton;
    Optional<Object> _resetTimerGroup, _limitGroup, _badge;
    Optional<Text> _resetTimerText, _limitText;
    Optional<FirstTimePurchaseBadge> _firstTimePurchaseBadge;
    std::vector<Ref<StoreCardStepupElement>> _stepupList;
    Optional<Widget> _ground;
    OrderedMap<StoreEntryCategory, Color> _grounds;  // its colour for what is sold

    StoreEntryData* _storeEntry = nullptr;  // nothing while it lies in the pool
    std::optional<DateTime> _resetTime;     // while it counts down
    bool _comesBack = false;                // after that
};
