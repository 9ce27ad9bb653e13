/*
 * Checks when scheduled events start, end and repeat, and what a player may claim, play or buy
 * while one runs. The event record gives the rules, and an entry in the account's ActiveEvents
 * gives the player's own progress; many answers need both, so tests often ask once before Run adds
 * that entry and again after it. Time comes from the stopped Clock or from a date passed in, and
 * the expected values are counted from the start of the event. The last two tests cover the texts,
 * the order and the stores that the screens show for events.
 */
#include "model/events/ScheduledEventUtility.h"
#include "engine/base/DateText.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementData.h"
#include "model/costs/CurrencyData.h"
#include "model/store/StoreCatalogData.h"
#include "model/store/StoreEntryData.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/model/RulesTest.h"
#include "ui/goals/ClientScheduledEventUtility.h"

// The numbers at the end of the loot ids are positions: l2 is the third level of the first
// contribution tier. The second tier has two levels, the last one without loot. In quests, three
// belongs to the second day but isn't among the event's own achievements.
static const char* const WORLD = R"([
    {"CurrencyData": "gold"}, {"BattleData": "a"}, {"BattleData": "b"}, {"BattleData": "c"}, {"BattleData": "stray"},
    {"AchievementData": "one"}, {"AchievementData": "two"}, {"AchievementData": "three"}, {"AchievementGroupData": "track", "_achievements": ["one", "two", "three"]},
    {"LootBoxData": "l0"}, {"LootBoxData": "l2"}, {"LootBoxData": "l3"}, {"LootBoxData": "l4"}, {"LootBoxData": "m0"},
    {"ScheduledEventData": "event"}, {"CurrencyData": "tokens"}, {"CurrencyData": "medals"}, {"RotatingStoreSetData": "wares"},
    {"StoreCatalogData": "bundles", "_displayCurrencies": ["medals"]}, {"StoreEntryData": "offer", "_showIfEventActive": "fair"},
    {"StoreCatalogData": "specials", "_storeEntryGroups": [["offer"]]}, {"StoreGlobalsData": "stores", "_specialsStoreTabs": ["specials"]},
    {"ScheduledEventData": "fair", "_eventBundleStoreReference": "bundles",
     "_rotatingEventStore": {"_stores": ["wares"], "_displayCurrencies": ["tokens"]}},
    {"ScheduledEventData": "login", "_loginLoot": ["l0", "l0", "l0", "l0", "l0"], "_skipMissedLoginDays": true},
    {"ScheduledEventData": "battles", "_eventType": "CombatSequence", "_eventBattles": ["a", "b", "c"]},
    {"ScheduledEventData": "quests", "_eventType": "Achievements", "_eventLabel": "BattlePass", "_achievements": ["one", "two"],
     "_achievementsByDay": [["one"], ["two", "three"]], "_achievementMainTrack": "track",
     "_battlePassLevelPurchaseCosts": [{"_amount": 1}, {"_amount": 2}, {"_amount": 3}]},
    {"ScheduledEventData": "tower", "_eventType": "WorldContribution", "_contributionCurrency": "gold", "_contributionTiers": {"List": [
        [{"_loot": "l0"}, {"_loot": "l0"}, {"_loot": "l2"}, {"_loot": "l3"}, {"_loot": "l4"}], [{"_loot": "m0"}, {}]]}}
])";

struct ScheduledEventUtilityTest : RulesTest {
    ScheduledEventUtilityTest()
        : RulesTest(WORLD)
        , event(Get<ScheduledEventData>("event")) {}
    // Gives whole hours of a calendar date as the seconds in which records and the clock keep
    // time.
    static double Unix(int year, int month, int day, int hour = 0) {
        return UnixTimeUtility::ToUnixTime(DateTime::Of(year, month, day, hour));
    }
    // Puts the player into an event. The account and the test share the entry, so changes made
    // after this call count. The type must suit the event, as logins, battles and contributions
    // keep their progress in classes of their own.
    template <class Event = UserEvent> std::shared_ptr<Event> Run(const char* id) {
        auto running = std::make_shared<Event>();
        running->EventId = id;
        account.EventInfo.Edit().ActiveEvents.push_back(running);
        return running;
    }

