#include "engine/base/MemberName.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterStats.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/StaticDataManager.h"
#include "model/net/BattleRequests.h"
#include "model/net/RecentBattleHistory.h"
#include "model/pvp/LeaderboardData.h"
#include "model/units/UnitData.h"
#include "net/HttpManager.h"
#include "services/DebugUtility.h"
#include "services/ServiceLocator.h"

static std::string TypeName(const BattleData* battle) { return MemberName(BattleUtility::GetBattleType(battle)); }

Task<HttpResponse<BattleStartResponse>> HttpManager::BattleStart(BattleData* battle, std::vector<Shared<Character>> characters,
                                                                 std::string opponentId) {
    BattleStartRequest request;
    request.BattleData = battle;
    for (auto& character : characters)
        request.Characters.push_back(character->UnitDataID);
    request.PvPOpponentId = std::move(opponentId);
    Properties properties{{"BattleId", battle->_guid},
                          {"BattleType", TypeName(battle)},
                          {"MainLeader", characters.empty() ? "" : request.Characters.front()},
                          {"Characters", UnwrapListToString(request.Characters, true)}};
    return Ask(BATTLE_START, std::move(request), std::move(properties));
}

Task<HttpResponse<BattleCompleteResponse>> HttpManager::BattleComplete(Shared<BattleResult> battleResult, bool allowRetry) {
    BattleCompleteRequest request;
    request.Result = battleResult;
    Identify(request);
    ServerCall call = CallOf(BATTLE_COMPLETE, request);
    call.Endpoint.OnFailure = allowRetry ? Retry::Offered : Retry::ByItself;
    if (!battleResult->Id.empty())
        call.Id = battleResult->Id;
    auto response = co_await Ask<BattleCompleteResponse>(std::move(call));
    if (response.IsSuccessful())
        Report([&] { TrackBattleComplete(*battleResult, response.Value ? response.Value->Loot : std::vector<LootData>()); });
    co_return response;
}

template <class References> static std::string IdsOf(const References& references) {
    std::vector<std::string> ids;
    for (auto& reference : references)
        ids.push_back(reference.Data() ? reference._guid : "");
    return HttpManager::UnwrapListToString(ids, true);
}

void HttpManager::TrackBattleComplete(const BattleResult& result, const std::vector<LootData>& loot) const {
    auto* battle = ServiceLocator::Get<StaticDataManager>()->Get<BattleData>(result.BattleId);
    if (!battle)
        return;
    Properties properties{{"BattleId", result.BattleId},
                          {"BattleType", TypeName(battle)},
                          {"BattleResult", MemberName(result.Result)},
                          {"BattleDuration", NumberText(result.TimeToCompletion)},
                          {"TimedOut", NumberText(result.TimedOut)},
                          {"ForceQuit", NumberText(result.ForceQuit)},
                          {"Characters", UnwrapListToString(result.CharacterIds(), true)}};
    if (!result.Formations.IsNull())
        properties["Formations"] = IdsOf(result.Formations);
    properties["Tactics"] = IdsOf(result.Tactics);
    if (result.RankBattleInfo) {
        properties["AttackerRank"] = NumberText(result.RankBattleInfo->AttackerRank);
        properties["AttackerPower"] = NumberText(CharacterStats::CalculateTeamPowerRating(result));
        properties["DefenderRank"] = NumberText(result.RankBattleInfo->DefenderRank);
        properties["DefenderPower"] = NumberText(CharacterStats::CalculateEnemyTeamPowerRating(result));
    }
    properties["LeaderboardScore"] = NumberText(result.LeaderboardScore);
    properties["CloneTowerFloor"] = NumberText(result.CloneTowerFloor);
    if (BattleUtility::GetBattleType(battle) == BattleType::DailyDungeon)
        properties["SkipAheadUsed"] = NumberText(result.DailyDungeonResult.value().SkipAheadUsed);
    properties["LeaderAbilitiesUsed"] = BuildActiveAbilitiesUsedString(result.CharacterResults, false);
    properties["EpicAbilitiesUsed"] = BuildActiveAbilitiesUsedString(result.CharacterResults, true);
    Track("BattleComplete", properties);
    AddLootAnalytics(loot, RewardSource::Battle, result.BattleId, "");
    AddAllianceRaidVictoryAnalytics(battle, result);
}

