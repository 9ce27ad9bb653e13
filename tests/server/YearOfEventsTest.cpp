/*
 * Lets one guild live through a year of the real records and checks that each visit finds
 * something to take and that nothing can be taken twice. Visit is the centre: it sets the clock,
 * signs in, fights through Play, and then goes through the running events with TakeGift,
 * TakeEarned and FeedFire. These work on Guild, a copy of the account that goes stale with each
 * request, so Read must follow whatever changes the account. All loot gathers in Taken, which the
 * yearly test adds up for the first 30 days and can write as a row into a page.
 */
#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "engine/content/Content.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/achievements/AchievementUtility.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/GlobalsData.h"
#include "model/net/AchievementRequests.h"
#include "model/net/BattleRequests.h"
#include "model/net/EventRequests.h"
#include "model/net/MailRequests.h"
#include "tests/server/CallerTest.h"
#include <fstream>

static constexpr double DAY = 86'400;
// Midnight in UTC, so that whole days can be added to it and 18 hours more give the evening of
// that day.
static constexpr double FEBRUARY = 1'769'904'000;  // of 2026, when everything in the records has begun

/// A guild that lives through a year of the game's own records: on each visit it fights, and takes whatever events hold for it.
struct YearOfEventsTest : CallerTest {
    YearOfEventsTest()
        : CallerTest(Content::FolderBesideProgram() / "records") {
        // A fixed seed makes the year run the same way each time.
        Random::Default() = Random(1);
    }

    void BeginOn(double day) {
        // Old accounts go first and the clock is set before SignIn, so that the new account's life
        // begins on the chosen day and not on the one the base fixture uses.
        Server.Data.Run("DELETE FROM account");
        Clock::Stop(day + 18 * 3600);
        SignIn();
    }
    // Replaces Guild as a whole. References into the former account shouldn't be kept across this
    // call.
    void Read() { Guild = Server.Find("me"); }

    // Walks the campaign in its order and keeps the last battle that is both unlocked and within
    // reach, so later worlds win over earlier ones. At least one battle must be open to the guild.
    std::string FurthestBattle() const {
        const BattleData* next = nullptr;
        for (const WorldData* world : Records().Globals()->_mainCampaign.Data()->_worlds)
            for (const BattleData* battle : world->_battles)
                if (!CampaignUtility::IsBattleLocked(*Guild, battle) && CampaignUtility::MeetsBattleRequirements(*Guild, battle))
                    next = battle;
        return next->_guid;
    }

    /// What one does in half an hour: three battles, and the rest is farmed.
    void Play() {
        const std::string vigour = manager.Globals()->_campaignEnergy._guid;
        for (int i = 0; i < 3; i++) {
            // Each battle can open the next one, so the account is read anew before the furthest
            // is looked up.
            Read();
            const std::string battle = FurthestBattle();
            const std::string id = Start(battle, R"("brannoc")");
            Do(BATTLE_COMPLETE, Report(id, battle, 3, R"("EnemiesDefeated": {"gnasher": 12}, "CharacterResults": [
                {"Character": {"UnitDataID": "brannoc"}, "IsLeader": true, "AbilityUsages": {"any": 8}, "StatTracker": {
                 "TrackedDealtStats": {"HitPoints": {"Removed": 4000, "Added": 1100}},
                 "TrackedReceivedStats": {"HitPoints": {"Removed": 2000}}}}])"));
        }
        // Whole rounds only, and at most 12 in one request. If 100 vigour were left at a cost of
        // 6, 16 rounds would fit and 12 would be asked for. With less than one round's worth, no
        // request is sent.
        if (const int rounds = Energy(vigour) / Get<BattleData>("toll-bridge")->_cost._amount; rounds > 0)
            Do(FARM_BATTLE, R"("BattleData": {"_guid": "toll-bridge"}, "Attempts": )" + std::to_string(std::min(rounds, 12)));
        Read();
    }

    void Take(std::vector<LootData> loot) { std::ranges::move(loot, std::back_inserter(Taken)); }

