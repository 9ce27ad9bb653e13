/*
 * Shows one store entry and takes the player from the press of its button to the rewards.
 * Initialize stores the entry first, since the price, steps, countdown and limit are all read from
 * it, and it runs again on the same card after a purchase or an expiry. A press passes through an
 * optional warning about gear, a check of availability and, for in-game currency, a confirmation
 * before the asynchronous purchase starts. OnFrame drives the countdown. Whatever makes the card
 * out of date ends in OnPurchaseComplete, by which the owner learns of it.
 */
#include "store/shop/StoreCard.h"
#include "account/PlayerAccount.h"
#include "characters/roster/Affording.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/loot/LootUtility.h"
#include "model/store/StoreUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "rewards/RewardDetailsPanel.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "store/IAPPurchasingManager.h"
#include "store/shop/FirstTimePurchaseBadge.h"
#include "store/shop/StoreCardStepupElement.h"
#include "ui/boxes/ConfirmGemSpendPanel.h"
#include "ui/boxes/ConfirmYesNoPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/IfThere.h"
#include "ui/Reopen.h"
#include "ui/UIUtility.h"

FIELDS(StoreCard, Icon, Title, Description, PurchaseButton, _hotBanner, _bestValueBanner, _promoBanner, _promoBannerText,
       _detailsButton, _resetTimerGroup, _resetTimerText, _limitGroup, _limitText, _badge, _firstTimePurchaseBadge, _stepupList,
       _ground, _grounds)

void StoreCard::Initialize(StoreEntryData* storeEntry) {
    _storeEntry = storeEntry;
    const bool available = StoreUtility::IsBundleAvailableForPurchase(storeEntry, &PlayerAccount(), true);
    Icon->SetSprite(storeEntry->_iconAsset);
    Title->SetText(storeEntry->_title);
    Description->SetText(storeEntry->_description);
    ShowPrice(available);
    if (const Color* color = _grounds.Find(storeEntry->_purchaseCategory))
        _ground->SetColor(*color);

    _hotBanner->SetActive(storeEntry->_bannerType == StoreCardBannerType::Hot);
    _bestValueBanner->SetActive(storeEntry->_bannerType == StoreCardBannerType::Best);
    _promoBanner->SetActive(!storeEntry->_bannerText.empty());
    _promoBannerText->SetText(storeEntry->_bannerText);
    if (_detailsButton) {
        _detailsButton->SetActive(storeEntry->_showDetailsButton);
        // Initialize runs many times on one card, so the listener is taken off before it is added.
        // Otherwise one press would open the details once for each run.
        _detailsButton->OnClick.RemoveListener(this, &StoreCard::OnDetailsButton);
        _detailsButton->OnClick.AddListener(this, &StoreCard::OnDetailsButton);
    }
    if (storeEntry->_prefabType == StoreCardPrefabType::SmallStepUp)
        ShowSteps();
    StartCountdown();
    UpdateLimit();
}

void StoreCard::OnReleasedToPool() {
    // A purchase still under way compares its entry with this one when it resumes. The null tells
    // it that the card no longer shows that entry, so it leaves the card alone.
    _storeEntry = nullptr;
    _resetTime.reset();
    PurchaseButton->OnClick.RemoveListener(this, &StoreCard::OnPurchaseButton);
    PurchaseButton->OnClickDisabled.RemoveListener(this, &StoreCard::OnPurchaseButton);
}

// Starts from a clean set of listeners, as it runs on every Initialize. The disabled button
// answers a press only in the case at the end, where the bundle is available but too expensive. A
// bundle that isn't available keeps a button that does nothing.
void StoreCard::ShowPrice(bool available) {
    PurchaseButton->OnClick.RemoveListener(this, &StoreCard::OnPurchaseButton);
    PurchaseButton->OnClick.AddListener(this, &StoreCard::OnPurchaseButton);
    PurchaseButton->OnClickDisabled.RemoveListener(this, &StoreCard::OnPurchaseButton);
    PurchaseButton->SetInteractable(available);
    // The badge marks a bundle that is free: available, not sold for real money, and with a cost
    // of 0.
    IfThere::Show(_badge, !_storeEntry->_useIAP && available && _storeEntry->_cost._amount == 0);
    if (_firstTimePurchaseBadge)
        _firstTimePurchaseBadge->SetVisible(_storeEntry->_useIAP);
    if (_storeEntry->_useIAP) {
        PurchaseButton->SetCostIAP(_storeEntry->_iapIdentifier);
        if (_firstTimePurchaseBadge)
            _firstTimePurchaseBadge->Initialise();
        return;
    }
    // The cost has to be set before CanAfford is asked, because the button judges by the cost that
    // it holds.
    PurchaseButton->SetCost(_storeEntry->_cost);
    if (available && _storeEntry->_disableButtonIfCantAfford && !PurchaseButton->CanAfford()) {
        PurchaseButton->SetInteractable(false);
        PurchaseButton->OnClickDisabled.AddListener(this, &StoreCard::OnPurchaseButton);  // which leads to more money
    }
}

