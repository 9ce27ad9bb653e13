/*
 * Carries a raid from Scheduled through InProgress, or WaitForFinalResults if it is farmed, to
 * Completed. GoOnWithRaid drives it: when called, it compares the stored times with the clock and
 * takes the steps that are due, so a raid needs no timer. EndRaid hands out the prizes, updates
 * what the alliance remembers and moves the raid from RaidInfo to LastRaidInfo and the history.
 */
#include "server/Raids.h"
#include "engine/base/Clone.h"
#include "engine/base/Random.h"
#include "model/account/MailBox.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/alliance/AllianceUtility.h"
#include "model/loot/LootUtility.h"
#include "server/AllianceLife.h"
#include "server/GameServer.h"
#include "server/RaidBattles.h"

static constexpr double WAIT_SECONDS = 600, TALLYING_SECONDS = 60;
static constexpr size_t REMEMBERED_RAIDS = 10;

// Replaces whatever RaidInfo held. The nodes come later, with BeginRaid.
void ScheduleRaid(Alliance& alliance, const AllianceRaidData& difficulty, bool waits) {
    auto raid = std::make_shared<AllianceRaid>();
    raid->Id = NewGuid();
    raid->RaidId = difficulty._guid;
    raid->State = AllianceRaidState::Scheduled;
    raid->ScheduleStartTime = UnixTimeUtility::Now();
    raid->StartTime = raid->ScheduleStartTime + (waits ? WAIT_SECONDS : 0);
    raid->EndTime = raid->StartTime + difficulty._raidDuration;
    alliance.RaidInfo = Shared<AllianceRaid>(raid);
}

void BeginRaid(Alliance& alliance) {
    AllianceRaid& raid = alliance.RaidInfo.Edit();
    const AllianceRaidData& difficulty = RequireRecord<AllianceRaidData>(raid.RaidId, "raid");
    raid.State = AllianceRaidState::InProgress;
    // Counted anew, as StartTime may have been moved since, and from StartTime, not from the
    // present. A raid due at 1000 that lasts 7200 seconds and is first looked at at 3000 still
    // ends at 8200.
    raid.EndTime = raid.StartTime + difficulty._raidDuration;
    for (const AllianceRaidBattleNodeData* node : AllianceRaidUtility::GetAllRaidNodes(&difficulty)) {
        AllianceRaidNodeInfo& info = raid.NodeInfos[node->_guid];
        info.RaidNodeId = node->_guid;
        info.State =
            Holds(difficulty._starterNodes, node) ? AllianceRaidNodeState::Available : AllianceRaidNodeState::NotAvailable;
    }
}

void FarmRaid(const GameServer& server, Alliance& alliance) {
    // Comes first, since it makes the nodes and sets a state and an end that are replaced below.
    BeginRaid(alliance);
    AllianceRaid& raid = alliance.RaidInfo.Edit();
    raid.isSimmed = true;
    raid.State = AllianceRaidState::WaitForFinalResults;
    raid.EndTime = raid.StartTime;
    raid.EndResultsTime = raid.StartTime + TALLYING_SECONDS;
    // As many nodes are marked as the best win cleared, in the order of the map and whatever the
    // paths between them: with 5 cleared, the first five; without a summary, none.
    const AllianceRaidSummary* best = alliance.RaidHistory.Find(raid.RaidId);
    int left = best ? best->TotalNodesCleared : 0;
    for (auto& [id, node] : raid.NodeInfos)
        if (left-- > 0)
            node.State = AllianceRaidNodeState::Completed;
    // New runs go in at the front of the history, so this finds the latest win that is still
    // remembered.
    const auto won = std::ranges::find_if(alliance.RecentCompletedRaidHistory, [&](const Shared<AllianceRaid>& run) {
        return run->RaidId == raid.RaidId && run->Victory;
    });
    for (const Alliances::Member& member : server.Groups.MembersOf(alliance.Id)) {
        UserAllianceInfo ties;
        ties.JoinTimestamp = member.Since;
        if (!member.IsIn() || AllianceUtility::IsOnCooldown(ties, Records()))
            continue;
        AllianceRaidMemberInfo& info = raid.MemberInfos[member.Account];
        info.MemberId = member.Account;
        if (won != alliance.RecentCompletedRaidHistory.end())
            info.TotalDungeonStarsEarned = AllianceRaidUtility::StarCountEarned(**won, member.Account);
    }
}

