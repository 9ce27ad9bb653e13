/*
 * Checks the calls that work only while Server.IsForDevelopers is set: giving heroes and currency,
 * shifting the clock, forcing a daily refresh and starting the dummy battle. The first test leaves
 * the flag alone and expects a 403 from each of them; the others set it before they ask. The
 * request fields shared by the tests are constants of the fixture, which plays in the records that
 * lie beside the program.
 */
#include "engine/content/Content.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserTimeSyncInfo.h"
#include "model/net/AccountRequests.h"
#include "model/net/AchievementRequests.h"
#include "model/net/BattleRequests.h"
#include "model/net/CharacterRequests.h"
#include "model/net/StoreRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/server/CallerTest.h"

struct DeveloperCallsTest : CallerTest {
    DeveloperCallsTest()
        : CallerTest(Content::FolderBesideProgram() / "records") {}

    static constexpr const char* GOLD = R"("Currency": {"_guid": "gold"}, "Amount": 7)";
    static constexpr const char* DUMMY = R"("BattleData": {"_guid": "ab54ed866ea0f465680ac07c85297572"}, "Characters": [])";
    static constexpr const char* FORCED = R"("DebugForceRefresh": true)";
};

TEST_F(DeveloperCallsTest, APlayersServerRefusesThemAll) {
    const std::pair<EndpointTraits, const char*> calls[] = {{DEBUG_CHARACTER, R"("UnitDataId": "odo")"},
                                                            {ADD_CURRENCY, GOLD},
                                                            {SERVER_TIME_OFFSET, R"("ServerOffset": 60)"},
                                                            {REFRESH_DAILY_ACHIEVEMENTS, FORCED},
                                                            {BATTLE_START, DUMMY}};
    for (const auto& [endpoint, fields] : calls)
        EXPECT_EQ(Refused(endpoint, fields), "403 That needs a developer's server") << endpoint.Path;
}

TEST_F(DeveloperCallsTest, ADevelopersServerGivesAndRenews) {
    Server.IsForDevelopers = true;
    const int gold = Has("gold");
    Do(ADD_CURRENCY, GOLD);
    EXPECT_EQ(Has("gold"), gold + 7);
    EXPECT_EQ(Refused(DEBUG_CHARACTER, R"("UnitDataId": "gnasher")"), "404 There is no such hero");
    // The lowest int has no positive counterpart, so negating it would overflow; the call must
    // still answer normally, which Do checks.
    Do(DEBUG_CHARACTER, R"("UnitDataId": "odo", "GearHead": -2147483648, "LoyaltyHearts": -2147483648)");
    // A minute later, so that the time of the forced refresh can be told from an earlier one at
    // noon.
    Clock::Stop(MONDAY_NOON + 60);
    Do(REFRESH_DAILY_ACHIEVEMENTS, FORCED);
    EXPECT_EQ(Me().AchievementInfo->LastDailyRefresh, MONDAY_NOON + 60);
}

TEST_F(DeveloperCallsTest, TheClockIsShiftedForOneAccountAlone) {
    Server.IsForDevelopers = true;
    EXPECT_TRUE(Do(SERVER_TIME_OFFSET, R"("ServerOffset": 86400)").Success);
    Do(ADD_CURRENCY, GOLD);
    // The daily refresh goes by the account's shifted time, a day ahead, though the server's clock
    // still stands at noon.
    EXPECT_EQ(Me().AchievementInfo->LastDailyRefresh, MONDAY_NOON + 86'400);
    EXPECT_EQ(SignIn().TimeSyncInfo->UnixServerTime, MONDAY_NOON + 86'400);
    EXPECT_EQ(UnixTimeUtility::Now(), MONDAY_NOON) << "which tokens are judged by";
    EXPECT_EQ(SignIn("other").TimeSyncInfo->UnixServerTime, MONDAY_NOON);
    // The flag is looked at on each sign-in: without it the shift no longer counts, though nobody
    // took it back.
    Server.IsForDevelopers = false;
    EXPECT_EQ(SignIn().TimeSyncInfo->UnixServerTime, MONDAY_NOON);
}
