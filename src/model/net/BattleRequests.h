#pragma once
#include "engine/base/Nullable.h"
#include "model/account/UserAccount.h"
#include "model/loot/LootData.h"
#include "model/net/BaseRequest.h"
#include "model/net/Endpoint.h"
#include "model/pvp/LeaderboardResult.h"
#include "model/pvp/PvPArenaMatch.h"

struct BattleResult;
struct RecentBattleHistory;

struct BattleStartRequest : BaseRequest {
    RECORD(BattleStartRequest, BaseRequest)
    std::string AccountID;
    BattleDataReference BattleData;
    std::vector<std::string> Characters;  // unit ids
    std::string PvPOpponentId;
};
struct BattleStartResponse {
    RECORD(BattleStartResponse)
    int BattleRandomSeed = 0;
    std::string BattleGuid;  // the id of the result to come
    std::shared_ptr<::UserAccount> UserAccount;
};

struct BattleCompleteRequest : BaseRequest {
    RECORD(BattleCompleteRequest, BaseRequest)
    std::string AccountID;
    Shared<BattleResult> Result;
};
struct BattleCompleteResponse {
    RECORD(BattleCompleteResponse)
    Nullable<std::vector<LootData>> Loot;
    std::shared_ptr<::UserAccount> UserAccount;
    std::vector<LeaderboardEntry> LeaderboardEntries;
};

struct BattleResultsRequest : BaseRequest {
    RECORD(BattleResultsRequest, BaseRequest)
    std::vector<std::string> BattleRequests;  // ids of stored results
};
struct BattleResultsResponse {
    RECORD(BattleResultsResponse)
    std::vector<Shared<BattleResult>> BattleResults;
};

struct PvPMatchesRefreshRequest : BaseRequest {
    RECORD(PvPMatchesRefreshRequest, BaseRequest)
    std::string AccountId;
    bool IncludeMatchesWithMissingRecords = false;
};
struct PvPMatchesRefreshResponse {
    RECORD(PvPMatchesRefreshResponse)
    std::vector<PvPArenaMatch> Matches;
};

struct LeaderboardHistoryResponse {
    RECORD(LeaderboardHistoryResponse)
    Shared<LeaderboardResult> Result;
};
struct ClaimLeaderboardRewardRequest : BaseRequest {
    RECORD(ClaimLeaderboardRewardRequest, BaseRequest)
    std::string AccountID;
    std::string LeaderboardDataId;
};
struct ClaimLeaderboardRewardResponse {
    RECORD(ClaimLeaderboardRewardResponse)
    Shared<LeaderboardResult> Result;  // of the cycle that was claimed
    Shared<LeaderboardResult> Current;
    std::shared_ptr<::UserAccount> UserAccount;
};

struct FarmBattleRequest : BaseRequest {
    RECORD(FarmBattleRequest, BaseRequest)
    std::string AccountID;
    BattleDataReference BattleData;
    int Attempts = 0;
};
struct FarmBattleResponse {
    RECORD(FarmBattleResponse)
    std::vector<LootData> Loot;
    std::shared_ptr<::UserAccount> UserAccount;
};

struct BlitzCloneTowerRequest : BaseRequest {
    RECORD(BlitzCloneTowerRequest, BaseRequest)
    std::string AccountID;
};
struct BlitzCloneTowerResponse {
    RECORD(BlitzCloneTowerResponse)
    std::vector<LootData> Loot;
    std::shared_ptr<::UserAccount> UserAccount;
};
struct CloneTowerRefreshRequest : BaseRequest {
    RECORD(CloneTowerRefreshRequest, BaseRequest)
    bool DebugForceRefresh = false;
    std::string AccountID;
};
struct CloneTowerRefreshResponse {
    RECORD(CloneTowerRefreshResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};

inline constexpr Endpoint<BattleStartRequest, BattleStartResponse> BATTLE_START{{"api/battle/battlestart", "BattleStart"}};
inline constexpr Endpoint<BattleCompleteRequest, BattleCompleteResponse> BATTLE_COMPLETE{{"api/battle/battlecomplete"}};
inline constexpr Endpoint<BattleResultsRequest, BattleResultsResponse> BATTLE_RESULTS{
    {"api/battle/battleResults", nullptr, Retry::OnlyIfAsked}};
inline constexpr Endpoint<void, RecentBattleHistory> RECENT_BATTLE_HISTORY{
    {"api/battle/recentbattlehistory/{0}", nullptr, Retry::OnlyIfAsked}};
inline constexpr Endpoint<PvPMatchesRefreshRequest, PvPMatchesRefreshResponse> REFRESH_PVP_MATCHES{
    {"api/battle/pvpmatchesrefresh", nullptr, Retry::OnlyIfAsked}};
inline constexpr Endpoint<void, LeaderboardHistoryResponse> LEADERBOARD_HISTORY{
    {"api/battle/leaderboard/{0}/account/{1}/limit/{2}", nullptr, Retry::OnlyIfAsked}};
inline constexpr Endpoint<ClaimLeaderboardRewardRequest, ClaimLeaderboardRewardResponse> CLAIM_LEADERBOARD_REWARD{
    {"api/battle/claimleaderboardreward", "ClaimLeaderboardReward", Retry::None}};
inline constexpr Endpoint<FarmBattleRequest, FarmBattleResponse> FARM_BATTLE{{"api/battle/farmbattle", "FarmBattle"}};
inline constexpr Endpoint<BlitzCloneTowerRequest, BlitzCloneTowerResponse> BLITZ_CLONE_TOWER{
    {"api/battle/blitzclonetower", "BlitzCloneTower", Retry::Offered, RewardSource::CloneTowerBlitz}};
inline constexpr Endpoint<CloneTowerRefreshRequest, CloneTowerRefreshResponse> REFRESH_CLONE_TOWER{
    {"api/battle/refreshclonetower", "RefreshCloneTower"}};