    // Claims the login gift of the day, then sends the very same request again, which must be
    // refused with a status in the 400s.
    void TakeGift(const ScheduledEventData* event) {
        const double today = UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today());
        if (!ScheduledEventUtility::TotalLoginRewardsToClaim(event, *Guild, today))
            return;
        const std::string fields =
            R"("EventId": ")" + event->_guid + R"(", "CustomLoginDate": )" + std::to_string(int64_t(today));
        Take(Do(CLAIM_LOGIN_REWARD, fields).Loot);
        EXPECT_TRUE(Refused(CLAIM_LOGIN_REWARD, fields).starts_with("4")) << event->_guid << " gives twice";
        Read();
    }

    /// Experience for the errands opens levels, so one asks until there is nothing left.
    void TakeEarned(const ScheduledEventData* event) {
        const std::string all = R"("IncludePremium": true, "EventToCollect": ")" + event->_guid + '"';
        // Read runs after each claim, so the condition looks at the account as the claim has left
        // it. Five answers with loot are accepted; a sixth finds claims at 5 and fails the test,
        // which keeps an endless giver from hanging it.
        for (int claims = 0; ScheduledEventUtility::GetActiveEvent(event, *Guild); Read()) {
            const std::vector<LootData> loot = Do(COLLECT_ALL_ACHIEVEMENTS, all).Loot;
            if (loot.empty())
                return;
            Take(loot);
            ASSERT_LT(claims++, 5) << event->_guid << " never stops giving";
        }
    }

    /// What he has brought home for a goal of all players, and what that has reached.
    void FeedFire(const ScheduledEventData* event) {
        const std::string fields = R"("EventId": ")" + event->_guid + '"';
        std::vector<LootBoxData*> boxes;
        if (ScheduledEventUtility::ContributionAmountOwned(*Guild, event) > 0)
            Take(Do(CONTRIBUTE_WORLD_EVENT, fields).Loot);
        // What was just brought may have reached a level, so the account is read again before its
        // prizes are counted. The boxes are filled by that call and not used here.
        Read();
        if (ScheduledEventUtility::ContributionRewardsToClaim(*Guild, event, boxes) > 0)
            Take(Do(CLAIM_CONTRIBUTE_EVENT_REWARDS, fields).Loot);
        Read();
    }

    /// What the letters of events that are over bring.
    void TakeLetters() {
        if (!Guild->MailBox->Inbox.empty())
            Take(Do(CLAIM_MAIL, R"("ClaimAll": true, "DeleteAfterClaim": true)").Loot);
    }

    void Visit(double day) {
        const DateTime date = UnixTimeUtility::FromUnixTime(day);
        SCOPED_TRACE(Format("{0}-{1}-{2}", date.Year(), date.Month(), date.Day()));
        Taken.clear();
        Clock::Stop(day + 18 * 3600);
        SignIn();
        Play();
        // A copy of the list, because the calls in the loop replace Guild, and with it the account
        // that this list belongs to.
        const std::vector<Shared<UserEvent>> running = Guild->EventInfo->ActiveEvents;
        EXPECT_FALSE(running.empty());
        for (const auto& own : running) {
            const auto* event = Get<ScheduledEventData>(own->EventId);
            EXPECT_TRUE(ScheduledEventUtility::IsEventTimeActive(event, *Guild)) << own->EventId << " is left over";
            // At the first meeting try_emplace stores the start itself, so the check below passes.
            // Later it returns the stored start, and a different one is allowed only for events
            // that aren't of the Immediate type.
            double& last = Rounds.try_emplace(own->EventId, own->StartDate).first->second;
            EXPECT_TRUE(own->StartDate == last || event->_scheduleType != ScheduleType::Immediate)
                << own->EventId << " begins twice in a life";
            last = own->StartDate;
            TakeGift(event);
            TakeEarned(event);
            FeedFire(event);
        }
        // Stands before TakeLetters, so that letters from past events can't make up for a day on
        // which the running ones give nothing.
        EXPECT_FALSE(Taken.empty()) << "nothing to take";
        TakeLetters();
    }

    // The level of the pass is the number of its achievements that have been claimed, not merely
    // reached.
    int PassLevel() {
        const auto& levels = Get<ScheduledEventData>("regulars-table")->_achievements.list;
        return int(std::ranges::count_if(levels, [&](const AchievementDataReference& level) {
            return AchievementUtility::StateOf(*Guild, level._guid) == AchievementState::Claimed;
        }));
    }

    // The account as the last Read found it.
    std::shared_ptr<UserAccount> Guild;
    // Loot of the current visit only; Visit empties it at its start.
    std::vector<LootData> Taken;
    std::map<std::string, double> Rounds;  // when each event began last
};