// Steps.

static const StaticData* UnlockedBy(const StoreEntryData& entry) {
    auto unlock = LootUtility::GetBestLootOfType(entry._lootBox, LootType::FeatureUnlock, nullptr, false);
    return unlock && unlock->_lootType == LootType::FeatureUnlock ? unlock->_data.Data() : nullptr;
}

// Finds the first entry, in the order of the records, whose required unlock is the one that this
// step's loot box gives. If A gives U and B requires U, the step after A is B. A step that gives
// no unlock ends the chain.
static const StoreEntryData* StepAfter(const StoreEntryData& step) {
    const StaticData* unlock = UnlockedBy(step);
    if (unlock)
        for (const StoreEntryData* entry : AllRecords<StoreEntryData>())
            if (entry->_unlock._guid == unlock->_guid)
                return entry;
    return nullptr;
}

// The reverse search: it looks for the first entry whose loot box gives the unlock that this step
// requires. An entry that requires nothing is the start of its chain.
static const StoreEntryData* StepBefore(const StoreEntryData& step) {
    const StaticData* unlock = step._unlock.Data();
    if (unlock)
        for (const StoreEntryData* entry : AllRecords<StoreEntryData>()) {
            auto given = LootUtility::GetBestLootOfType(entry->_lootBox, LootType::FeatureUnlock, unlock, false);
            if (given && given->_lootType == LootType::FeatureUnlock)
                return entry;
        }
    return nullptr;
}

/// Whichever of them `entry` is. Where bundles unlock one another in a ring, it ends before the first one comes again.
static std::vector<const StoreEntryData*> StepUpChain(const StoreEntryData* entry) {
    // Grows from the middle: for A, B, C and the entry B, it goes from {B} to {B, C} to {A, B, C}.
    // In a ring of A and B seen from A, the forward walk adds B and stops on meeting A, and the
    // backward walk stops at once because B is already there.
    std::vector steps{entry};
    auto isNew = [&](const StoreEntryData* step) { return step && std::ranges::find(steps, step) == steps.end(); };
    for (const StoreEntryData* next = StepAfter(*entry); isNew(next); next = StepAfter(*next))
        steps.push_back(next);
    for (const StoreEntryData* previous = StepBefore(*entry); isNew(previous); previous = StepBefore(*previous))
        steps.insert(steps.begin(), previous);
    return steps;
}

void StoreCard::ShowSteps() {
    const std::vector<const StoreEntryData*> steps = StepUpChain(_storeEntry);
    // The elements are a fixed set, so those beyond the chain are hidden: with five elements and
    // three steps, 0 to 2 are filled and 3 and 4 go dark. Steps beyond the last element aren't
    // shown.
    for (size_t i = 0; i < _stepupList.size(); i++) {
        _stepupList[i]->SetActive(i < steps.size());
        if (i < steps.size())
            _stepupList[i]->Initialize(*steps[i], steps[i] == _storeEntry, int(i));
    }
}

// Time and limit.

std::optional<DateTime> StoreCard::CountsDownTo() const {
    // A scheduled entry counts down to its end, and a permanent one with a purchase limit to the
    // next refresh of that limit. A permanent entry without a limit has no countdown.
    std::optional<DateTime> end;
    if (_storeEntry->_scheduleType != ScheduleType::Forever)
        end = StoreUtility::StoreEntryEndTime(_storeEntry, PlayerAccount());
    else if (_storeEntry->_purchaseLimit > 0)
        end = StoreUtility::GetStoreEntryNextRefreshTime(_storeEntry);
    // A moment that has passed counts as none. If it were returned, OnFrame would find it expired
    // at once, and OnExpired would set it again through Initialize, frame after frame.
    return end && UnixTimeUtility::NowDateTime() < *end ? end : std::nullopt;
}

/// Of the event that it is sold for, if that ever ends.
static std::optional<DateTime> EventEnd(const StoreEntryData& entry) {
    const ScheduledEventData* event = entry._showIfEventActive;
    if (!event || event->_isUnlimitedDuration)
        return {};
    const DateTime end = UnixTimeUtility::FromUnixTime(ScheduledEventUtility::EventEndTime(event, PlayerAccount()));
    return UnixTimeUtility::NowDateTime() < end ? std::optional(end) : std::nullopt;
}

void StoreCard::StartCountdown() {
    _resetTime = CountsDownTo();
    _comesBack = _storeEntry->_scheduleType == ScheduleType::Forever;
    // The earlier moment wins. If the limit refreshes in five hours but the event ends in two, the
    // card shows two hours and says "Expires in", since the bundle won't return after that.
    if (const auto end = EventEnd(*_storeEntry); end && (!_resetTime || *end < *_resetTime)) {
        _resetTime = end;
        _comesBack = false;
    }
    ShowCountdown();
}

