/*
 * These tests play through the arena as one signed-in player: asking for rivals, fighting them,
 * reading the boards and claiming prizes. The fixture loads the records that lie beside the
 * program, fills the ladder with guilds and writes the unlock and the energy straight into the
 * account. Most tests then follow one path: Rivals offers opponents, Meet starts a fight and
 * reports it, and Board, Rank or Claim shows what came of it. That order matters, because a report
 * is refused if its rival wasn't offered. Time moves by stopping the clock at chosen moments, and
 * days are counted from MONDAY_NOON.
 */
#include "engine/content/Content.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserLeaderboardInfo.h"
#include "model/characters/CharacterStats.h"
#include "model/characters/ModData.h"
#include "model/characters/ModInventory.h"
#include "model/net/BattleRequests.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardUtility.h"
#include "model/units/UnitData.h"
#include "tests/server/CallerTest.h"

/// A player of the real game before the arena, with thirty made-up guilds on its ladder.
struct ArenaCallsTest : CallerTest {
    // The base constructor has already loaded the records and signed the player in when this body
    // runs, so Admit finds an account to change.
    ArenaCallsTest()
        : CallerTest(Content::FolderBesideProgram() / "records") {
        for (int i = 0; i < 30; i++)
            Server.MadeUpGuilds.push_back("Guild " + std::to_string(i));
        // A fixed seed makes whatever draws from the default generator repeat from run to run, so
        // a failing test fails again in the same way.
        Random::Default() = Random(1);
        Admit("me");
    }
    // Goes past the calls and edits the stored account. The 99 gauntlets are the number the energy
    // checks count down from: 98 after one start, 97 after two.
    void Admit(const std::string& id) {
        Server.Change(id, [](UserAccount& account) {
            account.FeatureUnlocks.Edit()["open-arena"] = true;
            Caller(account).EditEnergy("gauntlets").EnergyAmount = 99;
        });
    }
    // Puts the clock a minute ahead before it asks, so two calls in a row don't ask at the same
    // moment. Tests that need an exact time must stop the clock again afterwards.
    std::vector<PvPArenaMatch> Rivals() {
        Clock::Stop(Clock::Now() + 60);
        return Do(REFRESH_PVP_MATCHES, R"("AccountId": "me")").Matches;
    }
    // Builds the report of an arena fight and hides the base's Fight, which plays a whole battle
    // instead. The defender's score and the hero's level 99 are wild claims, there to show that
    // the server goes by its own data. The text in more lands inside the CharacterResults array
    // behind the first hero, so it must begin with a comma.
    static std::string Fight(const std::string& start, const std::string& rival, int stars, const std::string& more = "") {
        return Report(
            start, "arena-bout", stars,
            Format(R"("RankBattleInfo": {"DefenderId": "{0}", "DefenderLeaderboardScore": 99999999, "DefenderPrizeTier": 0},
                                "CharacterResults": [{"Character": {"UnitDataID": "brannoc", "CurrentLevel": 99}, "Alive": true}{1}])",
                   rival, more));
    }
    // Start takes one gauntlet and yields the id that the report must carry. Zero stars report a
    // defeat. The same rival can be met several times without asking for new ones.
    BattleCompleteResponse Meet(const PvPArenaMatch& rival, int stars) {
        return Do(BATTLE_COMPLETE, Fight(Start("arena-bout", R"("brannoc")"), rival.OpponentId, stars));
    }
    // Asks for up to 50 lines, enough for the thirty guilds and the player. The result is returned
    // by value, since the parsed reply ends with this method.
    LeaderboardResult Board(const std::string& board, const std::string& account = "me") {
        auto reply =
            FromJson<LeaderboardHistoryResponse>(Ask("api/battle/leaderboard/" + board + "/account/" + account + "/limit/50"));
        return Cloned(*reply.Result);
    }
    // Places count from 1, so 0 can stand for a player who isn't on the ladder yet.
    int Rank() {
        const LeaderboardResult ladder = Board("arena-ladder");
        return ladder.UserEntry ? ladder.UserEntry->Rank : 0;
    }
    ClaimLeaderboardRewardResponse Claim(const std::string& board) {
        return Do(CLAIM_LEADERBOARD_REWARD, Format(R"("LeaderboardDataId": "{0}")", board));
    }
};