// Who comes and how often. First is the midnight of the first day and Every the number of days
// between visits. Name is also the first cell of the row on the page, so the two must agree.
struct Visitor {
    const char* Name;
    double First;
    int Every;
};

struct YearOfEventsTestFor : YearOfEventsTest, testing::WithParamInterface<Visitor> {};
INSTANTIATE_TEST_SUITE_P(Guild, YearOfEventsTestFor,
                         testing::Values(Visitor{"each day", FEBRUARY, 1}, Visitor{"every third day", FEBRUARY, 3},
                                         Visitor{"each day, from the 29th on", FEBRUARY + 56 * DAY, 1}));

/// Puts a row in the place of the one that begins with the same cell.
static void WriteRow(const std::string& page, const std::string& name, const std::string& row) {
    std::ifstream old(page);
    std::string text, line;
    while (std::getline(old, line))
        text += (line.starts_with("| " + name + " |") ? row : line) + "\n";
    std::ofstream(page) << text;
}

TEST_P(YearOfEventsTestFor, FindsSomethingEachTimeAndNothingTwice) {
    const Visitor& visitor = GetParam();
    BeginOn(visitor.First);
    std::vector<LootData> month;
    int level = 0, finished = 0;
    // All visits of the year go through the checks in Visit, but loot and levels are counted for
    // the first 30 days only.
    for (int day = 0; day < 365; day += visitor.Every) {
        Visit(visitor.First + day * DAY);
        if (day >= 30)
            continue;
        std::ranges::copy(Taken, std::back_inserter(month));
        // Keeps the highest level seen, so that a lower count on a later day doesn't replace it.
        level = std::max(level, PassLevel());
        if (level == 25 && !finished)
            finished = day + 1;
    }
    if (visitor.Every == 1 && visitor.First == FEBRUARY)
        EXPECT_TRUE(finished >= 19 && finished <= 24) << "a season takes three weeks, not " << finished << " days";
    // Without this variable the test ends here, and no page is touched.
    const char* page = std::getenv("FEASTS_PAGE");
    if (!page)
        return;
    std::string row = Format("| {0} |", visitor.Name);
    auto add = [&](int amount) { row += " " + NumberText(amount, "N0") + " |"; };
    // The order of these items, then craft items and level, is the order of the columns on the
    // page.
    for (const char* item : {"gold", "gems", "recruit-scroll", "vigour", "field-notes", "smiths-marks", "moonsilk"}) {
        int amount = 0;
        for (const LootData& loot : month)
            amount += loot._data._guid == item ? loot._amount : 0;
        add(amount);
    }
    int materials = 0;
    for (const LootData& loot : month)
        materials += loot._lootType == LootType::CraftItem ? loot._amount : 0;
    add(materials);
    add(level);
    WriteRow(page, visitor.Name, row);
}

/// Months differ in length: one that lasts longer would be cut off by its own next round, against what its countdown says.
TEST_F(YearOfEventsTest, NoRoundOfAMonthLastsLongerThanFebruary) {
    for (const ScheduledEventData* event : AllRecords<ScheduledEventData>())
        if (event->_scheduleType == ScheduleType::Date && event->_cadence == ScheduleCadence::Monthly)
            EXPECT_LE(event->_durationHours, 28 * 24) << event->_guid;
}
