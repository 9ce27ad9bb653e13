/*
 * Checks that a fight against a squad from the ladder is decided by the squads and the seed alone.
 * Each play opens a server on the same database file, takes the leading guild's squad as the rival
 * and returns the fight's log. Comparing the logs then shows whether two fights went the same way.
 */
#include "model/battle/BattleData.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardData.h"
#include "model/pvp/PvPArenaMatch.h"
#include "model/time/UnixTimeUtility.h"
#include "server/ArenaLadder.h"
#include "server/GameServer.h"
#include "tests/server/TestServer.h"
#include "tests/Test.h"
#include "tools/fight/Fight.h"

TEST(ArenaFightTest, BothSquadsAndTheSeedDecideItAlsoAfterARestart) {
    const std::filesystem::path folder = TemporaryFolder();
    {
        Fight fight;
        auto play = [&](int seed) {
            // The server lives as long as one call of play, so the next call opens the saved file
            // anew, as a restart would.
            GameServer server(folder / "accounts.db");
            server.MadeUpGuilds = {"First", "Second"};
            // Has to come before View, which would otherwise find no guild at the top of a new
            // database.
            ArenaLadder(server).CatchUp();
            const LeaderboardData& ladder = *fight.Get<GlobalsData>("globals")->_pvpArenaLeaderboard.Data();
            auto rival = std::make_shared<PvPArenaMatch>();
            rival->BattleResult = server.Boards.View(ladder, UnixTimeUtility::NowDateTime(), "", 1).TopEntries[0].BattleResult;
            auto params =
                Fight::Parameters(fight.Get<BattleData>("arena-bout"), seed, {{"brannoc", 20}, {"corvin", 20}, {"odo", 20}});
            params->PvPMatchInfo = rival;
            const BattleResult& result = fight.Play(params);
            EXPECT_LT(result.TimeToCompletion, 120) << "the crowd ends it in time";
            return fight.LogText();
        };
        const std::string first = play(1);
        // Two empty logs would be equal too, so the log must have some length before the
        // comparison means anything.
        EXPECT_GT(first.size(), 1000u);
        // Comparing inside EXPECT_TRUE keeps two long logs out of the message when they differ.
        EXPECT_TRUE(play(1) == first);
        EXPECT_FALSE(play(2) == first);
    }
    // The servers ended with each play and the fight with the block above, so they no longer use
    // the folder when it is deleted.
    std::filesystem::remove_all(folder);
}
