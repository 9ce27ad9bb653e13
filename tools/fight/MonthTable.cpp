/*
 * Lets one MonthPlayer for each kind of habits live through the same number of days and sets the
 * results side by side in two Markdown tables. Live plays the days in order, takes a Standing
 * after each and compares it with the day before to find the days without progress. Write calls it
 * once for each entry of GUILDS and then builds the rows from the collected Month values, whose
 * order gives the columns of the second table.
 */
#include "tools/fight/MonthTable.h"
#include "model/account/AccountProgressInfo.h"
#include "model/alliance/Alliance.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/characters/Character.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/IItemData.h"
#include "tools/fight/Fight.h"
#include "tools/fight/MonthPlayer.h"

// The second visits three times for 20 minutes, which makes the hour. The second table's separator
// line in Write is laid out for three entries, so another one needs another column there.
static const MonthPlayer::Habits GUILDS[] = {{"ten minutes a day", {18}, 10, {}},
                                             {"an hour a day", {8, 13, 20}, 20, {}},
                                             {"ten minutes a day and two pouches of gems", {18}, 10, {2, 16}}};

// Counted from 1, unlike the days that LiveThrough takes. A run of 10 days shows only 1, 3 and 7.
static constexpr int SHOWN_DAYS[] = {1, 3, 7, 14, 21, 30};

namespace {

struct Standing {
    // Reads the player's account, so he must have lived through a day already.
    explicit Standing(const MonthPlayer& player)
        : Level(player.Account().AccountProgress->AccountLevel)
        , Power(player.Power())
        , Battles(player.BattlesWon())
        , Tower(player.HighestFloor)
        , Undercroft(player.DeepestFloor)
        , Arena(player.ArenaPlace()) {
        for (const auto& hero : player.Account().UnlockedCharacters()) {
            Heroes++;
            Stars += hero->CurrentTier;
        }
    }
    /// Something that he has reached, and not only collected.
    bool IsFurtherThan(const Standing& other) const {
        // One gain is enough, even if something else fell. The arena is left out: a smaller number
        // is the better place there, and 0 means none.
        return Level > other.Level || Heroes > other.Heroes || Stars > other.Stars || Battles > other.Battles ||
               Tower > other.Tower || Undercroft > other.Undercroft || Power > other.Power;
    }
    std::string Describe() const {
        // The order has to match the heading in Write, after its first two columns. Without a
        // place in the arena the last cell stays empty.
        return Format("{0} | {1} | {2} | {3} | {4} | {5} | {6} | {7}", Level, Heroes, Stars, NumberText(Power, "N0"), Battles,
                      Tower, Undercroft, Arena > 0 ? std::to_string(Arena) : "");
    }

    int Level, Power, Battles, Tower, Undercroft, Arena;
    int Heroes = 0, Stars = 0;
};

struct Month {
    std::string Days;
    std::map<std::string, int> WonOn;  // by the world
    int IdleDays = 0, LongestStop = 0, Fights = 0, Losses = 0;
    std::map<std::string, MonthPlayer::Flow> Purse;
    std::map<std::string, int> Left;
    int AllianceLevel = 0, RaidsWon = 0;
};

}  // namespace

/// The story's, then those by night.
static std::vector<const WorldData*> Worlds() {
    std::vector<const WorldData*> worlds;
    for (const CampaignData* campaign :
         {Records().Globals()->_mainCampaign.Data(), Records().Globals()->_mainCampaignHard.Data()})
        worlds.insert(worlds.end(), campaign->_worlds.begin(), campaign->_worlds.end());
    return worlds;
}