// The board is read before the first fight, so it holds the thirty guilds and no line for the
// player.
TEST_F(ArenaCallsTest, TheLadderLeadsFromBeginnersToMasters) {
    const LeaderboardResult ladder = Board("arena-ladder");
    ASSERT_EQ(ladder.TopEntries.size(), 30u);
    EXPECT_FALSE(ladder.UserEntry);
    EXPECT_EQ(ladder.BottomRankEntry->Rank, 30);
    // Starting from the largest int lets the first team pass. After that each team may be at most
    // as strong as the one above it.
    int above = std::numeric_limits<int>::max();
    for (const LeaderboardEntry& entry : ladder.TopEntries) {
        const int power = CharacterStats::CalculateTeamPowerRating(*entry.BattleResult);
        EXPECT_LE(power, above) << entry.Rank;
        EXPECT_EQ(entry.BattleResult->CharacterResults.size(), 4u);
        above = power;
    }
    EXPECT_EQ(ladder.TopEntries.front().BattleResult->CharacterResults[0].Character->CurrentLevel, 20);
    EXPECT_EQ(ladder.TopEntries.back().BattleResult->CharacterResults[0].Character->CurrentLevel, 6);
}

TEST_F(ArenaCallsTest, WhoWinsTakesThePlaceAndWhoLosesKeepsHis) {
    const auto first = Rivals();
    ASSERT_EQ(first.size(), 3u);
    // Ranks 23 to 30 are the last eight places. That fits the distance of eight checked further
    // down if a newcomer is taken to stand at 31, behind all thirty guilds.
    for (const PvPArenaMatch& rival : first)
        EXPECT_GT(rival.OpponentRank, 22);
    const auto won = Meet(first[0], 3);
    ASSERT_EQ(won.LeaderboardEntries.size(), 2u);
    // The first entry belongs to the ladder, where the winner now has his rival's place. The
    // second belongs to the season's board, where the win brought 7 points.
    EXPECT_EQ(won.LeaderboardEntries[0].Rank, first[0].OpponentRank);
    EXPECT_EQ(won.LeaderboardEntries[1].Score, 7) << "banners of the rival's league";
    EXPECT_EQ(Rank(), first[0].OpponentRank);

    const auto next = Rivals();
    // Counts the rivals who stand higher than the player. Two of the three should, so that there
    // is something to climb for.
    int above = 0;
    for (const PvPArenaMatch& rival : next) {
        EXPECT_LE(std::abs(rival.OpponentRank - Rank()), 8);
        EXPECT_NE(rival.OpponentId, "me");
        above += rival.OpponentRank < Rank();
    }
    EXPECT_EQ(above, 2);
    const int rank = Rank();
    EXPECT_EQ(Meet(next[0], 0).LeaderboardEntries[0].Rank, rank);
    // The win brought 7 and the defeat 1, which makes 8.
    EXPECT_EQ(Board("arena-season").UserEntry->Score, 8);
    // Two fights are done today and five more follow. Just three of those still count, so the
    // score goes from 8 to 11 and not to 13.
    for (int i = 0; i < 5; i++)
        Meet(next[0], 0);
    EXPECT_EQ(Board("arena-season").UserEntry->Score, 11) << "five fights a day count";
}

