/*
 * Tests what an alliance's altars take and pay: a function is chosen for a slot, gifts of
 * materials and currency raise its level, and a daily claim pays the player and the alliance.
 * Altars are read through AllianceOfNow, so moving the clock and reading again brings the new day,
 * along with the gifts of members whom nobody plays. The requests are put together from JSON
 * fragments.
 */
#include "engine/base/Clone.h"
#include "engine/content/Content.h"
#include "model/account/UserAllianceInfo.h"
#include "model/net/AllianceRequests.h"
#include "server/AllianceLife.h"
#include "tests/server/CallerTest.h"

static constexpr double DAY = 86'400;
static constexpr const char* ME = R"("AccountId": "me")";

/// The owls by the game's own records: the player leads them.
struct AltarCallsTest : CallerTest {
    AltarCallsTest()
        : CallerTest(Content::FolderBesideProgram() / "records") {
        Server.Groups.Create("The Owls", "me", true, "owls");
        Server.Groups.Put({"me", "owls", AllianceRole::Leader, 0, Clock::Now(), true});
        // Enough for several days of gifts, yet few enough that asking for 101 is more than he
        // has.
        Give({Loot(LootType::CraftItem, 100, "bog-iron"), Loot(LootType::Currency, 50, "embers")});
    }

    std::shared_ptr<Alliance> Owls() { return AllianceOfNow(Server, "owls"); }
    // The alliance is held only by a temporary here, so the altar is copied before that goes. The
    // slot exists and has its GUID even while nothing is built on it.
    AllianceStatue Altar() { return Cloned(Owls()->AllianceStatueInfo.Statues.at(0)); }
    std::string Slot(const std::string& more) {
        // Ends in a comma, so something has to follow.
        return Format(R"("AccountId": "me", "StatueSlotId": "{0}", )", Altar().GUID) + more;
    }
    std::string Function(const char* id) { return Slot(Format(R"("StatueDataId": "{0}")", id)); }
    std::string Iron(int count) { return Slot(Format(R"("CraftingMatsToConvert": {"bog-iron": {0}})", count)); }
    void SetLevel(int level) {
        const auto owls = Owls();
        owls->AllianceProgression.CurrentLevel = level;
        Server.Groups.Store(*owls);
    }
    // Claims in earnest: a call that finds loot uses up the day.
    std::string Claimed() { return Text(Do(CLAIM_ALLIANCE_STATUE_REWARDS, ME).Loot); }
};

TEST_F(AltarCallsTest, WhatIsGivenRaisesAnAltarUpToTheDaysAllowanceAndTheAlliancesLevel) {
    EXPECT_EQ(Refused(ADD_ALLIANCE_STATUE_XP, Iron(1)), "409 Nothing has been built there yet.");
    EXPECT_EQ(Refused(CHANGE_ALLIANCE_STATUE, Function("gold")), "404 There is no such altar");
    Do(CHANGE_ALLIANCE_STATUE, Function("altar-of-song"));
    EXPECT_EQ(Refused(CHANGE_ALLIANCE_STATUE, Function("altar-of-song")), "409 Your alliance has that altar already.");

    // Seven gifts that must be refused. 31 iron at 40 each make 1,240, just over the 1,200 that a
    // day allows.
    for (const char* gifts :
         {R"("CraftingMatsToConvert": {"bog-iron": -5})", R"("CurrenciesToConvert": {"gold": 5})",
          R"("CurrenciesToConvert": {"bog-iron": 5})", R"("CraftingMatsToConvert": {"bog-iron": 101})",
          R"("CraftingMatsToConvert": {"bog-iron": 31})", R"("DebugLevelUp": true)", R"("DebugLevelUp": false)"})
        EXPECT_NE(Refused(ADD_ALLIANCE_STATUE_XP, Slot(gifts)), "") << gifts;
    // 15 iron at 40 and 40 embers at 15 are 600 each: together the day's whole allowance, and
    // exactly one level.
    Do(ADD_ALLIANCE_STATUE_XP, Slot(R"("CraftingMatsToConvert": {"bog-iron": 15}, "CurrenciesToConvert": {"embers": 40})"));
    EXPECT_EQ(Has("bog-iron"), 85);
    EXPECT_EQ(Has("embers"), 10);
    EXPECT_EQ(Altar().Level, 2) << "1,200 fill the first level";
    EXPECT_EQ(Altar().XPProgress, 0);
    // The alliance's level is checked before the day's allowance. Only once the level is raised
    // does the same gift meet the other refusal.
    EXPECT_EQ(Refused(ADD_ALLIANCE_STATUE_XP, Iron(1)),
              "409 That altar can't grow any further. Raise your alliance's level first.");
    SetLevel(2);
    EXPECT_EQ(Refused(ADD_ALLIANCE_STATUE_XP, Iron(1)), "409 That is more than you may give in one day.");
    // Two days of 1,200 make 2,400. The second level takes 2,000 of them, and 400 are left.
    for (int day = 1; day <= 2; day++) {
        Clock::Stop(MONDAY_NOON + day * DAY);
        Do(ADD_ALLIANCE_STATUE_XP, Iron(30));
    }
    EXPECT_EQ(Altar().Level, 3);
    EXPECT_EQ(Altar().XPProgress, 400) << "what is left over goes on";
    Do(CHANGE_ALLIANCE_STATUE, Function("altar-of-embers"));
    // Another function keeps the level that was reached.
    EXPECT_EQ(Altar().Level, 3);
}