static Month Live(Fight& fight, const MonthPlayer::Habits& habits, int days) {
    Month month;
    // A new player and a new server for each kind of habits, so nothing carries over from one
    // column to the next. The fight is shared.
    MonthPlayer player(fight, habits);
    std::optional<Standing> before;
    for (int day = 1, stop = 0; day <= days; day++) {
        player.LiveThrough(day - 1);
        const Standing now(player);
        // The first day has nothing to compare with and counts as progress. If days 3, 4 and 6
        // bring nothing new but day 5 does, stop runs 1, 2, 0, 1, which gives three idle days and
        // a longest stop of 2.
        stop = before && !now.IsFurtherThan(*before) ? stop + 1 : 0;
        month.IdleDays += stop > 0;
        month.LongestStop = std::max(month.LongestStop, stop);
        before = now;
        // try_emplace keeps the first day on which a world was found complete; later days leave it
        // alone.
        for (const WorldData* world : Worlds())
            if (CampaignUtility::IsWorldComplete(player.Account(), world))
                month.WonOn.try_emplace(world->_guid, day);
        if (std::ranges::count(SHOWN_DAYS, day))
            month.Days += Format("| {0} | {1} | {2} |\n", habits.Name, day, now.Describe());
    }
    month.Fights = player.Fights;
    month.Losses = player.Losses;
    month.Purse = player.Purse;
    for (const auto& [id, flow] : player.Purse)
        month.Left[id] = player.Has(id);
    if (const Alliance* alliance = player.SeeAlliance()) {
        month.AllianceLevel = alliance->AllianceProgression.CurrentLevel;
        for (const auto& [raid, wins] : alliance->AllianceProgression.AllianceRaidSimmingProgress)
            month.RaidsWon += wins;
    }
    return month;
}

static std::string NameOf(const std::string& id) {
    // The purse's "training" key isn't an item, so the cast gives null and the fixed name is used.
    const auto* item = dynamic_cast<const IItemData*>(Records().Get<StaticData>(id, true));
    return item ? item->Name() : "Training XP";
}

std::string MonthTable::Write(Fight& fight, int days) {
    std::vector<Month> months;
    for (const MonthPlayer::Habits& habits : GUILDS)
        months.push_back(Live(fight, habits, days));

    std::string table =
        "| who plays | day | guild's level | heroes | their stars | power of the best five | battles won | tower | "
        "Undercroft | arena |\n|---|---|---|---|---|---|---|---|---|---|\n";
    for (const Month& month : months)
        table += month.Days;
    table += "\n| in the month |";
    for (const MonthPlayer::Habits& habits : GUILDS)
        table += " " + habits.Name + " |";
    table += "\n|---|---|---|---|\n";
    // Cells take a Month that can be changed, because looking up a currency which only another
    // guild has had adds an empty entry and so shows 0.
    auto add = [&](const std::string& what, const std::function<std::string(Month&)>& cell) {
        table += "| " + what + " |";
        for (Month& month : months)
            table += " " + cell(month) + " |";
        table += "\n";
    };
    for (const WorldData* world : Worlds())
        add(world->_name + " is won on day", [&](Month& month) {
            const auto won = month.WonOn.find(world->_guid);
            return won == month.WonOn.end() ? std::string("later") : std::to_string(won->second);
        });
    add("fights, and lost", [](Month& month) { return Format("{0}, {1}", month.Fights, month.Losses); });
    add("the alliance's level, and raids won",
        [](Month& month) { return Format("{0}, {1}", month.AllianceLevel, month.RaidsWon); });
    add("days on which nothing grew", [](Month& month) { return std::to_string(month.IdleDays); });
    add("most of them in a row", [](Month& month) { return std::to_string(month.LongestStop); });
    // Gathers the ids of all guilds, so that each gets a cell in each row, and sorts the rows by
    // name.
    std::map<std::string, std::string> ids;  // by name
    for (const Month& month : months)
        for (const auto& [id, flow] : month.Purse)
            ids[NameOf(id)] = id;
    for (const auto& [name, id] : ids)
        add(name + " earned, and left", [&](Month& month) {
            return Format("{0}, {1}", NumberText(month.Purse[id].Earned, "N0"), NumberText(month.Left[id], "N0"));
        });
    return table;
}
