/*
 * Keeps the shared progress of events that players feed together and pays out what they bring and
 * earn. Contribute adds a player's currency to the row of his round in world_event, and
 * ShowWorldEvents adds the neighbours' share to that row and writes the resulting tier and level
 * into the player's own event. That share is worked out from the clock and isn't stored, so the
 * table holds what players brought. AddWorldEventCalls must run first, as it creates the table
 * that the other functions query.
 */
#include "server/WorldEvents.h"
#include "model/account/UserEventInfo.h"
#include "model/costs/CurrencyData.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/loot/LootUtility.h"
#include "model/net/EventRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "server/Events.h"
#include "server/GameServer.h"
#include "server/Rewards.h"

static constexpr double HOUR = 3600, SHARE_OF_OTHERS = 0.72;  // of all that is needed; players must bring the rest

// The key of a round in world_event. The start date sets a repeated event apart from its earlier
// run: "ev" started at 1700000000 gives "ev-1700000000". ForgetLostRounds builds the same text in
// SQL, so both must change together.
static std::string RoundOf(const UserEvent& own) { return Format("{0}-{1}", own.EventId, ToLong(own.StartDate)); }

static int64_t AllThatIsNeeded(const ScheduledEventData& event) {
    // The amounts are ints, but their sum over the levels of a long event may not fit one.
    int64_t needed = 0;
    for (const WorldEventContributionTierData& tier : event._contributionTiers.List)
        for (const WorldEventContributionLevelData& level : tier._contributionLevels)
            needed += level._contributionAmountRequired;
    return needed;
}

/// Guilds that nobody plays bring a little every hour, to the event's end.
static int64_t BroughtByNeighbours(const GameServer& server, const ScheduledEventData& event, const UserEvent& own) {
    // Without a duration the division below would be by zero.
    if (server.People.All().empty() || event._durationHours <= 0)
        return 0;
    // Full hours only, held between 0 and the duration, so the share stands still within an hour
    // and stops at the end. If 10000 are needed over 100 hours, then after 25.5 hours it is 10000
    // * 0.72 * 25 / 100 = 1800.
    const double hours =
        std::clamp(std::floor((UnixTimeUtility::Now() - own.StartDate) / HOUR), 0., double(event._durationHours));
    return ToLong(double(AllThatIsNeeded(event)) * SHARE_OF_OTHERS * hours / event._durationHours);
}

/// What is left over of a level counts for the next.
static WorldContributionInfo StateAfter(const ScheduledEventData& event, int64_t total) {
    WorldContributionInfo state;
    state.TotalContributions = ToInt(double(total));
    const auto& tiers = event._contributionTiers.List;
    // Pays for level after level until the rest is too small. With levels of 100 and 200, a total
    // of 250 leaves 150 after the first, which gives level index 1 with 150 in it. A total of
    // exactly 100 gives level index 1 with 0.
    for (; state.CurrentTier < std::ssize(tiers); state.CurrentTier++) {
        const auto& levels = tiers[size_t(state.CurrentTier)]._contributionLevels;
        for (state.CurrentContributionLevel = 0; state.CurrentContributionLevel < std::ssize(levels);
             state.CurrentContributionLevel++) {
            const int needed = levels[size_t(state.CurrentContributionLevel)]._contributionAmountRequired;
            if (total < needed) {
                state.CurrentLevelContributions = int(total);
                return state;
            }
            total -= needed;
        }
    }
    // Everything is filled: CurrentTier equals the number of tiers, so it is no valid index, and
    // the level that the inner loop left at its end is set back.
    state.CurrentContributionLevel = 0;
    return state;
}

void ShowWorldEvents(GameServer& server, Caller& player) {
    // A copy, so that the loop doesn't depend on the account's list while EditEvent works on the
    // same account.
    const std::vector<Shared<UserEvent>> active = player.Account.EventInfo->ActiveEvents;
    for (const Shared<UserEvent>& own : active) {
        const auto* event = RecordNamedBy<ScheduledEventData>(own->EventId);
        if (!event || event->_eventType != ScheduledEventType::WorldContribution)
            continue;
        const std::string round = RoundOf(*own);
        const auto brought = server.Data.Run("SELECT total FROM world_event WHERE round = ?", {round});
        const int64_t total = BroughtByNeighbours(server, *event, *own) + (brought.empty() ? 0 : std::stoll(brought[0][0]));
        // The same total gives the same tier and level, so the event isn't edited for nothing.
        if (own->WorldEvent && own->WorldEvent->ContributionInfo.TotalContributions == ToInt(double(total)))
            continue;
        auto state = std::make_shared<WorldEvent>();
        state->Id = round;
        state->EventDataId = own->EventId;
        state->ContributionInfo = StateAfter(*event, total);
        player.EditEvent(own->EventId).WorldEvent = state;
    }
}

void ForgetLostRounds(GameServer& server) {
    // A round stays as long as some account has it among its active events. An account whose data
    // isn't valid JSON counts as an empty object, since json_each would otherwise fail and stop
    // the whole statement.
    server.Data.Run("DELETE FROM world_event WHERE round NOT IN "
                    "(SELECT own.value ->> 'EventId' || '-' || CAST(own.value ->> 'StartDate' AS INTEGER) "
                    "FROM account, json_each(CASE WHEN json_valid(account.data) THEN account.data ELSE '{}' END, "
                    "'$.EventInfo.ActiveEvents') AS own)");
}

/// Takes all that he has of it, and gives as much in return.
static ContributeWorldEventResponse Contribute(GameServer& server, Caller& player, const ContributeWorldEventRequest& request) {
    const auto& event = RequireRecord<ScheduledEventData>(request.EventId, "event");
    const int amount = ScheduledEventUtility::ContributionAmountOwned(player.Account, &event);
    Require(amount > 0, 409, "You have nothing to bring");
    auto& own = static_cast<WorldContributionUserEvent&>(player.EditEvent(event._guid));
    AddSaturating(own.TotalEventContribution, amount);
    // The first gift of a round inserts its row, later ones add to it within one statement, so no
    // earlier total has to be read.
    server.Data.Run("INSERT INTO world_event VALUES (?1, ?2) ON CONFLICT DO UPDATE SET total = total + ?2",
                    {RoundOf(own), std::to_string(amount)});
    CostData all;
    all._currency = event._contributionCurrency;
    all._amount = amount;
    player.Pay(all);
    ContributeWorldEventResponse response;
    response.Loot = Grant(player, {LootData(LootType::Currency, amount, event._contributionRewardCurrency)});
    return response;
}

static ClaimContributionEventRewardsResponse ClaimRewards(Caller& player, const ClaimContributionEventRewardsRequest& request) {
    const auto& event = RequireRecord<ScheduledEventData>(request.EventId, "event");
    ClaimContributionEventRewardsResponse response;
    const std::vector<LootData> earned = ClaimContributions(player, event);
    // An empty list is refused with 409, so a successful reply has had something to grant.
    Require(!earned.empty(), 409, "There is nothing to claim yet");
    response.Loot = Grant(player, earned);
    return response;
}

void AddWorldEventCalls(GameServer& server) {
    // Contribute's ON CONFLICT relies on round being the primary key.
    server.Data.Run("CREATE TABLE IF NOT EXISTS world_event (round TEXT PRIMARY KEY, total INTEGER) WITHOUT ROWID");
    // The handler holds a reference to the server, which must outlive it.
    server.On(CONTRIBUTE_WORLD_EVENT, std::bind_front(Contribute, std::ref(server)));
    server.On(CLAIM_CONTRIBUTE_EVENT_REWARDS, ClaimRewards);
}