    UserAccount account;
    // The manager's own record, not a copy: changes to it are seen by everything that looks the
    // event up.
    ScheduledEventData* event;
};

TEST_F(ScheduledEventUtilityTest, StartsRepeatByTheCalendar) {
    using D = DateTime;
    using enum ScheduleCadence;
    auto first = D::Of(2024, 1, 10, 9), january = D::Of(2024, 1, 15, 10), last = D::Of(2024, 1, 31, 10);
    // Each row gives the first start and the present, then the expected last and next starts. A
    // start counts as past only after its moment: at 9:00 sharp the daily event still has
    // yesterday's as its last, and one second later today's. Without a cadence, or before the
    // first start, both answers are the first start.
    struct {
        ScheduleCadence cadence;
        DateTime first, now, last, next;
    } table[] = {
        {Daily, first, D::Of(2024, 3, 5, 8), D::Of(2024, 3, 4, 9), D::Of(2024, 3, 5, 9)},
        {Daily, first, D::Of(2024, 3, 5, 9), D::Of(2024, 3, 4, 9), D::Of(2024, 3, 5, 9)},
        {Daily, first, D::Of(2024, 3, 5, 9, 0, 1), D::Of(2024, 3, 5, 9), D::Of(2024, 3, 6, 9)},
        {Weekly, D::Of(2024, 1, 10, 12), D::Of(2024, 1, 16, 10), D::Of(2024, 1, 10, 12), D::Of(2024, 1, 17, 12)},
        {Never, first, D::Of(2024, 3, 5), first, first},
        {Daily, first, D::Of(2024, 1, 9), first, first},
        {Monthly, january, D::Of(2024, 12, 20), D::Of(2024, 12, 15, 10), D::Of(2025, 1, 15, 10)},
        {EveryTwoMonths, january, D::Of(2024, 2, 10), january, D::Of(2024, 3, 15, 10)},
        {EveryTwoMonths, january, D::Of(2024, 3, 20), D::Of(2024, 3, 15, 10), D::Of(2024, 5, 15, 10)},
        {EveryTwoMonths, january, D::Of(2024, 3, 10), january, D::Of(2024, 3, 15, 10)},
        {EveryThreeMonths, january, D::Of(2024, 5, 20), D::Of(2024, 4, 15, 10), D::Of(2024, 7, 15, 10)},
        {EveryThreeMonths, january, D::Of(2024, 12, 20), D::Of(2024, 10, 15, 10), D::Of(2025, 1, 15, 10)},
        {EveryThreeMonths, january, D::Of(2025, 1, 10), D::Of(2024, 10, 15, 10), D::Of(2025, 1, 15, 10)},
        // A 31st is the last day of shorter months, and comes back.
        {Monthly, last, D::Of(2024, 2, 29, 9), last, D::Of(2024, 2, 29, 10)},
        {Monthly, last, D::Of(2024, 3, 1), D::Of(2024, 2, 29, 10), D::Of(2024, 3, 31, 10)},
        {Monthly, last, D::Of(2024, 5, 30), D::Of(2024, 4, 30, 10), D::Of(2024, 5, 31, 10)},
        {EveryThreeMonths, last, D::Of(2024, 7, 1), D::Of(2024, 4, 30, 10), D::Of(2024, 7, 31, 10)},
    };
    event->_allowRepeat = true;
    // Months have to be added to the first start and not to the one before. From 31 January this
    // gives 29 February and then 31 March; stepping on from February would stay on the 29th.
    for (auto& row : table) {
        event->_cadence = row.cadence;
        event->_startDate = UnixTimeUtility::ToUnixTime(row.first);
        Clock::Stop(UnixTimeUtility::ToUnixTime(row.now));
        std::string place = DateText(Clock::Now(), "yyyy-MM-dd HH") + " cadence " + std::to_string(int(row.cadence));
        EXPECT_EQ(ScheduledEventUtility::GetLastStartTime(event, account), row.last) << place;
        EXPECT_EQ(ScheduledEventUtility::GetNextStartTime(event, account), row.next) << place;
    }
    // The date is now months past the start and a cadence is still set, but without repeats the
    // next start remains the first one.
    event->_allowRepeat = false;
    EXPECT_EQ(ScheduledEventUtility::GetNextStartTime(event, account), last);
}

