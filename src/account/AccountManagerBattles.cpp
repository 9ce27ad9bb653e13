/*
 * Runs the requests around battles: starting, completing, farming, the clone tower and leaderboard
 * prizes. Each reply ends in Finish or FinishWithLoot, and methods that return a response give
 * null when Finish reports failure, so callers must test it.
 */
#include "account/ServerAction.h"
#include "model/account/UserInfo.h"
#include "model/net/BattleRequests.h"
#include "model/net/BattleResult.h"
#include "net/HttpManager.h"

Task<Shared<BattleStartResponse>> AccountManager::BattleStart(BattleData* battleData, std::vector<Shared<Character>> characters,
                                                              std::string opponentId) {
    auto reply = co_await _networkManager->BattleStart(battleData, characters, opponentId);
    // The reply is kept in a variable because it is needed twice: first to judge the outcome, then
    // for its value.
    co_return Finish(reply, {"Battle Start Error"}) ? reply.Value : nullptr;
}

Task<Shared<BattleCompleteResponse>> AccountManager::BattleComplete(Shared<BattleResult> battleResult) {
    auto reply = co_await _networkManager->BattleComplete(battleResult);
    if (Finish(reply, {"Battle Completion Error"})) {
        // Listeners run before the caller gets the response, and only for a completed battle.
        OnBattleComplete.Invoke();
        co_return reply.Value;
    }
    // A failed report with a score above 0 is logged with the user's details so that the lost
    // result can be traced; a score of 0 leaves no entry here.
    if (battleResult->LeaderboardScore > 0)
        Log::Error("Failed to report leaderboard score {0} for user {1} {2}", battleResult->LeaderboardScore, _userAccount->Id,
                   _userAccount->UserInfo->GuildName);
    co_return nullptr;
}

Task<std::optional<std::vector<LootData>>> AccountManager::FarmBattle(BattleData* battleData, int attempts) {
    co_return FinishWithLoot(co_await _networkManager->FarmBattle(battleData, attempts), {"Farm Battle Error"});
}

Task<std::optional<std::vector<LootData>>> AccountManager::BlitzCloneTower() {
    co_return FinishWithLoot(co_await _networkManager->BlitzCloneTower(), {"Clone Tower Error"});
}

Task<Shared<ClaimLeaderboardRewardResponse>> AccountManager::ClaimLeaderboardReward(const LeaderboardData* leaderboardData) {
    auto reply = co_await _networkManager->ClaimLeaderboardReward(leaderboardData);
    if (reply.IsLost()) {  // nobody is offered to send it again, and the prize is to be seen
        CatchUp();         // first: then it is the same call
        // The request is repeated once at most. If this reply is lost too, it goes to Finish like
        // any other failure. leaderboardData must stay valid through both calls.
        reply = co_await _networkManager->ClaimLeaderboardReward(leaderboardData);
    }
    co_return Finish(reply, {"Leaderboard Reward Error"}) ? reply.Value : nullptr;
}

Task<bool> AccountManager::RefreshCloneTower(bool forceReset) {
    co_return Finish(co_await _networkManager->RefreshCloneTower(forceReset), {"Error"});
}
