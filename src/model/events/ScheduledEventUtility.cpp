/*
 * Works out from the static event data, the account and the clock when an event runs and what it
 * still holds for the player. Much of it rests on the player's own record of the event in
 * EventInfo->ActiveEvents; without that record, login rewards, event battles and event
 * achievements count as closed. End times build on start times, and the tests for running,
 * startable and finished events build on both. The account is only read. Event data is
 * dereferenced without a test, so callers must not pass null.
 */
#include "model/events/ScheduledEventUtility.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementData.h"
#include "model/costs/CostUtility.h"
#include "model/data/Records.h"
#include "model/time/DateTimeExtensions.h"
#include "model/time/UnixTimeUtility.h"

// In seconds, the unit of the Unix times that these are combined with.
static constexpr double HOUR = 3600, DAY = 86400;

/// The player's own record of an event, of the class that the event's type has.
template <class Event>
static std::shared_ptr<const Event> ActiveEventAs(const ScheduledEventData* data, const UserAccount& account) {
    // The cast gives null for a record of another class, just as for a missing one, so callers
    // need a single test for both.
    return std::dynamic_pointer_cast<const Event>(ScheduledEventUtility::GetActiveEvent(data, account));
}

// Gives 0 for cadences that are not counted in months. GetLastStartTime takes a remainder by this
// number, so it asks only within its month cases.
static int MonthsOf(ScheduleCadence cadence) {
    switch (cadence) {
    case ScheduleCadence::Monthly: return 1;
    case ScheduleCadence::EveryTwoMonths: return 2;
    case ScheduleCadence::EveryThreeMonths: return 3;
    default: return 0;
    }
}

// Compares by id, since the account's records hold the event's id and not its data. Null means
// that the event is not running for this player, whatever the calendar says.
Shared<UserEvent> ScheduledEventUtility::GetActiveEvent(const ScheduledEventData* scheduledEvent, const UserAccount& account) {
    for (auto& event : account.EventInfo->ActiveEvents)
        if (event->EventId == scheduledEvent->_guid)
            return event;
    return nullptr;
}

Shared<UserEvent> ScheduledEventUtility::GetActiveEventByLabel(const UserAccount& account, ScheduledEventLabel label) {
    // A record whose id no longer leads to any event data is passed over. With several events of
    // one label, the first in the account's list wins.
    for (auto& event : account.EventInfo->ActiveEvents)
        if (auto* data = Records().Get<ScheduledEventData>(event->EventId); data && data->_eventLabel == label)
            return event;
    return nullptr;
}

std::vector<ScheduledEventData*> ScheduledEventUtility::GetEventDataForBattle(const BattleData* battleData) {
    auto events = AllRecords<ScheduledEventData>();
    // Works on a local list of all events and strikes out those that are no battle sequence or do
    // not offer the battle. Whether an event is running plays no part here;
    // GetActiveEventForBattle adds that test.
    std::erase_if(events, [&](const ScheduledEventData* event) {
        return event->_eventType != ScheduledEventType::CombatSequence || !Holds(event->_eventBattles.list, battleData);
    });
    return events;
}

ScheduledEventData* ScheduledEventUtility::GetActiveEventForBattle(const UserAccount& account, const BattleData* battleData) {
    for (ScheduledEventData* event : GetEventDataForBattle(battleData))
        if (GetActiveEvent(event, account))
            return event;
    return nullptr;
}

/// `periods` on from a start. Months keep the day of the first start, or have their last one.
static DateTime StartAfter(const ScheduledEventData* event, DateTime start, int periods) {
    // Negative periods go back, which GetLastStartTime uses. Callers deal with the cadence Never
    // themselves, as it would count as zero months here.
    switch (event->_cadence) {
    case ScheduleCadence::Daily: return start.AddDays(periods);
    case ScheduleCadence::Weekly: return start.AddDays(7 * periods);
    default: break;
    }
    // The day is taken from the first start because a short month may have cut it down in `start`.
    // With a first start on 31 January, one month on from 28 February is 31 March again, not the
    // 28th. Immediate events have no such fixed day and use that of `start`.
    int day =
        event->_scheduleType == ScheduleType::Immediate ? start.Day() : UnixTimeUtility::FromUnixTime(event->_startDate).Day();
    return start.OnMonth(MonthsOf(event->_cadence) * periods, day);
}

