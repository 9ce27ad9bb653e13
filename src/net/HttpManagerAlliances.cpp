#include "account/AccountManager.h"
#include "engine/base/MemberName.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/alliance/AllianceStatueData.h"
#include "model/battle/BattleUtility.h"
#include "model/data/StaticDataManager.h"
#include "model/net/AllianceRequests.h"
#include "model/net/BattleResult.h"
#include "net/HttpManager.h"
#include "services/ServiceLocator.h"

template <class Request, class Response>
Task<HttpResponse<Response>> HttpManager::AskInAlliance(Endpoint<Request, Response> endpoint, Request request,
                                                        std::function<Properties()> properties) {
    auto response = co_await Ask(ToldIf(false, endpoint), std::move(request));
    if (response.IsSuccessful())
        Report([&] { Track(endpoint.Event, properties()); });
    co_return response;
}

static std::string AllianceId() { return ServiceLocator::Get<AccountManager>()->UserAccount()->AllianceInfo->AllianceId; }

/// What events tell of the alliance that is loaded.
static HttpManager::Properties LoadedAlliance() {
    const AllianceInfo* info = ServiceLocator::Get<AccountManager>()->AllianceInfo();
    if (!info || !info->Alliance)
        return {{"AllianceId", ""}, {"AllianceName", ""}};
    return {{"AllianceId", info->Alliance->Id}, {"AllianceName", info->Alliance->Name}};
}

// The alliance.

Task<HttpResponse<FindAlliancesResponse>> HttpManager::FindAlliances(std::string searchString, int pageNumber, int pageCount,
                                                                     bool publicOnly) {
    return Ask<FindAlliancesResponse>(CallOf(FIND_ALLIANCES, {pageNumber, pageCount, publicOnly, searchString}));
}

Task<HttpResponse<CreateAllianceResponse>> HttpManager::CreateAlliance(std::string allianceName) {
    CreateAllianceRequest request;
    request.AllianceName = allianceName;
    auto response = co_await Ask(ToldIf(false, CREATE_ALLIANCE), std::move(request));
    if (response.IsSuccessful())
        Report([&] {
            auto* account = response.Value ? response.Value->UserAccount.get() : nullptr;
            Track(CREATE_ALLIANCE.Event,
                  {{"AllianceId", account && account->AllianceInfo ? account->AllianceInfo->AllianceId : ""},
                   {"AllianceName", allianceName}});
        });
    co_return response;
}

Task<HttpResponse<AllianceInfo>> HttpManager::GetAllianceInfo(bool includeMembers) {
    return Ask<AllianceInfo>(CallOf(GET_ALLIANCE_INFO, {CurrentAccount().Id, includeMembers}));
}

Task<HttpResponse<AllianceInfo>> HttpManager::GetAllianceInfoById(std::string groupId, bool includeMembers) {
    return Ask<AllianceInfo>(CallOf(GET_ALLIANCE_INFO_BY_ID, {groupId, CurrentAccount().Id, includeMembers}));
}

Task<HttpResponse<JoinAllianceResponse>> HttpManager::JoinAlliance(std::string allianceId) {
    JoinAllianceRequest request;
    request.AllianceId = allianceId;
    return Ask(JOIN_ALLIANCE, std::move(request), {{"AllianceId", allianceId}});
}

Task<HttpResponse<LeaveAllianceResponse>> HttpManager::LeaveAlliance() {
    return Ask(LEAVE_ALLIANCE, LeaveAllianceRequest(), {{"AllianceId", AllianceId()}});
}

Task<HttpResponse<UserAccount>> HttpManager::DebugSetAllianceJoinCooldown() {
    return Ask<UserAccount>(CallOf(SET_ALLIANCE_JOIN_COOLDOWN, {CurrentAccount().Id}));
}

Task<HttpResponse<ChangeAllianceSettingsResponse>> HttpManager::ChangeAllianceSettings(std::optional<std::string> motto,
                                                                                       Shared<EmblemStorage> emblem,
                                                                                       std::optional<bool> useRaidWaitTime) {
    ChangeAllianceSettingsRequest request;
    request.Motto = motto;
    request.Emblem = std::move(emblem);
    request.UseRaidWaitTime = useRaidWaitTime;
    return AskInAlliance(CHANGE_ALLIANCE_SETTINGS, std::move(request), [motto, useRaidWaitTime] {
        return Properties{{"AllianceId", AllianceId()},
                          {"MottoUpdated", NumberText(motto.has_value())},
                          {"RaidScheduleTimingUpdated", NumberText(useRaidWaitTime.has_value())}};
    });
}

Task<HttpResponse<ManageAllianceRoleResponse>> HttpManager::ManageAllianceRole(std::string memberId,
                                                                               AllianceRoleManageAction action) {
    ManageAllianceRoleRequest request;
    request.AllianceMemberId = memberId;
    request.Action = action;
    return AskInAlliance(MANAGE_ALLIANCE_ROLE, std::move(request), [memberId, action] {
        return Properties{{"AllianceId", AllianceId()}, {"MemberId", memberId}, {"Action", MemberName(action)}};
    });
}

Task<HttpResponse<HandleJoinRequestResponse>> HttpManager::HandleAllianceJoinRequest(std::string requestUserId, bool accept) {
    HandleJoinRequestRequest request;
    request.RequestAccountId = requestUserId;
    request.Accepted = accept;
    return AskInAlliance(HANDLE_JOIN_REQUEST, std::move(request), [requestUserId, accept] {
        return Properties{
            {"AllianceId", AllianceId()}, {"RequestUserId", requestUserId}, {"RequestAccepted", NumberText(accept)}};
    });
}