static bool IsWholeMapCleared(const AllianceRaid& raid) {
    // Without the first test, a raid that has no nodes would count as cleared, 0 of 0, and end at
    // once.
    return !raid.NodeInfos.empty() && AllianceRaidUtility::AllianceRaidNodesCompleted(raid) == int(raid.NodeInfos.size());
}

/// After a clock that ran ahead, the raid would wait for that time to come again, and so would the next one that is farmed.
static void ForgetTheFuture(GameServer& server, Alliance& alliance, double now) {
    for (Shared<AllianceRaid>& run : alliance.RecentCompletedRaidHistory)
        if (run->EndResultsTime > now) {
            // Changed in a copy that takes its place, since EndRaid gives the same run to
            // LastRaidInfo as well.
            auto past = std::make_shared<AllianceRaid>(Cloned(*run));
            past->EndTime = past->EndResultsTime = now;
            run = past;
        }
    if (!alliance.RaidInfo)
        return;
    AllianceRaid& raid = alliance.RaidInfo.Edit();
    // A scheduled raid may still lie the full wait ahead, but one that has begun can't have begun
    // later than now. If the clock was a day ahead, a scheduled StartTime of now + 87000 comes
    // back to now + 600.
    const double wait = raid.State == AllianceRaidState::Scheduled ? WAIT_SECONDS : 0;
    raid.ScheduleStartTime = std::min(raid.ScheduleStartTime, now);
    raid.StartTime = std::min(raid.StartTime, now + wait);
    raid.EndTime = std::min(raid.EndTime, raid.StartTime + RequireRecord<AllianceRaidData>(raid.RaidId, "raid")._raidDuration);
    if (raid.State == AllianceRaidState::WaitForFinalResults)
        raid.EndResultsTime = std::min(raid.EndResultsTime, now + TALLYING_SECONDS);
    ForgetFutureFights(server, raid, now);
}

void GoOnWithRaid(GameServer& server, Alliance& alliance) {
    const double now = UnixTimeUtility::Now();
    // Asked anew before each step, because the steps change the state or take the raid away. One
    // call can begin a raid, replay its fights and end it.
    auto isIn = [&](AllianceRaidState state) { return alliance.RaidInfo && alliance.RaidInfo->State == state; };
    if (alliance.RaidInfo && !RecordNamedBy<AllianceRaidData>(alliance.RaidInfo->RaidId))  // the records have changed since
        alliance.RaidInfo = nullptr;
    ForgetTheFuture(server, alliance, now);
    if (!alliance.RaidInfo)
        LetCompanyBegin(server, alliance);
    if (isIn(AllianceRaidState::Scheduled) && alliance.RaidInfo->StartTime <= now)
        BeginRaid(alliance);
    if (isIn(AllianceRaidState::InProgress)) {
        // Fights stop at the raid's end, however late the call comes. They go before the test for
        // the end, since what they win still counts.
        LetCompanyFight(server, alliance, std::min(now, alliance.RaidInfo->EndTime));
        FreeLapsedNodes(alliance.RaidInfo.Edit(), now);
    }
    // EndRaid leaves RaidInfo empty, so another raid begins with the next call at the earliest.
    if ((isIn(AllianceRaidState::InProgress) && (alliance.RaidInfo->EndTime <= now || IsWholeMapCleared(*alliance.RaidInfo))) ||
        (isIn(AllianceRaidState::WaitForFinalResults) && alliance.RaidInfo->EndResultsTime <= now))
        EndRaid(server, alliance);
}

/// By his rank, where the alliance's result has ranks.
static const LootBoxData* PrizeOf(const AllianceRaid& raid, const AllianceRaidData& difficulty,
                                  const AllianceRaidMemberInfo& member) {
    // A member's own rank comes first, then the featured loot of the alliance's tier. With neither
    // there is no prize, and the callers pass him over.
    if (!raid.Victory)
        return difficulty._lossLoot;
    if (const PrizeTierData* prize = AllianceRaidUtility::GetMemberPrizeRank(raid, &difficulty, member))
        return prize->_lootBox;
    const AllianceRaidPrizeTierData* tier = AllianceRaidUtility::GetAlliancePrizeTier(raid, &difficulty);
    return tier ? tier->_featuredLoot.Data() : nullptr;
}