TEST_F(AltarCallsTest, NoneGrowsBeyondItsLastReward) {
    // An altar may be one level ahead of its alliance, but not beyond 10.
    for (auto [level, highest] : {std::pair(8, 9), {9, 10}, {10, 10}}) {
        SetLevel(level);
        EXPECT_EQ(Owls()->AllianceStatueInfo.MaxUpgradeLevel, highest) << level;
    }
}

TEST_F(AltarCallsTest, EachDayEveryAltarPaysOnce) {
    // A claim that finds nothing doesn't use up the day, or the next one would be refused.
    EXPECT_EQ(Claimed(), "") << "nothing is built";
    Do(CHANGE_ALLIANCE_STATUE, Function("altar-of-embers"));
    const int gold = Has("gold");
    EXPECT_EQ(Claimed(), "gold 300, war-horns 5");
    EXPECT_EQ(Has("gold"), gold + 300);
    // The gold goes to the player, the horns to the alliance.
    EXPECT_EQ(Owls()->Currencies.Items["war-horns"].Amount, 5);
    EXPECT_EQ(Refused(CLAIM_ALLIANCE_STATUE_REWARDS, ME), "409 The altars have nothing for you today. Come back tomorrow.");

    Clock::Stop(MONDAY_NOON + DAY);
    Server.Groups.Put({"me", "owls", AllianceRole::Leader, Clock::Now() - 60, Clock::Now(), true});
    EXPECT_NE(Refused(CLAIM_ALLIANCE_STATUE_REWARDS, ME), "") << "he has only just joined";
    Server.Groups.Put({"me", "owls", AllianceRole::Leader, 0, Clock::Now(), true});
    // The refusal before didn't use up this day either.
    EXPECT_EQ(Claimed(), "gold 300, war-horns 5");
}

TEST_F(AltarCallsTest, WhomNobodyPlaysGivesOnceADayAlsoWhileNobodyLooks) {
    Do(CHANGE_ALLIANCE_STATUE, Function("altar-of-the-owl"));
    // Level 5 leaves room for whatever is given below, so no gift is lost to the limit.
    SetLevel(5);
    for (int i = 0; i < 7; i++)
        Server.Groups.Put({Neighbours::MadeUpId("owls", i), "owls", AllianceRole::Member, Clock::Now(), 0, false});
    // Adds the levels already filled to the progress: level 3 with 400 is 1,200 + 2,000 + 400 =
    // 3,600.
    auto total = [&] {
        int sum = Altar().XPProgress;
        for (int level = 1; level < Altar().Level; level++)
            sum += level == 1 ? 1200 : level == 2 ? 2000 : level == 3 ? 3000 : 4200;
        return sum;
    };
    // Still Monday, shortly before midnight. Seven members give at most 360 each, so 2,520.
    Clock::Stop(MONDAY_NOON + 11.9 * 3600);
    const int first = total();
    EXPECT_GT(first, 0);
    EXPECT_LE(first, 7 * 360);
    EXPECT_EQ(total(), first) << "not again that day";
    // Late on Thursday. A single reading has to make up for three days, with 120 to 360 from each
    // member a day.
    Clock::Stop(MONDAY_NOON + 3.49 * DAY);
    EXPECT_GE(total(), first + 3 * 7 * 120);
    EXPECT_LE(total(), first + 3 * 7 * 360);
}

TEST_F(AltarCallsTest, AfterAClockThatRanAheadTheyGiveAgainTheNextDay) {
    Do(CHANGE_ALLIANCE_STATUE, Function("altar-of-embers"));
    Clock::Stop(MONDAY_NOON + 10 * DAY);
    EXPECT_NE(Claimed(), "");
    Clock::Stop(MONDAY_NOON);
    // Lets the server meet the earlier time before the next day comes. A claim still dated ten
    // days ahead would otherwise stand in the way of Tuesday's.
    SignIn();
    Clock::Stop(MONDAY_NOON + DAY);
    EXPECT_NE(Claimed(), "");
}
