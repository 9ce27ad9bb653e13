/*
 * Hands out the rewards of quests and events and renews the daily quests on demand. Each claim is
 * checked against the account first, and only then is the reward opened and granted, with the loot
 * going back in the response. Single claims, whole events and all dailies at once take separate
 * paths with their own checks, and the premium reward of a level is judged apart from its free
 * one.
 */
#include "model/account/AchievementInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/achievements/AchievementCache.h"
#include "model/achievements/AchievementUtility.h"
#include "model/events/BattlePassUtility.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/net/AchievementRequests.h"
#include "server/Events.h"
#include "server/GameServer.h"
#include "server/QuestProgress.h"
#include "server/Rewards.h"

static bool IsReady(const UserAccount& account, const AchievementData& quest) {
    return AchievementUtility::StateOf(account, quest._guid) == AchievementState::ReadyToCollect;
}

static bool IsPremiumMission(const UserAccount& account, const AchievementData& quest) {
    // The mission has to be on the list of one of the player's active events and closed to him
    // there. A quest that no such event lists is never held back.
    return std::ranges::any_of(account.EventInfo->ActiveEvents, [&](const Shared<UserEvent>& own) {
        return std::ranges::count(own->ActiveRepeatableAchievements, quest._guid) &&
               !BattlePassUtility::IsMissionOpen(account, RecordNamedBy<ScheduledEventData>(own->EventId), quest._guid);
    });
}

/// The second reward of a level of the battle pass.
static std::vector<LootData> ClaimPremium(Caller& player, const AchievementData& level) {
    const ScheduledEventData* event = AchievementUtility::GetEventForAchievement(&level);
    Require(event && ScheduledEventUtility::GetActiveEvent(event, player.Account), 403, "That event isn't on");
    Require(BattlePassUtility::CanCollectPremium(player.Account, &level), 409, "There is nothing to claim");
    return Grant(player, OpenReward(player, level, true));
}

static CollectAchievementResponse Collect(Caller& player, const CollectAchievementRequest& request) {
    const AchievementData& quest = RequireRecord<AchievementData>(request.AchievementId, "quest");
    CollectAchievementResponse response;
    // This leaves before the checks below, since they judge the free reward. ClaimPremium has its
    // own.
    if (request.CollectPremium) {
        response.Loot = ClaimPremium(player, quest);
        return response;
    }
    Require(IsReady(player.Account, quest), 409, "There is nothing to claim");
    Require(AchievementUtility::CanBeClaimedYet(player.Account, &quest), 403, "That chapter isn't open yet");
    Require(!IsPremiumMission(player.Account, quest), 403, "That needs the pass");
    response.Loot = Grant(player, OpenReward(player, quest, false));
    return response;
}

static CollectAllAchievementsResponse CollectAll(Caller& player, const CollectAllAchievementsRequest& request) {
    CollectAllAchievementsResponse response;
    // A named event is claimed by itself; the dailies are collected only when no event is named.
    if (!request.EventToCollect.empty()) {
        const auto& event = RequireRecord<ScheduledEventData>(request.EventToCollect, "event");
        Require(ScheduledEventUtility::GetActiveEvent(&event, player.Account) != nullptr, 403, "That event isn't on");
        response.Loot = Grant(player, ClaimEarned(player, event, request.IncludePremium));
        return response;
    }
    for (const AchievementData* quest : AchievementCache::GetAchievementsForCategory(AchievementCategory::Daily))
        if (IsReady(player.Account, *quest))
            std::ranges::move(Grant(player, OpenReward(player, *quest, false)), std::back_inserter(response.Loot));
    return response;
}

/// Every call begins the new day, and an earlier one may have done so without the client hearing of it.
static void RefreshDailies(const GameServer& server, Caller& player, const RefreshDailyAchievementsRequest& request) {
    // Called for its effect alone: nothing is altered through it here.
    player.Account.AchievementInfo.Edit();
    if (!request.DebugForceRefresh)
        return;
    // Only a forced renewal is kept for developers; the plain refresh above is open to everyone.
    server.RequireDeveloper();
    RenewDailies(player);
}

void AddQuestCalls(GameServer& server) {
    server.On(COLLECT_ACHIEVEMENT, Collect);
    server.On(COLLECT_ALL_ACHIEVEMENTS, CollectAll);
    // This handler needs the server as well as the player and the request, so it is bound in
    // front. std::cref passes it by reference, as bind_front would otherwise copy it.
    server.On(REFRESH_DAILY_ACHIEVEMENTS, std::bind_front(RefreshDailies, std::cref(server)));
}