TEST_F(ScheduledEventUtilityTest, WindowsIncludeTheirBorders) {
    event->_startDate = Unix(2024, 3, 1);
    event->_durationHours = 24;
    // Both ends of the 24 hours belong to the window; 0.001 hours later, 3.6 seconds, it is
    // closed.
    for (auto [hour, isActive] : {std::pair(-1.0, false), {0.0, true}, {24.0, true}, {24.001, false}}) {
        Clock::Stop(event->_startDate + hour * 3600);
        EXPECT_EQ(ScheduledEventUtility::IsEventTimeActive(event, account), isActive) << hour;
    }
    // An event without end still gets a number as its end time, far in the future, so that
    // comparisons with the present keep working.
    event->_isUnlimitedDuration = true;
    EXPECT_EQ(ScheduledEventUtility::EventEndTime(event, account), 253402300800);
    EXPECT_TRUE(ScheduledEventUtility::IsEventTimeActive(event, account));
    // A fixed end date goes before both the unlimited flag and the duration, which are still set
    // here.
    event->_scheduleEndType = ScheduleEndType::Date;
    event->_endDate = 5;
    event->_scheduleType = ScheduleType::Immediate;
    EXPECT_EQ(ScheduledEventUtility::EventEndTime(event, account), 5);
}

TEST_F(ScheduledEventUtilityTest, BoughtEventsRunFromTheirPurchase) {
    event->_scheduleType = ScheduleType::Currency;
    event->_durationHours = 2;
    event->_autoStartIfCanAfford = true;
    event->_startCost = CostData(Get<CurrencyData>("gold"), 10);
    Clock::Stop(1e9);
    // Before the purchase there is no start to count from: the end is 0, the next start is the
    // largest date there is, and the event counts as due to end.
    EXPECT_EQ(ScheduledEventUtility::EventEndTime(event, account), 0);
    EXPECT_FALSE(ScheduledEventUtility::IsEventTimeActive(event, account));
    EXPECT_EQ(ScheduledEventUtility::GetNextStartTime(event, account), DateTime::MaxValue);
    EXPECT_TRUE(ScheduledEventUtility::ShouldEventBeEnded(event, account));
    EXPECT_FALSE(ScheduledEventUtility::CanBeActive(event, account));
    // The exact price is enough. The level requirement is a separate condition and blocks the
    // event even when the player can pay.
    account.Currencies.Edit().Items["gold"] = 10;
    EXPECT_TRUE(ScheduledEventUtility::CanBeActive(event, account));
    event->_accountLevelRequirement = 2;
    EXPECT_FALSE(ScheduledEventUtility::CanBeActive(event, account));

    auto running = Run("event");
    // Bought exactly two hours ago, so the present is the last moment of the window and still
    // belongs to it.
    running->StartDate = 1e9 - 7200;
    EXPECT_TRUE(ScheduledEventUtility::IsEventTimeActive(event, account));
    EXPECT_FALSE(ScheduledEventUtility::ShouldEventBeEnded(event, account));
    // The limit on loot rolls ends the event by itself, although its time has not yet run out.
    // Reaching the number is enough.
    event->_endEventAfterXSpecialLootRolls = 3;
    running->SpecialLootRolls = 3;
    EXPECT_TRUE(ScheduledEventUtility::ShouldEventBeEnded(event, account));
}

