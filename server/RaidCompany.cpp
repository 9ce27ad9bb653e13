/*
 * Acts for the members whom nobody plays: it starts raids for them and lets them fight. No timer
 * runs; LetCompanyFight works out what has happened since it was last asked and replays it in
 * order of time. MomentsBetween derives departures and returns from a seeded Random, ChooseNode
 * picks a node at the departure, and Fight settles it at the return. The table raid_company holds
 * the time up to which a raid has been replayed.
 */
#include "engine/base/Random.h"
#include "model/account/AccountProgressInfo.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidGroupData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/battle/BattleData.h"
#include "server/AllianceLife.h"
#include "server/ArenaLadder.h"
#include "server/GameServer.h"
#include "server/RaidBattles.h"
#include "server/Raids.h"

static constexpr double HOUR = 3600;
static constexpr size_t COMPANY = 7;
static constexpr int LEVELS_TO_SPARE = 2;                        // of who raids with seven that leave him the bosses
// A fight sets out at most 3600 - 170 seconds into its hour and lasts no more than 170, so it is
// over within that hour and a member's fights don't overlap. LONGEST_FIGHT has to bound both
// draws.
static constexpr int SHORTEST_FIGHT = 100, LONGEST_FIGHT = 170;  // seconds, within any battle's limit

namespace {

/// A moment at which a member sets out, or comes back.
struct Moment {
    double At;
    Alliances::Member Who;
    int Number;  // of his fights
    bool IsStart;
};

}  // namespace