// Finds the start of the current round by placing the first start's time of day, weekday or day of
// month into the present period, then going one period back if that moment is still to come. An
// event that has not begun at all yields its first start, which lies in the future.
DateTime ScheduledEventUtility::GetLastStartTime(const ScheduledEventData* scheduledEvent, const UserAccount& account) {
    DateTime now = UnixTimeUtility::NowDateTime();
    if (scheduledEvent->_scheduleType == ScheduleType::Currency) {
        auto event = GetActiveEvent(scheduledEvent, account);
        // Such an event has no calendar start, only the moment at which the player's record began.
        // MinValue stands for never started.
        return event ? UnixTimeUtility::FromUnixTime(event->StartDate) : DateTime::MinValue;
    }
    if (scheduledEvent->_scheduleType == ScheduleType::Immediate)
        return now;

    DateTime first = UnixTimeUtility::FromUnixTime(scheduledEvent->_startDate);
    if (first > now)
        return first;
    DateTime candidate;
    switch (scheduledEvent->_cadence) {
    // With a first start at 18:00 and the time now 10:00, this is 18:00 today, and the last line
    // turns it into 18:00 yesterday.
    case ScheduleCadence::Daily: candidate = now.Date().AddTicks(first.TimeOfDay()); break;
    case ScheduleCadence::Weekly: {
        // The distance from Monday to the first start is carried over to the present week: a first
        // start on Wednesday at 12:00 is 2 days and 12 hours after its Monday.
        DateTime firstWeek = DateTimeExtensions::StartOfWeek(first, DayOfWeek::Monday);
        candidate = DateTimeExtensions::StartOfWeek(now, DayOfWeek::Monday).AddTicks(first.Ticks - firstWeek.Ticks);
        break;
    }
    case ScheduleCadence::Monthly:
    case ScheduleCadence::EveryTwoMonths:
    case ScheduleCadence::EveryThreeMonths: {
        int months = MonthsOf(scheduledEvent->_cadence);
        // The remainders bring the month into step with the first start's. For a start in January
        // and every three months, May gives 1 - 2 = -1, so April. June gives 1 - 0 = 1, so July,
        // which is still to come and is taken back three months to April.
        int shift = first.Month() % months - now.Month() % months;
        candidate = now.Date().OnMonth(shift, first.Day()).AddTicks(first.TimeOfDay());
        break;
    }
    default: return first;
    }
    return candidate < now ? candidate : StartAfter(scheduledEvent, candidate, -1);
}

// An event that does not repeat answers with its first start even when that is past, so the result
// is not sure to lie ahead. MaxValue means that no date can be told, because the player's purchase
// decides it.
DateTime ScheduledEventUtility::GetNextStartTime(const ScheduledEventData* scheduledEvent, const UserAccount& account) {
    if (scheduledEvent->_scheduleType == ScheduleType::Currency)
        return DateTime::MaxValue;
    DateTime first = UnixTimeUtility::FromUnixTime(scheduledEvent->_startDate);
    if (first > UnixTimeUtility::NowDateTime() || !scheduledEvent->_allowRepeat)
        return first;
    DateTime last = GetLastStartTime(scheduledEvent, account);
    return scheduledEvent->_cadence == ScheduleCadence::Never ? last : StartAfter(scheduledEvent, last, 1);
}

// The kinds of end are tested in order of precedence: a fixed end date beats an unlimited
// duration, and that beats the hours. Events that start for each player separately need his
// record, and 0, the year 1970, marks them as long over without it.
double ScheduledEventUtility::EventEndTime(const ScheduledEventData* scheduledEvent, const UserAccount& account) {
    if (scheduledEvent->_scheduleEndType == ScheduleEndType::Date)
        return scheduledEvent->_endDate;
    ScheduleType type = scheduledEvent->_scheduleType;
    bool startsForPlayer = type == ScheduleType::Currency || type == ScheduleType::Immediate;
    auto event = startsForPlayer ? GetActiveEvent(scheduledEvent, account) : nullptr;
    if (startsForPlayer && !event)
        return 0;
    if (scheduledEvent->_isUnlimitedDuration)
        return UnixTimeUtility::ToUnixTime(DateTime::MaxValue);
    // Only events that start per player have `event` set here; the others count their hours from
    // the calendar start of the present round. A start at 1000 with 2 hours ends at 1000 + 7200 =
    // 8200.
    double start = event ? event->StartDate : UnixTimeUtility::ToUnixTime(GetLastStartTime(scheduledEvent, account));
    return start + scheduledEvent->_durationHours * HOUR;
}

