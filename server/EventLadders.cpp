#include "server/EventLadders.h"
#include "engine/base/Random.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserLeaderboardInfo.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "server/ArenaLadder.h"
#include "server/Events.h"
#include "server/GameServer.h"

static constexpr double WEAKEST_DAMAGE = 7000, STRONGEST_DAMAGE = 28'000;  // of a minute, on a good day

static void SendGuilds(GameServer& server, const ScheduledEventData& event, double start) {
    const LeaderboardData* board = event._eventLeaderboard;
    if (!board || !board->_generateFakeEntries || !Records().Globals()->_pvpArenaLeaderboard)
        return;
    const ArenaLadder arena(server);
    arena.CatchUp();
    arena.SendGuilds(*board, start, event._durationHours, ToInt(start / 3600),
                     [&](BattleResult& run, double strength, Random& random) {
                         run.TimeToCompletion = board->_battle ? board->_battle.Data()->_timeLimitSeconds : 0;
                         run.TimeStarted = run.TimeCompleted - run.TimeToCompletion;
                         return RoundToInt(WEAKEST_DAMAGE * std::pow(STRONGEST_DAMAGE / WEAKEST_DAMAGE, strength) *
                                           (0.7 + 0.3 * random.NextDouble()));
                     });
}

void SendGuildsToEvents(GameServer& server, const UserAccount& account) {
    for (const ScheduledEventData* event : AllRecords<ScheduledEventData>())
        SendGuilds(server, *event, UnixTimeUtility::ToUnixTime(ScheduledEventUtility::GetLastStartTime(event, account)));
}

void PayEventLadders(GameServer& server, Caller& player) {
    const std::vector<Shared<UserEvent>> past = player.Account.EventInfo->EventHistory;
    for (const Shared<UserEvent>& own : past) {
        const auto* event = RecordNamedBy<ScheduledEventData>(own->EventId);
        const LeaderboardData* board =
            event && event->_payoutLeaderboardOnEventFinish ? event->_eventLeaderboard.Data() : nullptr;
        const UserLeaderboard* known = board ? player.Account.LeaderboardInfo->Leaderboards.Find(board->_guid) : nullptr;
        if (!known || known->LastClaimedRewardDateTime >= own->StartDate)
            continue;
        SendGuilds(server, *event, own->StartDate);
        const DateTime round = UnixTimeUtility::FromUnixTime(own->StartDate);
        LeaderboardResult ended =
            server.Boards.View(*board, round, LeaderboardUtility::GetOwnerIdForLeaderboard(player.Account, board), 0);
        if (const LootBoxData* prize = Leaderboards::ClaimPrize(player, *board, ended))
            SendLetter(
                player, *event,
                Format("You came in number {0} of {1}. This goes with it.", ended.UserEntry->Rank, ended.UserEntry->TotalEntries),
                OpenBox(player, prize));
        UserLeaderboard& mine = Leaderboards::EditBoardOf(player, *board, round);
        mine.LastClaimedRewardDateTime = own->StartDate;
        mine.HighestRankSinceLastClaim = 0;
    }
}
