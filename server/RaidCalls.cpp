/*
 * Answers the players' calls to start, join or cancel a raid, and one for developers. The handlers
 * open the caller's alliance as an OwnAlliance, check what they require, change RaidInfo and hand
 * the alliance back through Keep. A requirement that fails ends the call, so the checks stand
 * before the first change. How the raid goes on from there is left to FarmRaid, GoOnWithRaid and
 * EndRaid.
 */
#include "engine/base/Random.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidGroupData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/alliance/AllianceStatueGlobalsData.h"
#include "model/alliance/AllianceUtility.h"
#include "model/globals/GlobalsData.h"
#include "model/net/AllianceRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "server/AllianceLife.h"
#include "server/GameServer.h"
#include "server/OwnAlliance.h"
#include "server/RaidBattles.h"
#include "server/Raids.h"

template <class Response> static Response Keep(OwnAlliance& alliance) {
    Response response;
    response.AllianceInfo = alliance.Keep();
    return response;
}

static void RequireOpen(const AllianceRaidData& difficulty, const Alliance& alliance) {
    // The first raid that lists the difficulty decides, and the search ends there. Falling out of
    // the loop means that no raid lists it: a record can exist and still not be on offer.
    for (const AllianceRaidGroupData* raid : AllRecords<AllianceRaidGroupData>())
        if (Holds(raid->_raidDifficulties, &difficulty)) {
            Require(!AllianceRaidUtility::IsLocked(raid, &difficulty, alliance), 403,
                    "Your alliance hasn't opened that raid yet.");
            return;
        }
    throw Refusal(404, "There is no such raid");
}

static void RequireFarming(const AllianceRaidData& difficulty, const Alliance& alliance) {
    bool isUnlocked = false;
    AllianceRaidUtility::AllianceRaidSimmingProgress(alliance, &difficulty, &isUnlocked);
    Require(isUnlocked, 403, "Your alliance hasn't won that raid often enough.");
    Require(alliance.AllianceProgression.CurrentLevel >=
                Records().Get<AllianceStatueGlobalsData>()->_allianceRaidSimmingAllianceLevelRequirement,
            403, "Your alliance's level is too low for that.");
    Require(AllianceRaidUtility::FarmCooldown(alliance) == 0, 409, "Your alliance has farmed only lately.");
}

static StartAllianceRaidResponse StartRaid(GameServer& server, const Caller& player, const StartAllianceRaidRequest& request) {
    OwnAlliance alliance(server, player, AllianceRole::Officer);
    const AllianceRaidData& difficulty = RequireRecord<AllianceRaidData>(request.AllianceRaidId, "raid");
    Require(!alliance->RaidInfo, 409, "Your alliance is on a raid already.");
    RequireOpen(difficulty, *alliance);
    if (request.isSimmed)
        RequireFarming(difficulty, *alliance);
    // Paid after the last requirement, so that a refused start costs nothing, and before
    // scheduling, since ScheduleRaid takes no payment itself.
    alliance.Pay(difficulty._cost._currency._guid, difficulty._cost._amount);

    // A farmed raid doesn't wait, whatever the settings say. Without a wait StartTime is the
    // present moment, so GoOnWithRaid begins the raid within this same call; with one it stays
    // Scheduled until a later call finds its time come.
    ScheduleRaid(*alliance, difficulty, alliance->Settings.ScheduleRaidWithWaitTime && !request.isSimmed);
    if (request.isSimmed)
        FarmRaid(server, *alliance);
    else
        GoOnWithRaid(server, *alliance);
    return Keep<StartAllianceRaidResponse>(alliance);
}