// Immediate events count as running at all times here; ShouldEventBeEnded looks at their end
// itself. For the rest, the first and the last moment both belong to the event.
bool ScheduledEventUtility::IsEventTimeActive(const ScheduledEventData* scheduledEvent, const UserAccount& account) {
    if (scheduledEvent->_scheduleType == ScheduleType::Immediate)
        return true;
    // Without a record the start would be MinValue, and an event with a fixed end date would pass
    // the test below although the player never started it.
    if (scheduledEvent->_scheduleType == ScheduleType::Currency && !GetActiveEvent(scheduledEvent, account))
        return false;
    DateTime now = UnixTimeUtility::NowDateTime();
    return now >= GetLastStartTime(scheduledEvent, account) &&
           now <= UnixTimeUtility::FromUnixTime(EventEndTime(scheduledEvent, account));
}

// The level requirement holds for both ways in: the event's time is running, or it starts by
// itself and the player has its cost.
bool ScheduledEventUtility::CanBeActive(const ScheduledEventData* scheduledEvent, const UserAccount& account) {
    if (account.AccountProgress->AccountLevel < scheduledEvent->_accountLevelRequirement)
        return false;
    return IsEventTimeActive(scheduledEvent, account) ||
           (scheduledEvent->_scheduleType == ScheduleType::Currency && scheduledEvent->_autoStartIfCanAfford &&
            CostUtility::CanAfford(account, scheduledEvent->_startCost));
}

// Reports whether the record should go, for any one of several reasons: time, all login rewards
// taken, or enough special loot rolls. A missing record also gives true, so this answer alone does
// not prove that there is something to end.
bool ScheduledEventUtility::ShouldEventBeEnded(const ScheduledEventData* scheduledEvent, const UserAccount& account) {
    auto event = GetActiveEvent(scheduledEvent, account);
    if (!event)
        return true;
    if (scheduledEvent->_scheduleType == ScheduleType::Immediate &&
        EventEndTime(scheduledEvent, account) < UnixTimeUtility::Now())
        return true;
    if (scheduledEvent->_scheduleType == ScheduleType::Date && !IsEventTimeActive(scheduledEvent, account))
        return true;
    if (scheduledEvent->_eventType == ScheduledEventType::ConsecutiveLogin && scheduledEvent->_endEventOnceAllLoginRewardsClaimed)
        if (auto login = std::dynamic_pointer_cast<const ConsecutiveLoginUserEvent>(event)) {
            // Adds up the entries themselves, so it is a count only as long as each is 0 or 1. An
            // event with an empty _loginLoot is finished at once, since 0 >= 0.
            size_t claimed = 0;
            for (int isClaimed : login->LoginRewardsClaimed)
                claimed += size_t(isClaimed);
            if (claimed >= scheduledEvent->_loginLoot.list.size())
                return true;
        }
    int rolls = scheduledEvent->_endEventAfterXSpecialLootRolls;
    return rolls >= 1 && event->SpecialLootRolls >= rolls;
}

// Days are counted from _startDate, not from the start of the player's record: a date 172800
// seconds later gives 2. Dates days before the start give negative numbers, which the reward
// methods turn down.
int ScheduledEventUtility::LoginEventIndexForDate(const ScheduledEventData* eventData, double dateToCheck) {
    return ToInt((dateToCheck - eventData->_startDate) / DAY);
}

// The calendar day decides if missed days are skipped, and a missed day is then passed over.
// Otherwise the number of logins decides, `dateToCheck` has no effect, and a pause costs the
// player nothing. The result may lie past the last reward, so check it before using it as an
// index.
int ScheduledEventUtility::LoginEventRewardIndex(const ScheduledEventData* eventData, const UserAccount& account,
                                                 double dateToCheck) {
    auto event = ActiveEventAs<ConsecutiveLoginUserEvent>(eventData, account);
    if (!event)
        return -1;
    return eventData->_skipMissedLoginDays ? LoginEventIndexForDate(eventData, dateToCheck) : event->LoginCount;
}

bool ScheduledEventUtility::CanClaimLoginReward(const ScheduledEventData* eventData, const UserAccount& account,
                                                double dateToCheck) {
    auto event = ActiveEventAs<ConsecutiveLoginUserEvent>(eventData, account);
    int index = LoginEventRewardIndex(eventData, account, dateToCheck);
    if (!event || index < 0 || size_t(index) >= event->LoginRewardsClaimed.size())
        return false;
    double today = UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today());
    // Counting by logins allows one reward a day: the last login must lie before the first second
    // of today.
    if (!eventData->_skipMissedLoginDays) {
        if (event->LastLoginDate >= today)
            return false;
    } else if (eventData->_allowClaimOfMissedLoginDays ? today < dateToCheck : today != dateToCheck) {
        return false;
    }
    return event->LoginRewardsClaimed[size_t(index)] == 0;
}

