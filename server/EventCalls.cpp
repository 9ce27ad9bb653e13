#include "model/account/UserEventInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/events/BattlePassUtility.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/loot/LootUtility.h"
#include "model/net/EventRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "server/GameServer.h"
#include "server/Rewards.h"

/// A calendar by visits opens its next day, whichever the request names.
static LoginRewardResponse ClaimLoginReward(Caller& player, const LoginRewardRequest& request) {
    const auto& event = RequireRecord<ScheduledEventData>(request.EventId, "event");
    Require(ScheduledEventUtility::CanClaimLoginReward(&event, player.Account, request.CustomLoginDate), 409,
            "There is nothing to claim today");
    const size_t day = size_t(ScheduledEventUtility::LoginEventRewardIndex(&event, player.Account, request.CustomLoginDate));
    auto& calendar = static_cast<ConsecutiveLoginUserEvent&>(player.EditEvent(event._guid));
    calendar.LoginRewardsClaimed.at(day) = 1;
    calendar.LoginCount++;
    calendar.LastLoginDate = UnixTimeUtility::Now();
    LoginRewardResponse response;
    response.Loot = Grant(player, LootUtility::OpenLootBox(event._loginLoot.list.at(day), player.Account));
    return response;
}

/// Gives the experience that is missing to the next level.
static PurchaseMainTrackAchievementResponse PurchaseLevel(Caller& player, const PurchaseMainTrackAchievementRequest& request) {
    const auto& event = RequireRecord<ScheduledEventData>(request.EventId, "event");
    const auto* level = ScheduledEventUtility::GetCurrentMainTrackAchievement(&event, player.Account);
    const auto price = ScheduledEventUtility::GetCostForNextMainTrackPurchase(&event, player.Account);
    Require(level && price, 409, "There is no further level");
    player.Pay(*price);
    player.EditEvent(event._guid).MainTrackPurchasesSinceRefresh++;
    const int missing = BattlePassUtility::ThresholdOf(level) - BattlePassUtility::ExperienceFor(player.Account, level);
    PurchaseMainTrackAchievementResponse response;
    response.Loot = Grant(player, {LootData(LootType::Currency, missing, event._battlePassXPCurrency)});
    return response;
}

void AddEventCalls(GameServer& server) {
    server.On(CLAIM_LOGIN_REWARD, ClaimLoginReward);
    server.On(PURCHASE_MAIN_TRACK_ACHIEVEMENT, PurchaseLevel);
}