TEST_F(ScheduledEventUtilityTest, LoginCalendar) {
    auto* login = Get<ScheduledEventData>("login");
    // Midnight of a calendar day, counted from the start, so day(3) is the fourth day and belongs
    // to index 3 of the loot.
    auto day = [](int day) { return Unix(2024, 3, 1 + day); };
    login->_startDate = day(0);
    Clock::Stop(day(3) + 3600);
    // Without an entry in the account nothing can be claimed, and the index is -1.
    EXPECT_FALSE(ScheduledEventUtility::CanClaimLoginReward(login, account, day(3)));
    EXPECT_EQ(ScheduledEventUtility::LoginEventRewardIndex(login, account, day(3)), -1);
    auto user = Run<ConsecutiveLoginUserEvent>("login");
    // One mark for each of the five rewards, none of them claimed yet.
    user->LoginRewardsClaimed.resize(5);
    // Lists the days that can be claimed, followed by the total as of day 3. The loop runs past
    // both ends of the calendar to show that days before the start and after the last reward are
    // refused.
    auto claimable = [&] {
        std::string days;
        for (int i = -2; i < 7; i++)
            if (ScheduledEventUtility::CanClaimLoginReward(login, account, day(i)))
                days += std::to_string(i);
        return days + " of " + std::to_string(ScheduledEventUtility::TotalLoginRewardsToClaim(login, account, day(3)));
    };
    // Missed days are skipped, so only the day on which the clock stands is open.
    EXPECT_EQ(claimable(), "3 of 1");
    login->_allowClaimOfMissedLoginDays = true;
    // Now the missed days 0 to 2 are open as well, but no day after the present one.
    EXPECT_EQ(claimable(), "0123 of 4");
    // Days 1 and 4 are unclaimed, and day 4 is still to come, so one remains.
    user->LoginRewardsClaimed = {1, 0, 1, 1, 0};
    EXPECT_EQ(claimable(), "1 of 1");

    // With both flags off, rewards follow the number of logins. A last login one second before
    // midnight was yesterday, so a reward is due; one on the same day blocks it.
    login->_skipMissedLoginDays = login->_allowClaimOfMissedLoginDays = false;
    user->LoginCount = 1;  // by logins, whatever the date
    user->LastLoginDate = day(3) - 1;
    EXPECT_TRUE(ScheduledEventUtility::CanClaimLoginReward(login, account, day(3)));
    user->LastLoginDate = day(3);
    EXPECT_FALSE(ScheduledEventUtility::CanClaimLoginReward(login, account, day(3)));
    // One second before the start is a tiny negative part of a day, which becomes 0 and not -1.
    // The index alone therefore can't tell that the event hasn't begun.
    EXPECT_EQ(ScheduledEventUtility::LoginEventIndexForDate(login, day(0) - 1), 0) << "cut off towards 0";

    // An unlimited duration leaves the claims as the only thing that can end the event here; days
    // 1 and 4 are still open at first.
    login->_endEventOnceAllLoginRewardsClaimed = login->_isUnlimitedDuration = true;
    EXPECT_FALSE(ScheduledEventUtility::ShouldEventBeEnded(login, account));
    user->LoginRewardsClaimed = {1, 1, 1, 1, 1};
    EXPECT_TRUE(ScheduledEventUtility::ShouldEventBeEnded(login, account));
}

