/*
 * Brings the altars of an alliance up to the present when somebody asks for it. Slots are opened
 * for its level, neighbours build in them where no played officer decides, and then each day since
 * the last visit is gone through, with the neighbours giving at hours drawn for that day. The
 * draws depend on member, day and server seed, so it doesn't matter how often or how late this
 * runs within a day. It works on the alliance in memory and leaves storing to the caller.
 */
#include "server/Altars.h"
#include "engine/base/Random.h"
#include "model/alliance/AllianceStatueData.h"
#include "model/alliance/AllianceStatueGlobalsData.h"
#include "model/stats/StatCurveData.h"
#include "model/time/UnixTimeUtility.h"
#include "server/AllianceLife.h"
#include "server/GameServer.h"

static constexpr double DAY = 86'400;
// After a long absence no more than MOST_DAYS are made up for. The other two bound what a
// neighbour gives in a day.
static constexpr int MOST_DAYS = 30, LEAST_GIFT = 120, MOST_GIFT = 360;

/// The highest level for which every altar has a reward.
static int LastLevel(const AllianceStatueGlobalsData& rules) {
    // With lists of 10 and 8 rewards the answer is 8. Without any altar in the rules INT_MAX
    // stays, which still fits an int and leaves the limit to the alliance's level.
    size_t last = INT_MAX;
    for (const AllianceStatueData* function : rules._altarFunctionDataList)
        last = std::min(last, function->_rewardsPerUpgrade.size());
    return int(last);
}

/// Highest level: the alliance's and one more.
static void OpenAltars(Alliance& alliance, const AllianceStatueGlobalsData& rules) {
    const int level = alliance.AllianceProgression.CurrentLevel;
    AllianceStatueInfo& altars = alliance.AllianceStatueInfo;
    // An alliance of level 4 may raise its altars to 5, unless the rewards end earlier.
    altars.MaxUpgradeLevel = std::min(level + 1, LastLevel(rules));
    altars.CurrentMaxStatueCount = rules._allianceLevelTotalAvailableStatues.Evaluate(level);
    // Only adds: if the rules come to allow fewer, slots that exist stay with all that was given
    // to them. A new one has no StatueId, which marks it as not built yet.
    while (int(altars.Statues.size()) < altars.CurrentMaxStatueCount) {
        AllianceStatue altar;
        // Clients name a slot by this id when they build or give.
        altar.GUID = NewGuid();
        altar.Index = int(altars.Statues.size());
        altar.Level = 1;
        altars.Statues.push_back(std::move(altar));
    }
}

// Each step costs what the level being left costs. With costs of 100 and 150 for levels 1 and 2,
// 270 XP lift a fresh altar to level 3 and leave 20. At the highest level the rest is kept, and
// counts with the next gift once the alliance may go higher.
void FeedAltar(AllianceStatue& altar, int xp, int highestLevel) {
    const StatCurveData* costs = Records().Get<AllianceStatueGlobalsData>()->_statueUpgradeCosts;
    AddSaturating(altar.XPProgress, xp);
    while (altar.Level < highestLevel && altar.XPProgress >= costs->Evaluate(altar.Level))
        altar.XPProgress -= costs->Evaluate(altar.Level++);
}

/// Where no player decides: whatever has no altar yet.
static void BuildForNeighbours(AllianceStatueInfo& altars, const AllianceStatueGlobalsData& rules) {
    // Looks at the list as it is at that moment, so it also sees what the loop below has just
    // built, and no altar comes up twice. Slots beyond the number of kinds stay empty.
    auto isBuilt = [&](const AllianceStatueData* function) {
        return std::ranges::count(altars.Statues, function->_guid, &AllianceStatue::StatueId) > 0;
    };
    for (AllianceStatue& altar : altars.Statues)
        for (const AllianceStatueData* function : rules._altarFunctionDataList)
            if (altar.StatueId.empty() && !isBuilt(function))
                altar.StatueId = function->_guid;
}

