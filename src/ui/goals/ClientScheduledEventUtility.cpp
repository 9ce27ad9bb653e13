/*
 * Works out from an event's record and the player's account whether the event runs, what countdown
 * to show and which stores belong to it. GetEventStatus decides; IsOver and ShowTimeLeft ask it
 * about the current player and reduce the answer to yes or no. RunningEvents orders the player's
 * active events by SortEventByHighestSecondaryDate. The two store lookups search the records and
 * stop at the first match.
 */
#include "ui/goals/ClientScheduledEventUtility.h"
#include "account/PlayerAccount.h"
#include "engine/base/Format.h"
#include "engine/canvas/Text.h"
#include "model/account/UserEventInfo.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/store/RotatingStoreSetData.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "services/DebugMember.h"
#include "ui/UIUtility.h"

DEBUG_MEMBER(ClientScheduledEventUtility::UnlockAllEvents, DebugToggleAttribute("Debug/Unlock All Events"))

EventStatus ClientScheduledEventUtility::GetEventStatus(const ScheduledEventData* data, const UserAccount& account,
                                                        std::string* countdown) {
    std::string unused;
    std::string& text = countdown ? *countdown : unused;
    // Comes before any look at the record or the account, so with the switch on even an event that
    // the player doesn't have counts as running.
    if (UnlockAllEvents) {
        text = "debug mode";
        return EventStatus::InProgress;
    }
    DateTime now = UnixTimeUtility::NowDateTime();
    // One that began with the player stays active until the server ends it.
    const DateTime end = UnixTimeUtility::FromUnixTime(ScheduledEventUtility::EventEndTime(data, account));
    if (!ScheduledEventUtility::GetActiveEvent(data, account) || !ScheduledEventUtility::IsEventTimeActive(data, account) ||
        end < now) {
        DateTime start = ScheduledEventUtility::GetNextStartTime(data, account);
        // A start still ahead means not started, even if an earlier run is over: at 10:00, with
        // the next start at 12:00, the countdown covers two hours. A start at or before now means
        // ended.
        text = now < start ? "Starts in: " + UIUtility::FormatTimeSpan(start - now) : "Ended";
        return now < start ? EventStatus::NotStarted : EventStatus::Ended;
    }
    text = data->_isUnlimitedDuration ? "Never Ends" : "Ends in: " + UIUtility::FormatTimeSpan(end - now);
    return EventStatus::InProgress;
}

bool ClientScheduledEventUtility::IsOver(const ScheduledEventData* data) {
    return GetEventStatus(data, PlayerAccount()) != EventStatus::InProgress;
}

bool ClientScheduledEventUtility::ShowTimeLeft(const ScheduledEventData* data, Text& timer) {
    std::string countdown;
    if (GetEventStatus(data, PlayerAccount(), &countdown) != EventStatus::InProgress)
        return false;
    timer.SetText(std::move(countdown));
    return true;
}

std::vector<const ScheduledEventData*> ClientScheduledEventUtility::RunningEvents() {
    // Sorts a copy, so the account's own list keeps its order. The sort is stable, so events that
    // compare equal stay as the account had them.
    std::vector<Shared<UserEvent>> active = PlayerAccount().EventInfo->ActiveEvents;
    std::ranges::stable_sort(active, [](const Shared<UserEvent>& x, const Shared<UserEvent>& y) {
        return SortEventByHighestSecondaryDate(*x, *y, PlayerAccount()) < 0;
    });
    std::vector<const ScheduledEventData*> events;
    for (const Shared<UserEvent>& own : active)
        if (const auto* event = Records().Get<ScheduledEventData>(own->EventId, true))
            events.push_back(event);
    return events;
}

int ClientScheduledEventUtility::SortEventByHighestSecondaryDate(const UserEvent& x, const UserEvent& y,
                                                                 const UserAccount& account) {
    auto* left = Records().Get<ScheduledEventData>(x.EventId);
    auto* right = Records().Get<ScheduledEventData>(y.EventId);
    // With only the left record absent this gives 1 - 0 = 1, which puts it last; with both absent
    // it gives 0, so the order stays consistent for the sort.
    if (!left || !right)
        return int(!left) - int(!right);
    auto compare = [](auto a, auto b) { return int(a > b) - int(a < b); };
    // Lower numbers come first, 1 before 5. The second number, and then the end time, count only
    // on a tie.
    if (int order = compare(left->_eventPrioritySortingOrder, right->_eventPrioritySortingOrder))
        return order;
    if (int order = compare(left->_eventPrioritySecondarySortingOrder, right->_eventPrioritySecondarySortingOrder))
        return order;
    auto end = [&](const ScheduledEventData* data) {
        return UnixTimeUtility::FromUnixTime(ScheduledEventUtility::EventEndTime(data, account));
    };
    return compare(end(left), end(right));
}

bool ClientScheduledEventUtility::IsEventCurrency(const CurrencyData* currency, const UserAccount& account,
                                                  const IStoreData** eventStore) {
    const IStoreData* found = nullptr;
    for (auto& event : account.EventInfo->ActiveEvents) {
        auto* data = Records().Get<ScheduledEventData>(event->EventId);
        if (!data)
            continue;
        const RotatingStoreData& store = data->_rotatingEventStore;
        const StoreCatalogData* bundles = data->_eventBundleStoreReference;
        // The rotating store needs a first entry to count, and goes before the bundles if both
        // show the currency.
        if (!store._stores.empty() && store._stores[0] && Holds(store._displayCurrencies, currency))
            found = &store;
        else if (bundles && Holds(bundles->_displayCurrencies, currency))
            found = bundles;
        if (found)
            break;
    }
    // Written on failure as well, so the caller's pointer becomes null instead of keeping an old
    // store.
    if (eventStore)
        *eventStore = found;
    return found;
}

StoreEntryData* ClientScheduledEventUtility::GetSpecialStoreEntryDataIfEventActive(const ScheduledEventData* eventData,
                                                                                   const UserAccount& userAccount) {
    // The first fit in the order of tabs, groups and entries wins; null tabs and entries are
    // skipped.
    for (const StoreCatalogData* tab : Records().Get<StoreGlobalsData>()->_specialsStoreTabs)
        if (tab)
            for (const StoreEntryGroup& group : tab->_storeEntryGroups)
                for (StoreEntryData* entry : group._storeEntries)
                    if (entry && entry->_showIfEventActive._guid == eventData->_guid &&
                        StoreUtility::IsBundleAvailableForPurchase(entry, &userAccount, true))
                        return entry;
    return nullptr;
}