TEST_F(ScheduledEventUtilityTest, BattlesUnlockInOrder) {
    auto* battles = Get<ScheduledEventData>("battles");
    // The search goes through the records, so it finds the event although the player has no entry
    // for it yet.
    EXPECT_EQ(ScheduledEventUtility::GetEventDataForBattle(Get<BattleData>("b")), std::vector{battles});
    EXPECT_TRUE(ScheduledEventUtility::IsEventBattleLocked(account, Get<BattleData>("a"), battles));
    auto history = Run<BattleSequenceEvent>("battles");
    // Joins the ids of the battles that aren't locked, then a space and the highest one. The stray
    // battle isn't part of the event, and no lock applies to it.
    auto open = [&] {
        std::string names;
        for (const char* id : {"a", "b", "c", "stray"})
            if (!ScheduledEventUtility::IsEventBattleLocked(account, Get<BattleData>(id), battles))
                names += id;
        auto* highest = ScheduledEventUtility::GetHighestAvailableBattle(account, battles);
        return names + ' ' + (highest ? highest->_guid : "none");
    };
    // The first battle is open from the start, but without any progress there is no highest one.
    EXPECT_EQ(open(), "astray none");
    history->EventBattleHistory["a"].Progress = BattleProgressState::Star2;
    // Creates an entry with no progress. It mustn't count as a win: b is open because a was won,
    // and c stays locked.
    history->EventBattleHistory["b"];
    EXPECT_EQ(open(), "abstray a");
    int stars = 0;
    EXPECT_TRUE(ScheduledEventUtility::IsEventBattleComplete(account, Get<BattleData>("a"), battles, &stars));
    // The stars are read from the progress, so Star2 gives 2.
    EXPECT_EQ(stars, 2);
    EXPECT_FALSE(ScheduledEventUtility::IsEventBattleComplete(account, Get<BattleData>("b"), battles));
    battles->_eventBattleUnlockType = ScheduleEventBattleUnlockType::AllUnlocked;
    // Opening everything doesn't move the highest battle: it remains a, the last one won.
    EXPECT_EQ(open(), "abcstray a");
}

TEST_F(ScheduledEventUtilityTest, AchievementsOpenDayByDay) {
    auto* quests = Get<ScheduledEventData>("quests");
    auto running = Run("quests");
    // The days are counted from the player's own start and not from a date in the record.
    running->StartDate = 1e9;
    auto open = [&](double hours) {
        Clock::Stop(1e9 + hours * 3600);
        std::string names;
        for (const char* id : {"one", "two", "three"})
            if (ScheduledEventUtility::IsEventAchievementUnlocked(account, quests, Get<AchievementData>(id)))
                names += id;
        return names;
    };
    // A day's list opens only once its moment has passed: nothing at 0 hours, and nothing new at
    // exactly 24.
    EXPECT_EQ(open(0), "");
    EXPECT_EQ(open(1), "one");
    EXPECT_EQ(open(24), "one");
    EXPECT_EQ(open(24.1), "onetwo") << "the third is none of the event's own";

    // Holds a value that no answer gives, so an index that is left unwritten would show in the
    // checks below.
    int index = 7;
    EXPECT_EQ(ScheduledEventUtility::GetCurrentMainTrackAchievement(quests, account, &index), Get<AchievementData>("one"));
    // An achievement that waits to be collected already counts as done, so the track moves on to
    // the second one, at index 1.
    account.AchievementInfo.Edit().Achievements["one"].State = AchievementState::ReadyToCollect;
    EXPECT_EQ(ScheduledEventUtility::GetCurrentMainTrackAchievement(quests, account, &index), Get<AchievementData>("two"));
    EXPECT_EQ(index, 1);
    // There are three prices, and the last one holds for any further purchase, so 7 purchases lead
    // to the price of 3.
    running->MainTrackPurchasesSinceRefresh = 7;
    EXPECT_EQ(ScheduledEventUtility::GetCostForNextMainTrackPurchase(quests, account)->_amount, 3);
    for (const char* id : {"two", "three"})
        account.AchievementInfo.Edit().Achievements[id].State = AchievementState::Claimed;
    // With the track finished there is no current achievement and nothing more to buy, while the
    // index stays on the last one, 2.
    EXPECT_FALSE(ScheduledEventUtility::GetCurrentMainTrackAchievement(quests, account, &index));
    EXPECT_EQ(index, 2);
    EXPECT_FALSE(ScheduledEventUtility::GetCostForNextMainTrackPurchase(quests, account));
    EXPECT_EQ(ScheduledEventUtility::GetActiveEventByLabel(account, ScheduledEventLabel::BattlePass), running);
}

