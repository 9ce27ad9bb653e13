/*
 * Shows a leaderboard to anybody who asks, and pays a player for the reward cycle that ended last.
 * Both calls let the ladders catch up before they read a board, so that the view includes what
 * that adds. The ranking and the prize come from Leaderboards; the claim is recorded in the
 * player's own entry for the board.
 */
#include "model/account/UserLeaderboardInfo.h"
#include "model/loot/LootBoxData.h"
#include "model/net/BattleRequests.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "server/AccountClock.h"
#include "server/ArenaLadder.h"
#include "server/DailyDungeon.h"
#include "server/EventLadders.h"
#include "server/GameServer.h"
#include "server/Rewards.h"

static constexpr int MOST_ENTRIES = 100, ENTRIES_BESIDE_A_PRIZE = 5;

static LeaderboardHistoryResponse ShowBoard(GameServer& server, const CallArguments& arguments) {
    const LeaderboardData& board = RequireRecord<LeaderboardData>(arguments.Path.at(0), "leaderboard");
    const AccountClock clock(server, arguments.Path.at(1));
    const auto account = server.Find(arguments.Path.at(1));
    Require(account != nullptr, 404, "There is no such account");
    ArenaLadder(server).CatchUp();
    DailyDungeon(server).CatchUp();
    SendGuildsToEvents(server, *account);
    LeaderboardHistoryResponse response;
    // A limit that isn't a number counts as 0, 250 becomes 100 and -3 becomes 0. Even with 0 the
    // account's own entry is shown, if it has one.
    response.Result = std::make_shared<LeaderboardResult>(
        server.Boards.View(board, UnixTimeUtility::NowDateTime(), LeaderboardUtility::GetOwnerIdForLeaderboard(*account, &board),
                           std::clamp(std::atoi(arguments.Path.at(2).c_str()), 0, MOST_ENTRIES)));
    return response;
}

/// What is stored is the start of the running cycle, not the moment: by that the rules know which cycle was paid.
static ClaimLeaderboardRewardResponse ClaimReward(GameServer& server, Caller& player,
                                                  const ClaimLeaderboardRewardRequest& request) {
    const LeaderboardData& board = RequireRecord<LeaderboardData>(request.LeaderboardDataId, "leaderboard");
    ArenaLadder(server).CatchUp();
    DailyDungeon(server).CatchUp();
    const DateTime now = UnixTimeUtility::NowDateTime();
    const std::string owner = LeaderboardUtility::GetOwnerIdForLeaderboard(player.Account, &board);
    auto view = [&](DateTime date) { return server.Boards.View(board, date, owner, ENTRIES_BESIDE_A_PRIZE); };
    // The prize goes by the previous reward cycle, while the view at the end shows the running
    // one.
    auto ended =
        std::make_shared<LeaderboardResult>(view(LeaderboardUtility::GetPreviousLeaderboardRewardStartDate(&board, now)));
    const bool everEnds = board._rewardCycleType != LeaderboardCycleType::NeverReset;
    // This has to be asked before the new claim is stamped below, or the answer would be about
    // this very claim.
    ended->PreviouslyClaimed = LeaderboardUtility::AlreadyClaimedLastReward(player.Account, &board);
    // A second claim, or one on a board that never resets, pays nothing but still gets both views.
    if (everEnds && !ended->PreviouslyClaimed) {
        if (LootBoxData* prize = Leaderboards::ClaimPrize(player, board, *ended))
            ended->LootEarned = Grant(player, {LootData(LootType::LootBox, 1, prize)});
        // The claim is stamped even when there was no prize, so the cycle is settled either way.
        // ClaimPrize has to run first, as it works with the account as it was before.
        UserLeaderboard& own = Leaderboards::EditBoardOf(player, board, now);
        own.LastClaimedRewardDateTime =
            UnixTimeUtility::ToUnixTime(LeaderboardUtility::GetLeaderboardRewardStartDate(&board, now));
        // 0 stands for no rank yet, so the next counted battle sets it afresh.
        own.HighestRankSinceLastClaim = 0;
    }
    ClaimLeaderboardRewardResponse response;
    response.Result = ended;
    response.Current = std::make_shared<LeaderboardResult>(view(now));
    return response;
}

void AddLeaderboardCalls(GameServer& server) {
    server.OnAnybody(LEADERBOARD_HISTORY, std::bind_front(ShowBoard, std::ref(server)));
    server.On(CLAIM_LEADERBOARD_REWARD, std::bind_front(ClaimReward, std::ref(server)));
}
