#pragma once
#include "model/events/ScheduledEventData.h"

struct StoreEntryData;
struct UserAccount;
struct UserEvent;

enum class EventStatus { Unknown, NotStarted, InProgress, Ended };

/// What the screens say of events: their state, their countdown, their order.
struct ClientScheduledEventUtility {
    /// All events count as running, for debugging.
    static inline bool UnlockAllEvents = false;

    static EventStatus GetEventStatus(const ScheduledEventData* data, const UserAccount& account,
                                      std::string* countdown = nullptr);
    /// Negative, 0 or positive: urgent ones first, then those that end sooner, and last those without a record.
    static int SortEventByHighestSecondaryDate(const UserEvent& x, const UserEvent& y, const UserAccount& account);
    /// The store of a running event that shows this currency.
    static bool IsEventCurrency(const CurrencyData* currency, const UserAccount& account,
                                const IStoreData** eventStore = nullptr);
    /// The special offer that belongs to a running event.
    static StoreEntryData* GetSpecialStoreEntryDataIfEventActive(const ScheduledEventData* eventData,
                                                                 const UserAccount& userAccount);
};
