/*
 * Wraps whatever a player does in the counting of quests. ActAndCountQuests settles events and the
 * day, clones the account, runs the act and then measures two things: the deeds in player.Done and
 * how far the account has moved from its clone. CountDeeds and CountFinishedQuests both hand
 * Advance a function that answers a goal's new progress, and Advance turns that into the quest's
 * record and state. The order matters: old dailies must be gone before new deeds count, and quests
 * that wait for other quests come after those.
 */
#include "server/QuestProgress.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAllianceInfo.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserLeaderboardInfo.h"
#include "model/achievements/AchievementUtility.h"
#include "model/costs/EnergyData.h"
#include "model/data/StaticDataIndex.h"
#include "model/time/UnixTimeUtility.h"
#include "server/Caller.h"
#include "server/Events.h"
#include "server/ExpeditionCalls.h"
#include "server/QuestGoal.h"
#include "server/Stores.h"
#include "server/TowerCalls.h"

static bool IsDaily(const AchievementData& quest) {
    return quest._category == AchievementCategory::Daily || quest._category == AchievementCategory::DailyEvent;
}

// A quest can belong to an event without having an event's category, so the event lookup is asked
// as well. QuestsOf puts these behind EventQuests; a quest that stood in both lists would have its
// deeds added twice.
static std::vector<AchievementData*> FindQuestsOutsideEvents() {
    auto quests = AllRecords<AchievementData>();
    std::erase_if(quests, [](const AchievementData* quest) {
        return quest->_category == AchievementCategory::Event || quest->_category == AchievementCategory::DailyEvent ||
               AchievementUtility::GetEventForAchievement(quest);
    });
    return quests;
}

static std::vector<AchievementData*> FindDailies() {
    auto quests = AllRecords<AchievementData>();
    std::erase_if(quests, [](const AchievementData* quest) { return !IsDaily(*quest); });
    return quests;
}

/// What counts for him now.
static std::vector<const AchievementData*> QuestsOf(const UserAccount& account) {
    std::vector<const AchievementData*> quests = EventQuests(account);
    const auto& others = StaticDataIndex<FindQuestsOutsideEvents>();
    quests.insert(quests.end(), others.begin(), others.end());
    return quests;
}

// Takes the whole record away, finished or not, so that Advance starts again from nothing. The
// login is noted as a deed and counts once CountDeeds runs.
void RenewDailies(Caller& player) {
    AchievementInfo& info = player.Account.AchievementInfo.Edit();
    info.LastDailyRefresh = UnixTimeUtility::Now();
    for (const AchievementData* quest : StaticDataIndex<FindDailies>())
        info.Achievements.Remove(quest->_guid);
    player.Did({AchievementCalculationType::LoginOncePerDay});
}

/// After a clock that ran ahead, nothing would grow or be renewed before that time comes again. An energy that is new to the game
/// begins full.
static void ForgetTheFuture(Caller& player) {
    const double now = UnixTimeUtility::Now();
    for (const EnergyData* kind : AllRecords<EnergyData>()) {
        const UserEnergy* energy = player.Account.Energies->UserEnergies.Find(kind->_guid);
        if (!energy || std::max({energy->LastRefreshTime, energy->LastPaidRefreshTime, energy->LastFreeEnergyTime}) > now)
            player.EditEnergy(kind->_guid);
    }
    // Set to now, not to zero: today then passes for begun. A stamp of 5 March read on 3 March
    // becomes 3 March, and the dailies return on 4 March.
    if (player.Account.AchievementInfo->LastDailyRefresh > now)
        player.Account.AchievementInfo.Edit().LastDailyRefresh = now;
    if (player.Account.AllianceInfo->LastStatueClaimTime > now)
        player.Account.AllianceInfo.Edit().LastStatueClaimTime = now;
    // Looks before it calls Edit, so that an account whose dates are all past stays untouched.
    if (std::ranges::any_of(player.Account.AccountProgress->StorePacksStartDate, [=](auto& offer) { return offer.second > now; }))
        for (auto& [offer, start] : player.Account.AccountProgress.Edit().StorePacksStartDate)
            start = std::min(start, now);
    if (std::ranges::any_of(player.Account.LeaderboardInfo->Leaderboards, [=](auto& board) {
            return std::max(board.second.LastClaimedRewardDateTime, board.second.LastDailyScoreReset) > now;
        }))
        for (auto& [id, board] : player.Account.LeaderboardInfo.Edit().Leaderboards) {
            board.LastClaimedRewardDateTime = std::min(board.LastClaimedRewardDateTime, now);
            board.LastDailyScoreReset = std::min(board.LastDailyScoreReset, now);
        }
    ForgetFutureVisits(player);
}