/// The same for each of his fights, whenever somebody asks.
static Random LuckOf(const GameServer& server, const AllianceRaid& raid, const Alliances::Member& member, int number) {
    // The seed depends on the raid, the member, the number and the server's Seed, not on the time
    // of asking. So a fight that began in one call has the same end in the next. The mask keeps 31
    // bits, so the int can't be negative.
    const size_t hash = std::hash<std::string>()(raid.Id + member.Account + std::to_string(number));
    return Random(int((hash ^ size_t(server.Seed)) & 0x7FFF'FFFF));
}

/// One fight an hour for each, at any minute of it.
static std::vector<Moment> MomentsBetween(const GameServer& server, const Alliance& alliance, double from, double to) {
    const AllianceRaid& raid = *alliance.RaidInfo;
    std::vector<Alliances::Member> company;
    for (const Alliances::Member& member : server.Groups.MembersOf(alliance.Id))
        if (!member.IsPlayed && member.IsIn() && company.size() < COMPANY)
            company.push_back(member);
    std::vector<Moment> moments;
    // Starts an hour early to miss nothing: with `from` 7200 seconds into the raid, 7200 / 3600
    // gives 2 and the loop begins at hour 1. The tests below drop what lies outside the span.
    for (const Alliances::Member& member : company)
        for (int hour = std::max(ToInt((from - raid.StartTime) / HOUR) - 1, 0); raid.StartTime + hour * HOUR <= to; hour++) {
            Random luck = LuckOf(server, raid, member, hour);
            const double start = raid.StartTime + hour * HOUR + luck.Next(0, int(HOUR) - LONGEST_FIGHT);
            const double end = start + luck.Next(SHORTEST_FIGHT, LONGEST_FIGHT);
            // Nobody sets out before he has joined. His return may still be listed, but
            // LetCompanyFight skips it if he holds no node.
            if (start > from && start <= to && start >= member.Since)
                moments.push_back({start, member, hour, true});
            if (end > from && end <= to)
                moments.push_back({end, member, hour, false});
        }
    std::ranges::stable_sort(moments, {}, &Moment::At);
    return moments;
}

/// His next favourite who hasn't been there yet.
static Shared<Character> NextHero(const AllianceRaid& raid, const AllianceRaidNodeInfo& node, const UserAccount& guild) {
    for (const Shared<Character>& hero : guild.UnlockedCharacters())
        if (!AllianceRaidUtility::IsUsedUp(&raid, node, guild.Id, hero->UnitDataID))
            return hero;
    return nullptr;
}

/// They go where the officers want them, and else where most is done. Bosses they leave to players, and only help on with one
/// that somebody has wounded; never against the last.
static AllianceRaidNodeInfo* ChooseNode(AllianceRaid& raid, const UserAccount& guild) {
    const AllianceRaidData* difficulty = RecordNamedBy<AllianceRaidData>(raid.RaidId);
    AllianceRaidNodeInfo* best = nullptr;
    // Compared as a pair, the command comes first and the stars decide among equals: a node marked
    // for attack without a star goes before an unmarked one with twenty.
    auto rank = [](const AllianceRaidNodeInfo& node) {
        return std::pair(node.OfficerCommand == AllianceRaidNodeOfficerCommand::Attack, node.TotalEarnedStars);
    };
    for (auto& [id, node] : raid.NodeInfos) {
        const AllianceRaidBattleNodeData* record = RaidNode(id);
        if (node.State != AllianceRaidNodeState::Available || !record || difficulty->_winNode._guid == id ||
            node.OfficerCommand == AllianceRaidNodeOfficerCommand::Avoid ||
            (record->_nodeType == AllianceRaidNodeType::Raid && node.EnemyState.empty()) || !NextHero(raid, node, guild))
            continue;
        if (!best || rank(node) > rank(*best))
            best = &node;
    }
    return best;
}

/// An officer among them says what he thinks of a place where nobody has said anything yet.
static void WriteNote(const GameServer& server, AllianceRaidNodeInfo& node, const Moment& moment) {
    const auto& notes = server.People.RaidNotes();
    if (!moment.Who.IsOfficer() || !node.OfficerNote.empty() || node.OfficerCommand != AllianceRaidNodeOfficerCommand::None ||
        notes.empty())
        return;
    const RaidNote& note = notes[std::hash<std::string>()(node.RaidNodeId) % notes.size()];
    node.OfficerNote = note.Text;
    node.OfficerCommand = note.Command;
}

/// What one hero can do: a star now and then, a scratch on a boss, but never his end.
static void Fight(GameServer& server, const Alliance& alliance, AllianceRaid& raid, AllianceRaidNodeInfo& node,
                  const UserAccount& guild, const Moment& moment) {
    static constexpr int STARS_OF_TEN[] = {0, 0, 1, 1, 1, 1, 1, 1, 1, 2};
    // A hit takes 1.5 percent of the full health but stops at half of it, and the outer min keeps
    // a boss who is already lower from being healed. Of 10000, 5100 left becomes 5000, not 4950,
    // and 4000 stays 4000.
    static constexpr float SCRATCH = 0.015f, LEFT_TO_PLAYERS = 0.5f;
    // Numbers below zero, so that the outcome doesn't share its luck with the timetable, which
    // counts hours from 0 up: fight 0 draws with -1, fight 3 with -4.
    Random luck = LuckOf(server, raid, moment.Who, -1 - moment.Number);
    const AllianceRaidBattleNodeData& record = *RaidNode(node.RaidNodeId);
    BattleResult result = ArenaLadder::RecordOf(guild, {NextHero(raid, node, guild)});
    result.Id = NewGuid();
    result.TimeCompleted = moment.At;
    result.TimeToCompletion = luck.Next(SHORTEST_FIGHT / 2, SHORTEST_FIGHT);
    result.EnemyResults = node.EnemyState;
    // Two of the ten entries bring no star, seven bring one and one brings two: nine stars in ten
    // fights on average.
    if (record._nodeType == AllianceRaidNodeType::Dungeon)
        result.Result = BattleProgressState(STARS_OF_TEN[luck.Next(0, 10)]);
    else
        for (EnemyResult& enemy : result.EnemyResults)
            enemy.FinalHealth = std::min(enemy.FinalHealth, std::max(enemy.FinalHealth - ToInt(float(enemy.MaxHealth) * SCRATCH),
                                                                     ToInt(float(enemy.MaxHealth) * LEFT_TO_PLAYERS)));
    const int stars = int(result.Result);
    if (KeepFight(server, alliance, raid, node, guild, std::move(result)))
        return;
    ChatMessage news;
    news.MessageType = ChatMessageType::AllianceRaid;
    news.Message = record._nodeType == AllianceRaidNodeType::Raid
                       ? Format("{0} has scratched {1}.", guild.UserInfo->GuildName, record._battle->_name)
                   : stars > 0 ? Format("{0} has won {1} at {2}.", guild.UserInfo->GuildName, stars > 1 ? "two stars" : "a star",
                                        record._battle->_name)
                               : Format("{0} has come back from {1}, limping.", guild.UserInfo->GuildName, record._battle->_name);
    server.Tell(guild, std::move(news), alliance.Id, moment.At);
}

// Needs a raid that has begun, with the nodes that BeginRaid has made. `now` can lie in the past:
// GoOnWithRaid passes the raid's end once that is over.
void LetCompanyFight(GameServer& server, Alliance& alliance, double now) {
    const std::string raidId = alliance.RaidInfo->Id;
    const auto known = server.Data.Run("SELECT until FROM raid_company WHERE raid = ?", {raidId});
    const double until = known.empty() ? alliance.RaidInfo->StartTime : std::stod(known[0][0]);
    const std::vector<Moment> moments = MomentsBetween(server, alliance, until, now);
    // The stored time then stays as it was, and the next call covers a longer span, so no moment
    // is lost.
    if (moments.empty())
        return;
    server.Data.Run("INSERT OR REPLACE INTO raid_company VALUES (?, ?)", {raidId, NumberText(now)});
    AllianceRaid& raid = alliance.RaidInfo.Edit();
    for (const Moment& moment : moments) {
        // Judged by the time of the moment, so that a node still held then doesn't count as free,
        // though it may have lapsed by now.
        FreeLapsedNodes(raid, moment.At);
        const auto guild = FindGuild(server, moment.Who.Account);
        if (!guild)
            continue;
        if (moment.IsStart) {
            if (AllianceRaidNodeInfo* node = ChooseNode(raid, *guild)) {
                HoldNode(raid, *node, guild->Id, moment.At);
                WriteNote(server, *node, moment);
            }
        } else if (AllianceRaidNodeInfo* node = NodeHeldBy(raid, guild->Id))
            Fight(server, alliance, raid, *node, *guild, moment);
    }
}

/// Nothing while it can't pay.
static AllianceInventoryItem* FundsFor(Alliance& alliance, const AllianceRaidData& difficulty) {
    AllianceInventoryItem* owned = alliance.Currencies.Items.Find(difficulty._cost._currency._guid);
    return owned && owned->Amount >= difficulty._cost._amount ? owned : nullptr;
}

void LetCompanyBegin(GameServer& server, Alliance& alliance) {
    const std::vector<Alliances::Member> members = server.Groups.MembersOf(alliance.Id);
    if (HasPlayedOfficer(members))
        return;
    int level = 0;
    for (const Alliances::Member& member : members)
        if (const auto guild = member.IsPlayed && member.IsIn() ? server.FindOther(member.Account) : nullptr)
            level = std::max(level, guild->AccountProgress->AccountLevel);
    // A later one that passes replaces the one before, so it is the order of the records that
    // makes the last the hardest.
    const AllianceRaidData* hardest = nullptr;
    for (const AllianceRaidGroupData* raid : AllRecords<AllianceRaidGroupData>())
        for (const AllianceRaidData* difficulty : raid->_raidDifficulties)
            if (difficulty->_recommendedLevel + LEVELS_TO_SPARE <= level &&
                !AllianceRaidUtility::IsLocked(raid, difficulty, alliance) && FundsFor(alliance, *difficulty))
                hardest = difficulty;
    if (!hardest)
        return;
    // Can't be null: the loop has found the funds for this difficulty, and nothing has been spent
    // since.
    FundsFor(alliance, *hardest)->Amount -= hardest->_cost._amount;
    ScheduleRaid(alliance, *hardest, alliance.Settings.ScheduleRaidWithWaitTime);
}