static int AbilityUses(const CharacterBattleResult& result, bool epicAbility) {
    auto* unit =
        result.Character ? ServiceLocator::Get<StaticDataManager>()->Get<UnitData>(result.Character->UnitDataID, true) : nullptr;
    auto* characterClass = unit ? dynamic_cast<const CharacterClassData*>(unit->_class.Data()) : nullptr;
    if (!characterClass)
        return 0;
    const IUnlockableAbility* wanted = epicAbility ? &characterClass->_epicAbility : &characterClass->_activeAbility;
    int count = 0;
    for (auto& [abilityId, uses] : result.AbilityUsages)
        if (CharacterUtils::GetAbilityWrapper(characterClass, abilityId) == wanted)
            count = uses;
    return count;
}

std::string HttpManager::BuildActiveAbilitiesUsedString(const std::vector<CharacterBattleResult>& characters, bool epicAbility) {
    std::string text;
    for (const CharacterBattleResult& result : characters)
        text += NumberText(AbilityUses(result, epicAbility)) + ",";
    return text;
}

Task<HttpResponse<BattleResultsResponse>> HttpManager::GetBattleResults(std::vector<std::string> battleResultIds) {
    BattleResultsRequest request;
    request.BattleRequests = std::move(battleResultIds);
    return Ask(BATTLE_RESULTS, std::move(request));
}

Task<HttpResponse<RecentBattleHistory>> HttpManager::RecentBattleHistory(std::string battleId) {
    return Ask<::RecentBattleHistory>(CallOf(RECENT_BATTLE_HISTORY, {battleId}));
}

Task<HttpResponse<PvPMatchesRefreshResponse>> HttpManager::RefreshPvPMatches() {
    PvPMatchesRefreshRequest request;
    request.IncludeMatchesWithMissingRecords = DebugUtility::ShowMissingRecordMatches;
    return Ask(REFRESH_PVP_MATCHES, std::move(request));
}

Task<HttpResponse<LeaderboardHistoryResponse>> HttpManager::LeaderboardHistory(const LeaderboardData* leaderboardData,
                                                                               int limitCount, std::string accountId) {
    if (accountId.empty())
        accountId = CurrentAccount().Id;
    return Ask<LeaderboardHistoryResponse>(CallOf(LEADERBOARD_HISTORY, {leaderboardData->_guid, accountId, limitCount}));
}

Task<HttpResponse<ClaimLeaderboardRewardResponse>> HttpManager::ClaimLeaderboardReward(const LeaderboardData* leaderboardData) {
    ClaimLeaderboardRewardRequest request;
    request.LeaderboardDataId = leaderboardData->_guid;
    auto response = co_await Ask(CLAIM_LEADERBOARD_REWARD, std::move(request), {{"LeaderboardId", leaderboardData->_guid}});
    if (response.Value && response.Value->Result)
        Report(
            [&] { AddLootAnalytics(response.Value->Result->LootEarned, RewardSource::Leaderboard, leaderboardData->_guid, ""); });
    co_return response;
}

Task<HttpResponse<FarmBattleResponse>> HttpManager::FarmBattle(BattleData* battle, int attempts) {
    FarmBattleRequest request;
    request.BattleData = battle;
    request.Attempts = attempts;
    return Ask(FARM_BATTLE, std::move(request),
               {{"BattleId", battle->_guid}, {"BattleType", TypeName(battle)}, {"Attempts", NumberText(attempts)}});
}

Task<HttpResponse<BlitzCloneTowerResponse>> HttpManager::BlitzCloneTower() {
    return Ask(BLITZ_CLONE_TOWER, BlitzCloneTowerRequest());
}

Task<HttpResponse<CloneTowerRefreshResponse>> HttpManager::RefreshCloneTower(bool forceReset) {
    CloneTowerRefreshRequest request;
    request.DebugForceRefresh = forceReset;
    return Ask(ToldIf(forceReset, REFRESH_CLONE_TOWER), std::move(request));
}