int ScheduledEventUtility::TotalLoginRewardsToClaim(const ScheduledEventData* eventData, const UserAccount& account,
                                                    double dateToCheck) {
    auto event = ActiveEventAs<ConsecutiveLoginUserEvent>(eventData, account);
    int index = LoginEventRewardIndex(eventData, account, dateToCheck);
    if (!event || index < 0)
        return 0;
    // Without missed days there is at most one reward to claim, and the bool becomes 0 or 1.
    if (!eventData->_allowClaimOfMissedLoginDays)
        return CanClaimLoginReward(eventData, account, dateToCheck);
    auto& claimed = event->LoginRewardsClaimed;
    // Counts the unclaimed days up to and including `index`: with 1, 0, 0, 1 and index 2 there are
    // two. Adding in 64 bits avoids an overflow, and the minimum keeps the end within the list
    // when the calendar has run out.
    return int(std::count(claimed.begin(), claimed.begin() + std::min<int64_t>(index + int64_t(1), int64_t(claimed.size())), 0));
}

// A battle without history counts as progress 0, the same as one not yet won.
static int ProgressOf(const BattleSequenceEvent& event, const std::string& battleId) {
    auto* progress = event.EventBattleHistory.Find(battleId);
    return progress ? int(progress->Progress) : 0;
}

// Battles open in the order of the event's list, each once all before it have progress. With
// progress 2, 0, 0 the second is open and the third locked. Without a record everything is locked,
// while a battle that the event does not list is not held back by it.
bool ScheduledEventUtility::IsEventBattleLocked(const UserAccount& account, const BattleData* battleData,
                                                const ScheduledEventData* eventData) {
    auto event = ActiveEventAs<BattleSequenceEvent>(eventData, account);
    if (!event)
        return true;
    auto& battles = eventData->_eventBattles.list;
    if (eventData->_eventBattleUnlockType == ScheduleEventBattleUnlockType::AllUnlocked || !Holds(battles, battleData))
        return false;
    for (const BattleDataReference& battle : battles) {
        if (battle._guid == battleData->_guid)
            return false;
        if (ProgressOf(*event, battle._guid) == 0)
            return true;
    }
    return false;
}

// `battleProgress` is optional and is written in every case, with 0 if the event is not running
// for the player.
bool ScheduledEventUtility::IsEventBattleComplete(const UserAccount& account, const BattleData* battleData,
                                                  const ScheduledEventData* eventData, int* battleProgress) {
    auto event = ActiveEventAs<BattleSequenceEvent>(eventData, account);
    int progress = event ? ProgressOf(*event, battleData->_guid) : 0;
    if (battleProgress)
        *battleProgress = progress;
    return progress > 0;
}

// Gives the last battle of the unbroken run of won ones from the start of the list, not the next
// one to play. Progress 3, 1, 0, 2 gives the second battle; if the first is not won, the result is
// null.
BattleData* ScheduledEventUtility::GetHighestAvailableBattle(const UserAccount& account, const ScheduledEventData* eventData) {
    auto event = ActiveEventAs<BattleSequenceEvent>(eventData, account);
    BattleData* highest = nullptr;
    if (event)
        for (const BattleDataReference& battle : eventData->_eventBattles.list) {
            if (ProgressOf(*event, battle._guid) <= 0)
                break;
            highest = battle;
        }
    return highest;
}

// The achievement must be in _achievements and also in a day's list that has opened. Days run from
// the start of the player's record, not from midnight: after 1.5 days the lists 0 and 1 are open.
bool ScheduledEventUtility::IsEventAchievementUnlocked(const UserAccount& account, const ScheduledEventData* eventData,
                                                       const AchievementData* achievement) {
    auto event = GetActiveEvent(eventData, account);
    if (!event || !Holds(eventData->_achievements.list, achievement))
        return false;
    double days = (UnixTimeUtility::Now() - event->StartDate) / DAY;
    for (size_t i = 0; i < eventData->_achievementsByDay.size() && days > double(i); i++)
        if (Holds(eventData->_achievementsByDay[i].list, achievement))
            return true;
    return false;
}

int ScheduledEventUtility::ContributionAmountOwned(const UserAccount& account, const ScheduledEventData* eventData) {
    return eventData->_eventType == ScheduledEventType::WorldContribution
               ? account.Currencies->Items.Get(eventData->_contributionCurrency._guid)
               : 0;
}