TEST_F(ScheduledEventUtilityTest, ContributionsReachedAndNotCollected) {
    auto* tower = Get<ScheduledEventData>("tower");
    std::vector<LootBoxData*> loot;
    // Without an entry in the account there is no progress to compare, so nothing is due.
    EXPECT_EQ(ScheduledEventUtility::ContributionRewardsToClaim(account, tower, loot), 0);
    auto user = Run<WorldContributionUserEvent>("tower");
    // Levels are counts, so they also point at the next reward. From 2 collected in tier 0 to
    // level 1 in tier 1, the rest of the first tier comes first, l2 l3 l4, and then m0. The last
    // row reaches past the end of its tier: the count goes by the levels, 4 - 1 = 3, but the list
    // has just the one entry that exists.
    struct {
        int collectedTier, collectedLevel, tier, level, count;
        const char* loot;
    } table[] = {
        {0, 2, 1, 1, 4, "l2 l3 l4 m0 "}, {0, 0, 0, 2, 2, "l0 l0 "}, {1, 1, 1, 1, 0, ""},
        {1, 0, 1, 2, 2, "m0 - "},        {1, 1, 1, 4, 3, "- "},
    };
    for (auto& row : table) {
        user->LastRewardCollectedTier = row.collectedTier;
        user->LastRewardCollectedIndex = row.collectedLevel;
        auto world = std::make_shared<WorldEvent>();
        world->ContributionInfo.CurrentTier = row.tier;
        world->ContributionInfo.CurrentContributionLevel = row.level;
        user->WorldEvent = world;
        // The same vector is passed for every row, so the call has to empty it before it adds
        // anything.
        EXPECT_EQ(ScheduledEventUtility::ContributionRewardsToClaim(account, tower, loot), row.count);
        std::string names;
        // A level without loot still takes its place in the list, as a null pointer.
        for (const LootBoxData* box : loot)
            names += (box ? box->_guid : "-") + ' ';
        EXPECT_EQ(names, row.loot);
    }
}

TEST_F(ScheduledEventUtilityTest, MissionsRefreshByTheirCadence) {
    constexpr double START = 1e9, HOUR = 3600;
    for (auto [hours, last, next] :
         {std::tuple(50.0, 48 * HOUR, 48 * HOUR + 24), {48.0, 48 * HOUR, 48 * HOUR + 24}, {-1.0, 0.0, 0.0}}) {
        double reference = START + hours * HOUR;
        // Whole periods are counted from the start: 50 hours hold two periods of 24, so the last
        // refresh was at 48. At exactly 48 hours that refresh has already happened, and before the
        // start the answer is the start itself.
        EXPECT_EQ(ScheduledEventUtility::GetLastRepeatableAchievementRefreshTime(START, reference, 24), START + last);
        EXPECT_EQ(ScheduledEventUtility::GetNextRepeatableAchievementRefreshTime(START, reference, 24), START + next);
    }
}