TEST_F(ArenaCallsTest, EachDayHasItsPrizeOnce) {
    EXPECT_EQ(Text(Claim("arena-ladder").Result->LootEarned), "") << "a new player has earned nothing, and that is no fault";
    Meet(Rivals()[0], 3);
    // On the day of the first fight there is nothing to collect yet, and the reply says so with
    // the same flag as for a prize already taken.
    EXPECT_TRUE(Claim("arena-ladder").Result->PreviouslyClaimed);
    // Counted after the fight, so that whatever it paid stays out of the sums below.
    const int laurels = Has("laurels");
    for (int day = 1; day <= 3; day++) {
        Clock::Stop(MONDAY_NOON + 86'400 * day);
        // The shared model code must agree with the server, so it is asked before each claim
        // whether a prize is waiting. The second claim of the same day then gets the flag back,
        // and the laurels grow by 25 a day, to 75 more on the third.
        EXPECT_FALSE(LeaderboardUtility::AlreadyClaimedLastReward(Me(), Get<LeaderboardData>("arena-ladder")));
        const auto claim = Claim("arena-ladder");
        EXPECT_EQ(Text(claim.Result->LootEarned), "laurels 25, gold 400");
        EXPECT_GT(claim.Result->ClaimPrizeRank, 0);
        EXPECT_TRUE(Claim("arena-ladder").Result->PreviouslyClaimed);
        EXPECT_EQ(Has("laurels"), laurels + 25 * day);
    }
    EXPECT_TRUE(Claim("arena-season").Result->PreviouslyClaimed) << "the week isn't over";
    // Exactly one week after the first Monday the season's prize is due, though three days in it
    // was not.
    Clock::Stop(MONDAY_NOON + 86'400 * 7);
    EXPECT_NE(Text(Claim("arena-season").Result->LootEarned), "");
}

// Goes through the refusals one rule at a time. Refused also checks that the account is the same
// before and after each of them.
TEST_F(ArenaCallsTest, WhatDoesntBelongIntoTheArenaIsRefused) {
    const std::string rival = Rivals()[0].OpponentId;
    const std::string battle = R"("BattleData": {"_guid": "arena-bout"}, "Characters": )";
    Give({Loot(LootType::Character, 0, "aurelia"), Loot(LootType::Character, 0, "morwen")});
    EXPECT_EQ(Refused(BATTLE_START, battle + R"(["aurelia", "morwen"])"), "403 The arena admits one epic hero");
    EXPECT_EQ(Refused(BATTLE_START, battle + R"(["brannoc", "brannoc"])"), "400 That squad doesn't fit into the arena");
    EXPECT_EQ(Refused(BATTLE_START, battle + "[]"), "400 That squad doesn't fit into the arena");
    // This start is valid and paid for, so the rival alone is the reason why the report is turned
    // down.
    const std::string start = Start("arena-bout", R"("brannoc")");
    EXPECT_EQ(Energy("gauntlets"), 98);
    EXPECT_EQ(Refused(BATTLE_COMPLETE, Fight(start, "guild-1", 3)), "403 That rival wasn't offered");
    // Starting again while a fight is open costs another gauntlet. A campaign battle that is
    // started twice in a row costs its energy once.
    Start("arena-bout", R"("brannoc")");
    EXPECT_EQ(Energy("gauntlets"), 97) << "who leaves a fight pays for the next";
    Edit([](Caller& me) { me.EditEnergy("gauntlets").EnergyAmount = 0; });
    EXPECT_EQ(Refused(BATTLE_START, battle + R"(["brannoc"])"), "402 You can't afford that");
    // The gauntlets are still at 0 here. The answer is nevertheless about the lock, which shows
    // that the lock is checked before the price.
    Server.Change("me", [](UserAccount& account) { account.FeatureUnlocks.Edit()["open-arena"] = false; });
    EXPECT_EQ(Refused(BATTLE_START, battle + R"(["brannoc"])"), "403 That isn't unlocked yet");
}

// A line on the ladder carries the squad as the server knows it, with levels, abilities and
// stones, so that others can fight it while its owner is away.
TEST_F(ArenaCallsTest, OthersMeetTheSquadOfTheLastFightToItsLastStone) {
    Give({Loot(LootType::Mod, 1, AllRecords<ModData>().front()->_guid)});
    Edit([](Caller& me) {
        Character& brannoc = me.EditHero("brannoc");
        brannoc.AbilityUpgrades["over-here"] = 2;
        // The stone given above has the id 1. The link has to be made on both sides: the stone
        // names its hero, and the hero's board lists the stone's id.
        Mod& stone = me.EditStone(1);
        stone.CharacterEquipped = "brannoc";
        const std::string board = Records().Get<UnitData>("brannoc")->_modBoards.list.at(0)._guid;
        // The right-hand assignment runs first and creates the board's entry through operator[],
        // then the same id becomes the current board.
        brannoc.CurrentModBoard = brannoc.ModBoards[board].ModBoardDataId = board;
        // One slot, holding the stone with the id 1. The first 1 is a count and the second an id.
        brannoc.ModBoards[board].EquippedMods.assign(1, 1);
    });
    Meet(Rivals()[0], 0);
    // Taken after the fight, so it holds everything the fight may have changed. The report claimed
    // level 99, which must not turn up in the line that the other player reads.
    const std::string worn = ToJson(Hero("brannoc"));
    SignIn("you");
    const LeaderboardResult ladder = Board("arena-ladder", "you");
    const BattleResult& met = *ladder.BottomRankEntry->BattleResult;
    ASSERT_EQ(met.AccountId, "me");
    EXPECT_EQ(ToJson(*met.CharacterResults.at(0).Character), worn) << "not what the client said";
    EXPECT_EQ(met.CharacterResults.at(0).EquippedMods->at(0)->ModId, 1);
}

// Level 1 makes the player weaker than the guilds around him, so the place he won can't be held
// overnight.
TEST_F(ArenaCallsTest, WhoIsWeakerSinksAPlaceANight) {
    const auto rivals = Rivals();
    Edit([](Caller& me) { me.EditHero("brannoc").CurrentLevel = 1; });
    Meet(rivals[0], 3);
    const int rank = Rank();
    Clock::Stop(MONDAY_NOON + 86'400);
    EXPECT_EQ(Rank(), rank + 1);
    Clock::Stop(MONDAY_NOON + 86'400 * 3);
    // Two more nights have passed since the last look, and both must show. Thirty guilds and the
    // player make 31 places, so a rank of 23 sinks to 26, while 29 stops at 31.
    EXPECT_EQ(Rank(), std::min(rank + 3, 31));
}

// Fights dated ten days ahead must not block the player once the clock is right again, neither by
// using up the day's fights nor by making a prize look claimed.
TEST_F(ArenaCallsTest, AfterAClockThatRanAheadFightsCountAndPayTheNextDay) {
    Clock::Stop(MONDAY_NOON + 10 * 86'400);
    const auto rivals = Rivals();
    // Six fights are one more than count in a day, so the count of that later day is full.
    for (int i = 0; i < 6; i++)
        Meet(rivals[0], 3);
    Clock::Stop(MONDAY_NOON);
    SignIn();
    Clock::Stop(MONDAY_NOON + 86'400);
    // Two entries mean that the fight counted on the ladder and for the season. If the old count
    // still held, the season's entry would be the one to go missing.
    EXPECT_EQ(Meet(Rivals()[0], 3).LeaderboardEntries.size(), 2u) << "also on the season's board";
    Clock::Stop(MONDAY_NOON + 2 * 86'400);
    EXPECT_NE(Text(Claim("arena-ladder").Result->LootEarned), "");
}

// The client decides how long its report is, but what is stored for a line has to stay small.
TEST_F(ArenaCallsTest, WhateverIsReportedALineOfTheLadderStaysShort) {
    // Both lists begin with their first element, so the loop can put a comma before each further
    // one. It ends with 20,000 of each.
    std::string stats = R"("0": {})", enemies = "{}";
    for (int i = 1; i < 20'000; i++) {
        stats += Format(R"(, "{0}": {{}})", i);
        enemies += ", {}";
    }
    // Doubled braces come out of Format as single ones. Behind the statistics six of them become
    // three, closing TrackedDealtStats, StatTracker and the hero's entry.
    Do(BATTLE_COMPLETE, Report(Start("arena-bout", R"("brannoc")"), "arena-bout", 3,
                               Format(R"("RankBattleInfo": {{"DefenderId": "{0}"}}, "EnemyResults": [{1}], "CharacterResults": [
                         {{"Character": {{"UnitDataID": "brannoc"}}, "StatTracker": {{"TrackedDealtStats": {{{2}}}}}}}])",
                                      Rivals()[0].OpponentId, enemies, stats)));
    // Looks into the database itself, because a reply could be shortened while the stored text was
    // not.
    EXPECT_LT(std::stoi(Server.Data.Run("SELECT max(length(result)) FROM score WHERE owner = 'me'")[0][0]), 10'000);
}

TEST_F(ArenaCallsTest, ADamagedLineClosesTheArenaForNobody) {
    const std::string rival = Rivals()[0].OpponentId;
    // A lone brace is no complete JSON, so the squad in this row can't be read.
    Server.Data.Run("UPDATE score SET result = '{' WHERE owner = ?", {rival});
    EXPECT_EQ(Board("arena-ladder").TopEntries.size(), 30u);
    for (const PvPArenaMatch& match : Rivals())
        EXPECT_NE(match.OpponentId, rival) << "he has no squad to meet";
    // The next day the ladder has a night behind it, and the unreadable row must not stop that or
    // drop out of the count.
    Clock::Stop(MONDAY_NOON + 86'400);
    EXPECT_EQ(Board("arena-ladder").TopEntries.size(), 30u);
    EXPECT_TRUE(TookError(rival + " is damaged"));
}