// Altars.

Task<HttpResponse<ChangeAllianceStatueResponse>> HttpManager::ChangeAllianceStatue(std::string statueSlotId,
                                                                                   const AllianceStatueData* statueData) {
    ChangeAllianceStatueRequest request;
    request.StatueSlotId = std::move(statueSlotId);
    request.StatueDataId = statueData->_guid;
    return AskInAlliance(CHANGE_ALLIANCE_STATUE, std::move(request), [id = statueData->_guid] {
        Properties properties = LoadedAlliance();
        properties["AllianceStatueId"] = id;
        return properties;
    });
}

Task<HttpResponse<AddAllianceStatueXPResponse>> HttpManager::AddAllianceStatueXP(std::string statueSlotId,
                                                                                 std::optional<StringIntDictionary> craftingMats,
                                                                                 std::optional<StringIntDictionary> currencies,
                                                                                 bool isDebug) {
    AddAllianceStatueXPRequest request;
    request.StatueSlotId = std::move(statueSlotId);
    request.CraftingMatsToConvert = std::move(craftingMats);
    request.CurrenciesToConvert = std::move(currencies);
    request.DebugLevelUp = isDebug;
    return AskInAlliance(ADD_ALLIANCE_STATUE_XP, std::move(request), LoadedAlliance);
}

Task<HttpResponse<ClaimAllianceStatueRewardsResponse>> HttpManager::ClaimAllianceStatueRewards() {
    return AskInAlliance(CLAIM_ALLIANCE_STATUE_REWARDS, ClaimAllianceStatueRewardsRequest(), LoadedAlliance);
}

// Raids.

Task<HttpResponse<StartAllianceRaidResponse>> HttpManager::StartAllianceRaid(std::string raidId, bool isSimmed) {
    StartAllianceRaidRequest request;
    request.AllianceRaidId = raidId;
    request.isSimmed = isSimmed;
    return AskInAlliance(START_ALLIANCE_RAID, std::move(request), [raidId] {
        Properties properties{{"RaidId", raidId}};
        for (auto& [key, value] : LoadedAlliance())
            properties[key] = value;
        return properties;
    });
}

Task<HttpResponse<JoinAllianceRaidResponse>> HttpManager::JoinAllianceRaid() {
    return Ask(JOIN_ALLIANCE_RAID, JoinAllianceRaidRequest(), {{"MemberId", CurrentAccount().Id}});
}

Task<HttpResponse<AllianceRaidCancelResponse>> HttpManager::AllianceRaidCancel() {
    return Ask(CANCEL_ALLIANCE_RAID, AllianceRaidCancelRequest());
}

Task<HttpResponse<AllianceRaidBattleSelectionResponse>> HttpManager::AllianceRaidBattleSelection(std::string raidNodeId,
                                                                                                 bool cancel) {
    AllianceRaidBattleSelectionRequest request;
    request.AllianceRaidNodeId = std::move(raidNodeId);
    request.CancelSelection = cancel;
    return Ask(SELECT_ALLIANCE_RAID_BATTLE, std::move(request));
}

Task<HttpResponse<UpdateAllianceRaidNodeOfficerNoteResponse>> HttpManager::UpdateAllianceRaidNote(
    std::string nodeId, std::string text, AllianceRaidNodeOfficerCommand iconId) {
    UpdateAllianceRaidNodeOfficerNoteRequest request;
    request.AllianceRaidNodeId = std::move(nodeId);
    request.OfficerNote = std::move(text);
    request.OfficerCommand = iconId;
    return Ask(UPDATE_ALLIANCE_RAID_NOTE, std::move(request));
}

Task<HttpResponse<AllianceRaidDebugResponse>> HttpManager::AllianceRaidDebug(std::string raidNodeId, bool forceRaidTimeout,
                                                                             bool resetCharacters, int allianceRaidCurrency) {
    AllianceRaidDebugRequest request;
    request.AllianceRaidNodeId = std::move(raidNodeId);
    request.ForceAllianceRaidTimeout = forceRaidTimeout;
    request.ResetCharacters = resetCharacters;
    request.AllianceCurrencyAdd = allianceRaidCurrency;
    return Ask(DEBUG_ALLIANCE_RAID, std::move(request));
}

void HttpManager::AddAllianceRaidVictoryAnalytics(const BattleData* battleData, const BattleResult& battleResult) const {
    if (BattleUtility::GetBattleType(battleData) != BattleType::AllianceRaid ||
        battleResult.Result == BattleProgressState::NotCompleted)
        return;
    const AllianceRaid* raid = _accountManager->AllianceRaid();
    auto* raidData = raid ? ServiceLocator::Get<StaticDataManager>()->Get<AllianceRaidData>(raid->RaidId) : nullptr;
    auto* node = AllianceRaidUtility::GetAllianceRaidNodeFromBattle(battleData);
    if (!raidData || !node || node->_guid != raidData->_winNode._guid)
        return;
    const Alliance& alliance = *_accountManager->AllianceInfo()->Alliance;
    Track("AllianceRaidVictoryEvent", {{"RaidId", raidData->_guid},
                                       {"AllianceId", alliance.Id},
                                       {"AllianceName", alliance.Name},
                                       {"RaidNodesCompleted", NumberText(AllianceRaidUtility::AllianceRaidNodesCompleted(*raid))},
                                       {"TotalMembersContributed", NumberText(raid->MemberInfos.size())}});
}