TEST_F(ScheduledEventUtilityTest, StatesAndOrderOnTheScreens) {
    using Client = ClientScheduledEventUtility;
    event->_startDate = 1e9;
    event->_durationHours = 2;
    // Sets the clock to so many hours after the start and joins the number of the state with its
    // text: 1 is still to come, 2 is running, 3 is over.
    auto status = [&](double hours) {
        Clock::Stop(1e9 + hours * 3600);
        std::string text;
        EventStatus status = Client::GetEventStatus(event, account, &text);
        return std::to_string(int(status)) + ' ' + text;
    };
    EXPECT_EQ(status(-1.5), "1 Starts in: 1h 30m");
    // The time window is open here, but an event also needs an entry in the account to count as
    // running.
    EXPECT_EQ(status(1), "3 Ended") << "the player isn't in it";
    auto running = Run("event");
    EXPECT_EQ(status(1.5), "2 Ends in: 30m");
    EXPECT_EQ(status(3), "3 Ended");
    event->_allowRepeat = true;
    event->_cadence = ScheduleCadence::Daily;
    // Three hours after the start the window of two hours has closed; with a daily repeat the next
    // one opens 24 - 3 = 21 hours later, so the event is to come again instead of being over.
    EXPECT_EQ(status(3), "1 Starts in: 21h 0m");
    event->_isUnlimitedDuration = true;
    EXPECT_EQ(status(3), "2 Never Ends");

    auto* login = Get<ScheduledEventData>("login");
    // The event is still marked as unlimited from above, so its end date counts only with this end
    // type.
    login->_scheduleEndType = event->_scheduleEndType = ScheduleEndType::Date;
    login->_endDate = 2e9;
    event->_endDate = 2e9 + 1;
    auto other = Run("login"), lost = Run("lost");
    // A negative result puts the first event ahead. With all else equal, the one that ends sooner
    // leads, here by a single second.
    EXPECT_LT(Client::SortEventByHighestSecondaryDate(*other, *running, account), 0);
    // The secondary order goes before the end date: 1 moves the login event behind the other,
    // although it ends sooner.
    login->_eventPrioritySecondarySortingOrder = 1;
    EXPECT_GT(Client::SortEventByHighestSecondaryDate(*other, *running, account), 0);
    // The priority goes before both: a low one sends the event to the back despite its better
    // secondary order.
    event->_eventPrioritySortingOrder = ScheduleEventPrioritySortingOrder::LowPriority;
    EXPECT_LT(Client::SortEventByHighestSecondaryDate(*other, *running, account), 0);
    EXPECT_EQ(Client::SortEventByHighestSecondaryDate(*other, *other, account), 0);
    // An event without a record goes behind the known ones, and two such are equal. Sorting needs
    // this, as an event must never come before itself.
    EXPECT_GT(Client::SortEventByHighestSecondaryDate(*lost, *running, account), 0);
    EXPECT_EQ(Client::SortEventByHighestSecondaryDate(*lost, *lost, account), 0);
    EXPECT_TRUE(TookError("lost"));
}

TEST_F(ScheduledEventUtilityTest, RunningEventsSellTheirCurrencies) {
    using Client = ClientScheduledEventUtility;
    auto* fair = Get<ScheduledEventData>("fair");
    // The currencies belong to the fair by its record, but they count only while the player has it
    // running.
    EXPECT_FALSE(Client::IsEventCurrency(Get<CurrencyData>("tokens"), account));
    EXPECT_FALSE(Client::GetSpecialStoreEntryDataIfEventActive(fair, account));
    Run("fair");
    const IStoreData* store = nullptr;
    EXPECT_TRUE(Client::IsEventCurrency(Get<CurrencyData>("tokens"), account, &store));
    // The answer points at the store inside the event record itself, so it is valid only as long
    // as that record is.
    EXPECT_EQ(store, &fair->_rotatingEventStore);
    // Medals come from the other source, the bundle catalogue that the event refers to.
    EXPECT_TRUE(Client::IsEventCurrency(Get<CurrencyData>("medals"), account, &store));
    EXPECT_EQ(store, Get<StoreCatalogData>("bundles"));
    // The pointer still holds the catalogue from the call before; a currency of no event has to
    // set it back to null.
    EXPECT_FALSE(Client::IsEventCurrency(Get<CurrencyData>("gold"), account, &store));
    EXPECT_FALSE(store);
    // The offer is found through the specials tab of the store globals, where it names the fair as
    // its event. No entry there names the plain event, so that one has none.
    EXPECT_EQ(Client::GetSpecialStoreEntryDataIfEventActive(fair, account), Get<StoreEntryData>("offer"));
    EXPECT_FALSE(Client::GetSpecialStoreEntryDataIfEventActive(event, account));
}