/// A date on which he plays counts as a login, also when he plays on past midnight.
static void BeginDay(Caller& player) {
    // Must come before the dates are compared below, or a stamp that lies ahead would keep the day
    // from beginning.
    ForgetTheFuture(player);
    RenewTower(player);
    // Compares dates, not hours: after a refresh at 23:50, ten past midnight is already a new day.
    if (UnixTimeUtility::FromUnixTime(player.Account.AchievementInfo->LastDailyRefresh).Date() >= UnixTimeUtility::Today())
        return;
    RenewDailies(player);
    RenewPurchaseLimits(player);
    for (auto& [id, energy] : player.Account.Energies.Edit().UserEnergies)
        energy.TotalPaidRefreshes = 0;
}

/// `progressOf` answers a goal's new progress for its old one. True if the quest's record changed; one that nobody touches isn't
/// sent.
static bool Advance(UserAccount& account, const AchievementData& quest,
                    const std::function<int64_t(const QuestGoal&, int)>& progressOf) {
    const Achievement* known = account.AchievementInfo->Achievements.Find(quest._guid);
    // A quest that is ready or collected stands still, whatever its goals would say now.
    if (known && known->State != AchievementState::InProgress)
        return false;
    std::vector<int> progress;
    bool allMet = true, hasTarget = false;
    for (const AchievementGoal& goal : quest._goals) {
        int old = 0;
        int target = std::max(AchievementUtility::GetGoalTarget(account, &quest, int(progress.size()), &old), 0);
        // The size of the list is the index of the goal at hand, so one entry must be added for
        // each goal. With 3 done, a target of 5 and 3 more deeds, 6 is cut to 5, and the goal is
        // met.
        progress.push_back(int(std::clamp<int64_t>(progressOf({quest, goal}, old), 0, target)));
        allMet &= progress.back() == target;
        hasTarget |= target > 0;
    }
    // Without a target above zero, a quest that has no goals, or whose targets are all 0, would be
    // ready at once.
    bool isReady = allMet && hasTarget;
    if (known && known->Progress == progress && !isReady)
        return false;
    Achievement& own = account.AchievementInfo.Edit().Achievements[quest._guid];
    own.AchievementId = quest._guid;
    own.Progress = std::move(progress);
    own.State = isReady ? AchievementState::ReadyToCollect : AchievementState::InProgress;
    return true;
}

// Deeds are added to the old progress or, for goals that count the best, replace it if higher:
// after 7, a 5 changes nothing. What can be read from the account is taken as it stands, except
// for dailies.
static void CountDeeds(Caller& player, const UserAccount& before) {
    for (const AchievementData* quest : QuestsOf(player.Account))
        Advance(player.Account, *quest, [&](const QuestGoal& goal, int old) -> int64_t {
            std::optional<int64_t> state = goal.StateOf(player.Account);
            if (!state && goal.CountsTheBest())
                return std::max<int64_t>(old, goal.Count(player.Done));
            if (!state)
                return old + goal.Count(player.Done);
            // From 10 before the act to 12 after it adds 2. A fall adds 0, so that spending
            // doesn't undo what was gained today.
            if (IsDaily(*quest))  // only what today adds
                return old + std::max<int64_t>(*state - *goal.StateOf(before), 0);
            return *state;
        });
}

/// Last, and until nothing changes: such a quest may wait for another of its kind.
static void CountFinishedQuests(UserAccount& account) {
    // Goals of other kinds keep their progress, as CountDeeds has dealt with them already. For
    // this kind the number is counted afresh, and a quest counts as soon as it is ready, collected
    // or not.
    auto finished = [&](const QuestGoal& goal, int old) -> int64_t {
        if (goal.Goal._calculationType != AchievementCalculationType::AllAchievementsCompleted)
            return old;
        return std::ranges::count_if(goal.Goal._achievementList.list, [&](const AchievementData* other) {
            return AchievementUtility::CanBeAchieved(account, other) &&
                   AchievementUtility::StateOf(account, other->_guid) != AchievementState::InProgress;
        });
    };
    const std::vector<const AchievementData*> quests = QuestsOf(account);
    // Each pass clears the flag first and goes on only if a record changed. If A waits for B but
    // stands before it, the first pass finishes B, the second A, and the last finds nothing to do.
    for (bool changed = true; std::exchange(changed, false);)
        for (const AchievementData* quest : quests)
            changed |= Advance(account, *quest, finished);
}

void ActAndCountQuests(Caller& player, const std::function<void()>& act) {
    EndEvents(player);  // before the day takes away what was done yesterday
    BeginDay(player);
    BeginEvents(player);
    MendExpeditions(player);
    // Cloned after the day and the events have begun, so that the difference holds what the act
    // did and not what the renewal did. If the act throws, nothing after it runs and no quest is
    // counted.
    UserAccount before = Cloned(player.Account);
    act();
    BeginEvents(player);  // at his new level
    CountDeeds(player, before);
    CountFinishedQuests(player.Account);
    EndEvents(player);
}