/// The lowest one that can still rise, or nothing.
static AllianceStatue* NeediestAltar(AllianceStatueInfo& altars) {
    // Level counts first, then progress: of (3, 0), (2, 50) and (2, 30) the last is chosen. Among
    // equals the first slot wins.
    AllianceStatue* neediest = nullptr;
    for (AllianceStatue& altar : altars.Statues)
        if (!altar.StatueId.empty() && altar.Level < altars.MaxUpgradeLevel &&
            (!neediest || std::pair(altar.Level, altar.XPProgress) < std::pair(neediest->Level, neediest->XPProgress)))
            neediest = &altar;
    return neediest;
}

static void TellOfLevel(GameServer& server, const Alliance& alliance, const std::string& giver, const AllianceStatue& altar,
                        double at) {
    // The news needs the name of his guild, and FindGuild makes one for a neighbour whom nobody
    // has looked at yet.
    const auto account = FindGuild(server, giver);
    const auto* function = RecordNamedBy<AllianceStatueData>(altar.StatueId);
    if (!account || !function)
        return;
    ChatMessage news;
    news.MessageType = ChatMessageType::AllianceRaid;
    news.Message =
        Format("{0} has raised the {1} to level {2}!", account->UserInfo->GuildName, function->_statueName, altar.Level);
    // Dated to the hour of the gift, which may be days ago, not to the moment when it is worked
    // out.
    server.Tell(*account, std::move(news), alliance.Id, at);
}

/// Each once a day, at an hour of his own.
static void LetNeighboursGive(GameServer& server, Alliance& alliance, const std::vector<Alliances::Member>& members, double day) {
    const double now = UnixTimeUtility::Now();
    AllianceStatueInfo& altars = alliance.AllianceStatueInfo;
    for (const Alliances::Member& member : members) {
        // An entry in the list means that he has given on this day, so later calls pass him over.
        if (member.IsPlayed || !member.IsIn() || altars.DailyMemberStatueContributions.Contains(member.Account))
            continue;
        // The same member gets the same hour and gift for a day each time this is called. With a
        // fresh draw, every call would be another chance for an early hour. The hour must stay the
        // first draw and the gift the second.
        Random random(int(std::hash<std::string>()(member.Account + NumberText(day)) % INT_MAX) ^ server.Seed);
        const double hour = day + random.Next(0, int(DAY));
        const int gift = random.Next(LEAST_GIFT, MOST_GIFT);
        // An hour still to come waits for a later call, and one before his Since doesn't count.
        // Nothing is noted while no altar can rise, so he may still give that day once one can.
        AllianceStatue* altar = hour <= now && hour >= member.Since ? NeediestAltar(altars) : nullptr;
        if (!altar)
            continue;
        altars.DailyMemberStatueContributions[member.Account] = gift;
        const int level = altar->Level;
        FeedAltar(*altar, gift, altars.MaxUpgradeLevel);
        if (altar->Level > level)
            TellOfLevel(server, alliance, member.Account, *altar, hour);
    }
}

void GoOnWithAltars(GameServer& server, Alliance& alliance) {
    const auto* rules = Records().Get<AllianceStatueGlobalsData>();
    if (!rules)
        return;
    // Slots must be open before anything is built in them, and built before the neighbours can
    // give.
    OpenAltars(alliance, *rules);
    AllianceStatueInfo& altars = alliance.AllianceStatueInfo;
    const std::vector<Alliances::Member> members = server.Groups.MembersOf(alliance.Id);
    if (!HasPlayedOfficer(members))
        BuildForNeighbours(altars, *rules);

    const double today = UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today());
    // A reference, so moving the day on below is written into the alliance.
    double& day = altars.LastDailyMemberStatueCountributionReset;
    // Also catches an alliance whose day was never set. The list belongs to a day that is skipped,
    // so it goes.
    if (day < today - MOST_DAYS * DAY) {
        day = today - MOST_DAYS * DAY;
        altars.DailyMemberStatueContributions.clear();
    }
    // First the rest of the day of the last visit, whose later hours have passed by now. Last seen
    // on Monday noon and asked for on Wednesday, it gets Monday's remaining gifts, all of
    // Tuesday's, and Wednesday's up to now.
    LetNeighboursGive(server, alliance, members, day);
    while (day < today) {
        day += DAY;
        // Must come before the neighbours give, or yesterday's entries would hold them back. It
        // also gives players their daily allowance again.
        altars.DailyMemberStatueContributions.clear();
        LetNeighboursGive(server, alliance, members, day);
    }
}
