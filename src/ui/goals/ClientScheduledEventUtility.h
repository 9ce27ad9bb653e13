#pragma once
#include "model/events/ScheduledEventData.h"

class Text;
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
    /// Doesn't run any more, or for this player.
    static bool IsOver(const ScheduledEventData* data);
    /// False if it is over, and `timer` still says what it did.
    static bool ShowTimeLeft(const ScheduledEventData* data, Text& timer);
    /// Those of the player that have a record, urgent ones first.
    static std::vector<const ScheduledEventData*> RunningEvents();
    /// By itself an event opens once a day, and a calendar only for a gift.
    static bool ShouldOpen(const ScheduledEventData* data);
    /// The panel of its kind. True if that is one for which the caller's screen should give way.
    static bool OpenEventPanel(const ScheduledEventData* eventData, bool checkIfShouldOpen);
    /// Negative, 0 or positive: urgent ones first, then those that end sooner, and last those without a record.
    static int SortEventByHighestSecondaryDate(const UserEvent& x, const UserEvent& y, const UserAccount& account);
    /// The store of a running event that shows this currency.
    static bool IsEventCurrency(const CurrencyData* currency, const UserAccount& account,
                                const IStoreData** eventStore = nullptr);
    /// The special offer that belongs to a running event.
    static StoreEntryData* GetSpecialStoreEntryDataIfEventActive(const ScheduledEventData* eventData,
                                                                 const UserAccount& userAccount);
};