static JoinAllianceRaidResponse JoinRaid(GameServer& server, const Caller& player, const JoinAllianceRaidRequest&) {
    OwnAlliance alliance(server, player);
    // The comparison goes by the order of the states, so a state added to the enum must stand on
    // the right side of InProgress. CancelRaid leans on the same order.
    Require(alliance->RaidInfo && alliance->RaidInfo->State <= AllianceRaidState::InProgress, 409, "There is no raid to join.");
    Require(!AllianceUtility::IsOnCooldown(*player.Account.AllianceInfo, Records()), 403,
            "You have only just joined. The next raid will be yours, too.");
    // Creates the member's entry if there is none. Who joins twice just gets the same id written
    // again and keeps his stars.
    alliance->RaidInfo.Edit().MemberInfos[alliance.Me.Account].MemberId = alliance.Me.Account;
    return Keep<JoinAllianceRaidResponse>(alliance);
}

static AllianceRaidCancelResponse CancelRaid(GameServer& server, const Caller& player, const AllianceRaidCancelRequest&) {
    OwnAlliance alliance(server, player, AllianceRole::Officer);
    Require(alliance->RaidInfo && alliance->RaidInfo->State <= AllianceRaidState::InProgress, 409, "There is no raid to cancel.");
    // Once somebody has earned a star, the raid ends as a defeat, with its prizes for losers and
    // its place in the history. Before that it is undone: the whole cost comes back, and the
    // history doesn't mention it.
    if (std::ranges::any_of(alliance->RaidInfo->MemberInfos, [](auto& member) { return member.second.TotalStarsEarned() > 0; }))
        EndRaid(server, *alliance, true);
    else {
        const CostData& cost = RequireRecord<AllianceRaidData>(alliance->RaidInfo->RaidId, "raid")._cost;
        AddToAlliance(*alliance, cost._currency._guid, cost._amount);
        ForgetFights(server, *alliance->RaidInfo);
        alliance->RaidInfo = nullptr;
    }
    return Keep<AllianceRaidCancelResponse>(alliance);
}

/// For developers.
static AllianceRaidDebugResponse DebugRaid(GameServer& server, const Caller& player, const AllianceRaidDebugRequest& request) {
    server.RequireDeveloper();
    if (server.Groups.NameFor(player.Account.Id).empty())
        return {};
    OwnAlliance alliance(server, player);
    AddToAlliance(*alliance, Records().Globals()->_allianceRaidCurrency._guid, request.AllianceCurrencyAdd);
    if (alliance->RaidInfo) {
        AllianceRaid& raid = alliance->RaidInfo.Edit();
        if (AllianceRaidNodeInfo* node = raid.NodeInfos.Find(request.AllianceRaidNodeId))
            CompleteNode(raid, *node);
        if (request.ResetCharacters) {
            for (auto& [id, node] : raid.NodeInfos)
                node.RaidNodeCharactersUsed.clear();
            for (auto& [id, member] : raid.MemberInfos)
                member.UsedDungeonCharacters.clear();
        }
        // Moves the raid on by a stage: a scheduled one is due to begin now, a running one to end.
        // GoOnWithRaid below does the rest, so it has to come after these changes.
        if (request.ForceAllianceRaidTimeout) {
            (raid.State == AllianceRaidState::Scheduled ? raid.StartTime : raid.EndTime) = UnixTimeUtility::Now();
            raid.EndResultsTime = std::min(raid.EndResultsTime, UnixTimeUtility::Now());
        }
        GoOnWithRaid(server, *alliance);
    }
    return Keep<AllianceRaidDebugResponse>(alliance);
}

void AddRaidCalls(GameServer& server) {
    // std::ref is needed because bind_front would otherwise store a copy of the server.
    server.On(START_ALLIANCE_RAID, std::bind_front(StartRaid, std::ref(server)));
    server.On(JOIN_ALLIANCE_RAID, std::bind_front(JoinRaid, std::ref(server)));
    server.On(CANCEL_ALLIANCE_RAID, std::bind_front(CancelRaid, std::ref(server)));
    server.On(DEBUG_ALLIANCE_RAID, std::bind_front(DebugRaid, std::ref(server)));
}