/// Of the prize of somebody whom nobody plays, the alliance gets its part.
static void BringHome(Alliance& alliance, const AllianceRaidData& difficulty, const AllianceRaidMemberInfo& member) {
    // Reads RaidInfo, so it has to run after EndRaid has set Victory and before it takes the raid
    // away.
    if (const LootBoxData* prize = PrizeOf(*alliance.RaidInfo, difficulty, member))
        for (const LootData& loot : LootUtility::OpenLootBox(prize, UserAccount()))
            if (loot._lootType == LootType::AllianceXP || loot._lootType == LootType::AllianceCurrency)
                AddToAlliance(alliance, loot, member.MemberId);
}

static void SendPrize(GameServer& server, const AllianceRaid& raid, const AllianceRaidData& difficulty,
                      const AllianceRaidMemberInfo& member) {
    const LootBoxData* prize = PrizeOf(raid, difficulty, member);
    if (!prize)
        return;
    MailMessage letter;
    letter.SenderName = letter.Subject = difficulty._name;
    const int cleared = AllianceRaidUtility::AllianceRaidNodesCompleted(raid);
    letter.Message =
        raid.Victory ? Format("We have won, and {0} of {1} places are ours. This is your share.", cleared, raid.NodeInfos.size())
                     : "We have lost this one. Take this for your trouble, and come back.";
    letter.ItemsToClaim = LootUtility::OpenLootBox(prize, UserAccount());
    PostLetter(server, member.MemberId, letter);
}

void EndRaid(GameServer& server, Alliance& alliance, bool isCalledOff) {
    AllianceRaid& raid = alliance.RaidInfo.Edit();
    const AllianceRaidData& difficulty = RequireRecord<AllianceRaidData>(raid.RaidId, "raid");
    const AllianceRaidNodeInfo* last = raid.NodeInfos.Find(difficulty._winNode._guid);
    ForgetFights(server, raid);
    raid.State = AllianceRaidState::Completed;
    // Calling off outweighs the rest, and a farmed raid is won whatever its last node says.
    // Otherwise that node decides: with nine of ten nodes cleared, but not this one, the raid is
    // lost.
    raid.Victory = !isCalledOff && (raid.isSimmed || (last && last->State == AllianceRaidNodeState::Completed));
    raid.EndTime = std::min(raid.EndTime, UnixTimeUtility::Now());
    if (!raid.isSimmed)
        raid.EndResultsTime = raid.EndTime;

    const bool countsAsWin = raid.Victory && !raid.isSimmed;
    const int cleared = AllianceRaidUtility::AllianceRaidNodesCompleted(raid);
    for (auto& [id, member] : raid.MemberInfos) {
        // Set for those who have left the alliance, too, though they get nothing.
        member.RewardsGiven = true;
        const std::optional<Alliances::Member> guild = server.Groups.Find(id);
        if (!guild || guild->AllianceId != alliance.Id)
            continue;
        if (!guild->IsPlayed) {
            BringHome(alliance, difficulty, member);
            continue;
        }
        SendPrize(server, raid, difficulty, member);
        if (countsAsWin)
            server.Groups.NoteWonRaid(id, raid.RaidId, cleared, member.TotalStarsEarned());
    }
    // A raid that was called off is compensated as well.
    if (!raid.Victory)
        AddToAlliance(alliance, difficulty._allianceLossCompensationCurrency._guid, difficulty._allianceLossCompensationAmount);
    // Counts toward the right to farm, so farmed wins add nothing to it.
    if (countsAsWin)
        alliance.AllianceProgression.AllianceRaidSimmingProgress[raid.RaidId]++;
    AllianceRaidSummary& summary = alliance.RaidHistory[raid.RaidId];
    summary.AllianceRaidId = raid.RaidId;
    // The best of the wins: 12 nodes and then 9 leave 12, and a defeat with 15 changes nothing.
    if (raid.Victory)  // farming pays by it
        summary.TotalNodesCleared = std::max(summary.TotalNodesCleared, cleared);
    summary.Victory |= raid.Victory;

    auto& history = alliance.RecentCompletedRaidHistory;
    history.insert(history.begin(), alliance.RaidInfo);
    // Drops the oldest from the end. The min keeps resize from filling up a short history with
    // empty entries.
    history.resize(std::min(history.size(), REMEMBERED_RAIDS));
    alliance.LastRaidInfo = std::exchange(alliance.RaidInfo, nullptr);
}