void StoreCard::ShowCountdown() {
    IfThere::Show(_resetTimerGroup, _resetTime.has_value());
    if (_resetTime)
        IfThere::SetText(_resetTimerText, (_comesBack ? "Reset In: " : "Expires in: ") +
                                              UIUtility::FormatTimeSpan(*_resetTime - UnixTimeUtility::NowDateTime()));
}

void StoreCard::OnFrame() {
    if (!_resetTime)
        return;
    if (UnixTimeUtility::NowDateTime() < *_resetTime)
        return ShowCountdown();
    // Cleared before the call, so that an expiry is reported once even if an override sets no new
    // time. Clearing it afterwards would wipe out the time that Initialize has just found.
    _resetTime.reset();
    OnExpired();
}

void StoreCard::OnExpired() {
    // The card is brought up to date before the listeners hear of it, as they may close the panel
    // that holds it.
    Initialize(_storeEntry);
    OnPurchaseComplete.Invoke();
}

void StoreCard::UpdateLimit() {
    const int limit = _storeEntry->_purchaseLimit, bought = StoreUtility::BundlePurchaseAmount(_storeEntry, &PlayerAccount());
    IfThere::Show(_limitGroup, limit > 0);
    // With a limit of 3, no purchase gives "Limit: 3", two give "Limit: 2 / 3" and three give
    // "Purchased". A limit of 0 also comes out as "Purchased", but the group is hidden then.
    IfThere::SetText(_limitText, bought >= limit ? "Purchased"
                                 : bought > 0    ? Format("Limit: {0} / {1}", bought, limit)
                                                 : Format("Limit: {0}", limit));
}

// Buying.

void StoreCard::OnPurchaseButton() {
    if (!StoreUtility::BundleContainsUnmatchedGear(_storeEntry, PlayerAccount()))
        return TryPurchase(_storeEntry);
    // The entry is captured along with the card, because the card may show another bundle by the
    // time of the answer. What is bought is then still the bundle that the question was about.
    ConfirmYesNoPanel::ShowConfirmPanel(
        "Unmatched Gear", "This bundle may contain gear that doesn't match any characters and will be desynthed. Proceed?",
        [card = Ref<StoreCard>(this), entry = _storeEntry] {
            if (card)
                card->TryPurchase(entry);
        });
}

void StoreCard::TryPurchase(StoreEntryData* entry) {
    // Checked again here, since time passes between the drawing of the card and this call, not
    // least while a question is open.
    if (!StoreUtility::IsBundleAvailableForPurchase(entry, &PlayerAccount(), true))
        return OnPurchaseComplete.Invoke();  // it was sold out, or its time is over: the list shows that
    if (entry->_useIAP)
        return Start(PurcahseStoreEntryAsync(entry));
    if (AffordsOrOffers(entry->_cost))
        ConfirmGemSpendPanel::Show(entry->_cost, [card = Ref<StoreCard>(this), entry] {
            if (card)
                Start(card->PurcahseStoreEntryAsync(entry));
        });
}

Task<> StoreCard::PurcahseStoreEntryAsync(StoreEntryData* entry) {
    std::optional<std::vector<LootData>> loot;
    {
        // The guard's scope ends before the rewards are entered, so the waiting state covers only
        // the purchase itself.
        WaitingGuard waiting;
        if (_storeEntry == entry)  // or the list was made anew while he was asked
            PurchaseButton->SetInteractable(false);
        loot = entry->_useIAP ? co_await ServiceLocator::Get<IAPPurchasingManager>()->InitiatePurchase(entry)
                              : co_await ServiceLocator::Get<AccountManager>()->PurchaseStoreEntry(entry);
    }
    // The rewards are shown even if the card has moved on to another entry, for they belong to the
    // purchase and not to the card.
    if (loot)
        ServiceLocator::Get<GameStateManager>()->GetState<RewardState>()->EnterState(entry, *loot);
    if (_storeEntry != entry)  // the list was made anew meanwhile
        co_return;
    // This also makes the button usable again after a purchase that brought no loot, as ShowPrice
    // sets it afresh. Only a purchase with loot goes on to tell the listeners.
    Initialize(entry);
    if (loot)
        OnPurchaseComplete.Invoke();
}

void StoreCard::OnDetailsButton() {
    auto* panel = Reopen<RewardDetailsPanel>();
    // A splash image takes precedence; the list of the loot box's contents is shown only without
    // one.
    if (_storeEntry->_detailsSplashImage.HasPath())
        panel->Initialize(_storeEntry->_detailsSplashImage, _storeEntry->_additionalInfo);
    else
        panel->Initialize(_storeEntry->_lootBox, _storeEntry->_additionalInfo, true, false, true, "Rewards");
}
