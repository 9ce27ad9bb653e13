/*
 * Checks the alliance's time limits against a stopped clock, and the levels that unlock altars.
 */
#include "model/alliance/AllianceUtility.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceStatueGlobalsData.h"
#include "tests/model/RulesTest.h"

struct AllianceUtilityTest : RulesTest {
    AllianceUtilityTest()
        : RulesTest(
              R"([{"GlobalsData": "globals", "_allianceJoinCooldownTimerHours": 24, "_allianceLeaderDaysBeforeMemberPromotion": 30}])") {
        // At noon, midnight is 12 hours away, so a new day can be told from 24 hours gone by.
        Clock::Stop(NOON);
    }
    static constexpr double NOON = 20000 * 86400.0 + 43200, HOUR = 3600, DAY = 86400;
};

TEST_F(AllianceUtilityTest, NewMembersAndAbsentLeaders) {
    for (auto [hours, isOn] : {std::pair(23.99, true), {24.0, false}}) {
        UserAllianceInfo user;
        user.JoinTimestamp = NOON - hours * HOUR;
        EXPECT_EQ(AllianceUtility::IsOnCooldown(user, manager), isOn) << hours;
    }
    // Exactly 30 days still counts as recent, unlike the cooldown above, which is over at exactly
    // 24 hours.
    for (auto [days, isGone] : {std::pair(30.0, false), {30.01, true}}) {
        AllianceInfo info;
        info.Alliance.Edit().LastLeaderLoginTime = NOON - days * DAY;
        EXPECT_EQ(AllianceUtility::NoLeaderHasLoggedInRecently(info), isGone) << days;
    }
}

TEST_F(AllianceUtilityTest, AltarsPayOnceADay) {
    // The day turns at midnight, not 24 hours after the claim: 12 hours and a second ago was
    // yesterday, 12 hours ago is today. The third has claimed nothing but joined an hour ago,
    // inside the cooldown.
    for (auto [joined, claimed, can] : {std::tuple(NOON - 2 * DAY, NOON - 12 * HOUR - 1, true),
                                        {NOON - 2 * DAY, NOON - 12 * HOUR, false},
                                        {NOON - HOUR, 0.0, false}}) {
        UserAllianceInfo user;
        user.JoinTimestamp = joined;
        user.LastStatueClaimTime = claimed;
        EXPECT_EQ(AllianceUtility::CanClaimAllianceStatueRewards(user), can) << NOON - claimed;
    }
}

TEST_F(AllianceUtilityTest, LevelsUnlockAltars) {
    AllianceStatueGlobalsData globals;
    globals._allianceLevelTotalAvailableStatues = {{1, 1}, {5, 2}, {7, 2}, {10, 3}, {20, 5}};
    // Slot 1 opens at level 5, the first with 2 statues, not at 7. Level 0 here means not
    // buildable, and the call writes that 0 over the -1.
    for (auto [index, level] : {std::pair(0, 0), {1, 5}, {2, 10}, {3, 0}, {4, 0}, {5, 0}}) {
        int unlockedAt = -1;
        EXPECT_EQ(AllianceUtility::IsAllianceStatueSlotBuildable(index, &globals, &unlockedAt), level != 0);
        EXPECT_EQ(unlockedAt, level) << index;
    }
}
