#include "model/account/AchievementInfo.h"
#include "model/achievements/AchievementCache.h"
#include "model/achievements/AchievementUtility.h"
#include "model/loot/LootUtility.h"
#include "model/net/AchievementRequests.h"
#include "server/GameServer.h"
#include "server/QuestProgress.h"
#include "server/Rewards.h"

static constexpr const char* NO_EVENTS = "The server can't do that yet";  // Not built yet: events and their premium rewards.

static bool IsReady(const UserAccount& account, const AchievementData& quest) {
    return AchievementUtility::StateOf(account, quest._guid) == AchievementState::ReadyToCollect;
}

static std::vector<LootData> Claim(Caller& player, const AchievementData& quest) {
    player.Account.AchievementInfo.Edit().Achievements[quest._guid].State = AchievementState::Claimed;
    return Grant(player, LootUtility::OpenLootBox(quest._loot, player.Account));
}

static CollectAchievementResponse Collect(Caller& player, const CollectAchievementRequest& request) {
    const AchievementData& quest = RequireRecord<AchievementData>(request.AchievementId, "quest");
    Require(!request.CollectPremium, 501, NO_EVENTS);
    Require(IsReady(player.Account, quest), 409, "There is nothing to claim");
    Require(quest._category != AchievementCategory::MainQuest || quest._canClaimMainQuestAnyTime ||
                AchievementUtility::IsInActiveMainQuestLine(player.Account, &quest),
            403, "That chapter isn't open yet");
    CollectAchievementResponse response;
    response.Loot = Claim(player, quest);
    return response;
}

static CollectAllAchievementsResponse CollectAll(Caller& player, const CollectAllAchievementsRequest& request) {
    Require(request.EventToCollect.empty(), 501, NO_EVENTS);
    CollectAllAchievementsResponse response;
    for (const AchievementData* quest : AchievementCache::GetAchievementsForCategory(AchievementCategory::Daily))
        if (IsReady(player.Account, *quest))
            std::ranges::move(Claim(player, *quest), std::back_inserter(response.Loot));
    return response;
}

/// Every call begins the new day, and an earlier one may have done so without the client hearing of it.
static void RefreshDailies(const GameServer& server, Caller& player, const RefreshDailyAchievementsRequest& request) {
    player.Account.AchievementInfo.Edit();
    if (!request.DebugForceRefresh)
        return;
    server.RequireDeveloper();
    RenewDailies(player);
}

void AddQuestCalls(GameServer& server) {
    server.On(COLLECT_ACHIEVEMENT, Collect);
    server.On(COLLECT_ALL_ACHIEVEMENTS, CollectAll);
    server.On(REFRESH_DAILY_ACHIEVEMENTS, std::bind_front(RefreshDailies, std::cref(server)));
}