// Walks from the last collected place to the one that the world has reached, through all tiers
// between. With tiers of 5 and 4 levels, collected up to tier 0, level 3, and reached tier 1,
// level 2, that is (5 - 3) + (2 - 0) = 4.
int ScheduledEventUtility::ContributionRewardsToClaim(const UserAccount& account, const ScheduledEventData* eventData,
                                                      std::vector<LootBoxData*>& lootToClaim) {
    lootToClaim.clear();
    auto event = ActiveEventAs<WorldContributionUserEvent>(eventData, account);
    if (!event || !event->WorldEvent)
        return 0;
    const WorldContributionInfo& reached = event->WorldEvent->ContributionInfo;
    auto& tiers = eventData->_contributionTiers.List;
    int count = 0;
    // Negative values are raised to 0, so that collecting begins with the first level of the first
    // tier.
    int level = std::max(event->LastRewardCollectedIndex, 0);
    // Takes the levels from `level` up to but not including `end`. Levels that the data does not
    // have still count but add no loot, so the count may be larger than the list. Setting `level`
    // to 0 makes the next tier begin at its first level.
    auto collect = [&](int tier, int end) {
        if (size_t(tier) < tiers.size()) {
            auto& levels = tiers[size_t(tier)]._contributionLevels;
            for (size_t i = size_t(level); i < levels.size() && int(i) < end; i++)
                lootToClaim.push_back(levels[i]._loot);
        }
        count += std::max(end - level, 0);
        level = 0;
    };
    int tier = std::max(event->LastRewardCollectedTier, 0);
    // Tiers before the reached one are complete and are taken to their end; the reached one
    // follows below with its partial level.
    for (; tier < reached.CurrentTier && size_t(tier) < tiers.size(); tier++)
        collect(tier, int(tiers[size_t(tier)]._contributionLevels.size()));
    collect(tier, reached.CurrentContributionLevel);
    return count;
}

// The current step is the first in track order that has no state yet or is in progress. If all
// steps are past that, the result is null but the index stays on the last step, 9 for a track of
// ten, so test the pointer and not the index.
AchievementData* ScheduledEventUtility::GetCurrentMainTrackAchievement(const ScheduledEventData* eventData,
                                                                       const UserAccount& userAccount, int* achievementIndex) {
    int unused;
    int& index = achievementIndex ? *achievementIndex : unused;
    index = -1;
    const AchievementGroupData* track =
        GetActiveEvent(eventData, userAccount) ? eventData->_achievementMainTrack.Data() : nullptr;
    if (track)
        for (const AchievementDataReference& achievement : track->_achievements.list) {
            index++;
            auto* state = userAccount.AchievementInfo->Achievements.Find(achievement._guid);
            if (!state || state->State == AchievementState::InProgress)
                return achievement;
        }
    return nullptr;
}

std::optional<CostData> ScheduledEventUtility::GetCostForNextMainTrackPurchase(const ScheduledEventData* eventData,
                                                                               const UserAccount& userAccount) {
    // This test also ensures that the player has a record, which the line below dereferences
    // without a test of its own. No value means that there is nothing to buy.
    if (!GetCurrentMainTrackAchievement(eventData, userAccount) || eventData->_battlePassLevelPurchaseCosts._costs.empty())
        return {};
    return eventData->_battlePassLevelPurchaseCosts.At(GetActiveEvent(eventData, userAccount)->MainTrackPurchasesSinceRefresh);
}

// Refreshes lie on a fixed grid from the first start, whole multiples of the cadence apart. With
// 24 hours, a reference 50 hours after the start gives 50 - 2 = 48 hours. A reference before the
// start gives the start.
double ScheduledEventUtility::GetLastRepeatableAchievementRefreshTime(double initialStartDate, double referenceDate,
                                                                      int cadenceInHours) {
    DateTime start = UnixTimeUtility::FromUnixTime(initialStartDate);
    DateTime reference = UnixTimeUtility::FromUnixTime(referenceDate);
    // A cadence of 0 must be caught here, as it would divide by zero in the remainder below.
    if (reference < start || cadenceInHours <= 0)
        return initialStartDate;
    int64_t hours = (reference.Ticks - start.Ticks) / (3600 * DateTime::SECOND);
    return UnixTimeUtility::ToUnixTime(start.AddHours(int(hours - hours % cadenceInHours)));
}

double ScheduledEventUtility::GetNextRepeatableAchievementRefreshTime(double initialStartDate, double referenceDate,
                                                                      int cadenceInHours) {
    // The reference lies before this only when the event has not begun, and then the start itself
    // is the next refresh.
    double last = GetLastRepeatableAchievementRefreshTime(initialStartDate, referenceDate, cadenceInHours);
    return referenceDate < last ? last : last + cadenceInHours;
}
