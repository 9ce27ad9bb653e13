/*
 * Command line of the fight tool: reads the options and then does one of four things, namely draw
 * abilities, draw faces, write tables of measurements, or play a single battle. For a battle, Run
 * builds the parameters, starts it, stops at the seconds for which pictures are wanted, plays the
 * rest and prints the outcome with the speed. Errors travel as exceptions up to main, which prints
 * them and answers with status 1. Preferences live in a temporary folder that is removed at the
 * end.
 */
#include "account/AccountManager.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleState.h"
#include "engine/canvas/Robot.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/render/Gl.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "model/net/BattleResult.h"
#include "services/ServiceLocator.h"
#include "tools/autoplay/Player.h"
#include "tools/fight/AbilityStrips.h"
#include "tools/fight/ArenaTable.h"
#include "tools/fight/BalanceTable.h"
#include "tools/fight/BestSquads.h"
#include "tools/fight/FaceSheet.h"
#include "tools/fight/Fight.h"
#include "tools/fight/KeptSquad.h"
#include "tools/fight/MonthTable.h"
#include "tools/fight/TowerTable.h"
#include "tools/picture/WebP.h"
#include <charconv>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>
#include <unistd.h>

// Ends with the word before the list of battles, which ShowUsage appends from the records.
static constexpr const char* USAGE =
    "fight BATTLE [--seed N] [--heroes id:level,... | --squads FOLDER] [--skilled] [--log] [--size WIDTHxHEIGHT] [--marks] "
    "[--picture SECOND OUT.png]...\n"
    "Plays a battle on auto-play, without screen or server. Without --heroes a squad is taken as the battle recommends it.\n"
    "--squads: with the squad that autoplay has kept there for it.\n"
    "--skilled: as a good player instead, who leaves tells, picks his targets and aims his abilities.\n"
    "--picture draws it with its HUD at that second; --film FROM TO FOLDER fifteen times a second, as 000.png and on.\n"
    "--marks adds what the units look at: paths green or red, places white, yellow or blue, and struck rectangles.\n"
    "The same seed gives the same battle. The last line is: won|lost|timeout stars=N seconds=S [floors=N] speed=X\n"
    "fight arena-bout --rival PLACE [...]\n"
    "Meets the squad that begins at that place of the arena's ladder.\n"
    "fight --ladder [--seeds N] [--page PAGE.md]\n"
    "Finds where on that ladder squads of several levels come to rest.\n"
    "fight --tower [--seeds N] [--page PAGE.md]\n"
    "Finds how far guilds of several levels climb in the mirror tower in a day.\n"
    "fight --month [--days N] [--page PAGE.md]\n"
    "Lives through a month as guilds that play little, much, or pay a little, and tells what they earn and how far they get.\n"
    "fight [UNIT] --abilities FOLDER\n"
    "Draws each ability of everybody, or of that unit, as a strip of frames, and prints a page that shows them.\n"
    "fight [UNIT] --faces OUT.png\n"
    "Draws the portraits of all heroes, or of that unit, with each feeling.\n"
    "fight --balance FOLDER [--seeds N] [--page PAGE.md]\n"
    "Plays the story's battles from 50 seeds each, with the squads that autoplay has kept there, and prints a table.\n"
    "fight --best-squads FOLDER [--skilled] [--page PAGE.md]\n"
    "Tries all squads that could be formed by then, and prints which does best in each battle, and where each hero is needed.\n"
    "--page: puts the tables into that page instead, in the place of those with the same first column.\n"
    "Battles:";

// Battle also holds the unit's id for --abilities and --faces, and Squads the folder for --squads,
// --balance and --best-squads. Without --seed the seed is random, so two runs differ.
struct Options {
    std::string Battle;
    int Seed = Random::Default().Next(1, INT_MAX);
    std::vector<Fight::Hero> Heroes;
    Fight::Hand PlayedBy = Fight::Hand::Autoplay;
    bool ShowsLog = false;
    int Width = 1280, Height = 720;
    // The map sorts by time, so DrawPictures can go through the battle once, forwards. A second
    // picture for the same second replaces the first.
    std::map<float, std::string> Pictures;  // by the second
    std::string Abilities, Faces, Squads, Page;
    std::string Measure;  // the option that asks for tables
    int Seeds = 50, Rival = 0, Days = 30;
};

// The whole text must be a number that fits: "12x", an empty text and one too large for an int
// throw, while "-3" passes. Count is for where it must be positive.
static int Number(std::string_view text) {
    int number = 0;
    if (auto [end, error] = std::from_chars(text.begin(), text.end(), number); error != std::errc() || end != text.end())
        throw std::invalid_argument("\"" + std::string(text) + "\" is no number");
    return number;
}

static int Count(std::string_view text) {
    const int count = Number(text);
    return count > 0 ? count : throw std::invalid_argument("\"" + std::string(text) + "\" is too few");
}

// "a:5,b" gives a at level 5 and b at level 1. A colon without a number after it throws.
static std::vector<Fight::Hero> ReadHeroes(const std::string& list) {
    std::vector<Fight::Hero> heroes;
    std::istringstream entries(list);
    for (std::string entry; std::getline(entries, entry, ',');) {
        const size_t colon = entry.find(':');
        heroes.push_back({entry.substr(0, colon), colon == std::string::npos ? 1 : Count(entry.substr(colon + 1))});
    }
    return heroes;
}

/// Each between two steps, so that no rounding decides which it shows.
static void AddFilm(Options& options, int from, int to, const std::filesystem::path& folder) {
    // Half the rate of Fight::STEP, so two steps lie between one picture and the next.
    const int RATE = 15;
    std::filesystem::create_directories(folder);
    // From 10 to 12 makes 30 pictures, 000 to 029, the first at 10.017 and the second at 10.083
    // seconds. The second at which the film ends has none.
    for (int frame = 0; frame < (to - from) * RATE; frame++)
        options.Pictures[float(from) + float(frame) / RATE + Fight::STEP / 2] = folder / Format("{0:D3}.png", frame);
}

// An option that lacks its values fails its condition and falls through to the last branch, which
// throws; so does a second word without a dash. If several options ask for tables, the last one
// counts.
static Options ReadOptions(const std::vector<std::string>& words) {
    Options options;
    for (size_t i = 0; i < words.size(); i++)
        if (words[i] == "--log")
            options.ShowsLog = true;
        else if (words[i] == "--skilled")
            options.PlayedBy = Fight::Hand::Skilled;
        else if (words[i] == "--marks")
            Device::SetPlatform(Device::PlatformKind::Editor);
        else if (words[i] == "--seed" && i + 1 < words.size())
            options.Seed = Number(words[++i]);
        else if (words[i] == "--heroes" && i + 1 < words.size())
            options.Heroes = ReadHeroes(words[++i]);
        else if (words[i] == "--size" && i + 1 < words.size() &&
                 std::sscanf(words[i + 1].c_str(), "%dx%d", &options.Width, &options.Height) == 2)
            i++;
        else if (words[i] == "--picture" && i + 2 < words.size())
            options.Pictures[float(Number(words[i + 1]))] = words[i + 2], i += 2;
        else if (words[i] == "--film" && i + 3 < words.size())
            AddFilm(options, Number(words[i + 1]), Number(words[i + 2]), words[i + 3]), i += 3;
        else if (words[i] == "--abilities" && i + 1 < words.size())
            options.Abilities = words[++i];
        else if (words[i] == "--faces" && i + 1 < words.size())
            options.Faces = words[++i];
        else if ((words[i] == "--balance" || words[i] == "--best-squads") && i + 1 < words.size())
            options.Measure = words[i], options.Squads = words[i + 1], i++;
        else if (words[i] == "--ladder" || words[i] == "--tower" || words[i] == "--month")
            options.Measure = words[i];
        else if (words[i] == "--days" && i + 1 < words.size())
            options.Days = Count(words[++i]);
        else if (words[i] == "--rival" && i + 1 < words.size())
            options.Rival = Count(words[++i]);
        else if (words[i] == "--squads" && i + 1 < words.size())
            options.Squads = words[++i];
        else if (words[i] == "--page" && i + 1 < words.size())
            options.Page = words[++i];
        else if (words[i] == "--seeds" && i + 1 < words.size())
            options.Seeds = Count(words[++i]);
        else if (options.Battle.empty() && !words[i].starts_with('-'))
            options.Battle = words[i];
        else
            throw std::invalid_argument("what is " + words[i] + "?");
    return options;
}

// Lists the battles that can be played without further options, including lessons. Status 2 tells
// a wrong call from a failure, which gives 1.
static int ShowUsage() {
    std::string text = USAGE;
    for (const BattleData* battle : AllRecords<BattleData>())
        if (Fight::PlaysByItself(*battle) || Fight::WaitsForOrders(*battle))
            text += " " + battle->_guid;
    std::fprintf(stderr, "%s\n", text.c_str());
    return 2;
}

/// Who is given a lesson does as it shows.
static void Step(Fight& fight) {
    // One player for the whole run, so what it remembers of a lesson lasts from step to step.
    static Player player;
    if (Fight::WaitsForOrders(*fight.Battle->BattleData()))
        player.FollowLesson();
    // Asked again because what the lesson demanded may have ended the battle already.
    if (!fight.IsOver())
        fight.Step();
}

/// Answers whether the battle lasted long enough for all of them.
static bool DrawPictures(Fight& fight, const Options& options) {
    for (const auto& [second, path] : options.Pictures) {
        // The picture shows the first frame at or after its second, since time advances in whole
        // steps.
        while (!fight.IsOver() && fight.Encounters->BattleTime() < second)
            Step(fight);
        if (fight.IsOver()) {
            Log::Error(Format("the battle is over before second {0}", second));
            return false;
        }
        SavePicture(Robot::Look(options.Width, options.Height), path);
    }
    return true;
}

/// Each table takes the place of the one with the same first column.
static void PutIntoPage(const std::string& tables, const std::string& path) {
    std::string page = (std::ostringstream() << std::ifstream(path).rdbuf()).str();
    for (size_t begin = 0; begin < tables.size();) {
        // One past the table's last line break; the last table has no blank line after it and ends
        // with the text.
        const size_t end = std::min(tables.find("\n\n", begin), tables.size() - 1) + 1;
        // The first cell with both its bars, such as "| hero |", tells which table of the page is
        // meant.
        const std::string table = tables.substr(begin, end - begin), column = table.substr(0, table.find('|', 1) + 1);
        // The line break in front makes sure that the cell begins a line. It also means that a
        // table in the page's very first line isn't found.
        const size_t old = page.find("\n" + column);
        if (old == std::string::npos)
            throw std::invalid_argument(path + " has no table that begins with " + column);
        // Replaces from the first bar to the line break that ends the old table. The blank line
        // after it remains, as does all other text.
        page.replace(old + 1, std::min(page.find("\n\n", old), page.size() - 1) - old, table);
        begin = end + 1;
    }
    // Written only after all tables have found their place; if one is missing, the exception
    // leaves the page as it was.
    std::ofstream(path) << page;
}

// With --squads the kept squad for the battle is used, and --heroes and --rival have no part in
// it. Otherwise Fight::Parameters chooses, and a rival may be added.
static std::shared_ptr<BattleStartParameters> ParametersOf(BattleData* battle, const Options& options) {
    if (options.Squads.empty()) {
        auto params = Fight::Parameters(battle, options.Seed, options.Heroes);
        if (options.Rival > 0) {
            const auto rivals = ArenaTable::Rivals();
            if (size_t(options.Rival) > rivals.size())
                throw std::invalid_argument(Format("the ladder ends at place {0}", rivals.size()));
            // Places count from 1, the list from 0.
            params->PvPMatchInfo = rivals[size_t(options.Rival - 1)];
        }
        return params;
    }
    for (const KeptSquad& kept : KeptSquad::ReadAll(options.Squads))
        if (kept.Battle == battle) {
            auto params = std::make_shared<BattleStartParameters>(kept.Start(kept.Squad));
            // Start sets no seed, so without this line --seed would have no effect on a kept
            // squad.
            params->RandomSeed = options.Seed;
            return params;
        }
    throw std::invalid_argument(options.Squads + " has no squad for " + battle->_guid);
}

static int Run(const Options& options) {
    // Everything that draws needs the renderer, so it starts first, and without it nothing else is
    // tried.
    if ((!options.Pictures.empty() || !options.Abilities.empty() || !options.Faces.empty()) && !Gl::Start())
        return 1;
    if (!options.Abilities.empty()) {
        std::fputs(AbilityStrips(options.Abilities).Draw(options.Battle).c_str(), stdout);
        return 0;
    }
    Fight fight;
    if (!options.Faces.empty()) {
        SavePicture(DrawFaces(options.Battle), options.Faces);
        return 0;
    }
    if (!options.Measure.empty()) {
        const std::string tables = options.Measure == "--ladder"    ? ArenaTable::Write(fight, options.Seeds)
                                   : options.Measure == "--tower"   ? TowerTable::Write(fight, options.Seeds)
                                   : options.Measure == "--month"   ? MonthTable::Write(fight, options.Days)
                                   : options.Measure == "--balance" ? BalanceTable::Write(fight, options.Squads, options.Seeds)
                                                                    : BestSquads::Write(fight, options.PlayedBy, options.Squads);
        // The cast gives both branches the type void, which the conditional needs.
        options.Page.empty() ? void(std::fputs(tables.c_str(), stdout)) : PutIntoPage(tables, options.Page);
        return 0;
    }
    auto* battle = fight.Records->Get<BattleData>(options.Battle, true);
    const bool isLesson = battle && Fight::WaitsForOrders(*battle);
    // An arena battle doesn't play by itself, but it is let through when --rival names an
    // opponent.
    if (!battle || !(isLesson || options.Rival > 0 || Fight::PlaysByItself(*battle)))
        return ShowUsage();
    // Has to come before Begin, so that the battle opens with its HUD. Lessons need it even if no
    // picture is wanted.
    if (!options.Pictures.empty() || isLesson)
        Fight::Watch(options.Width, options.Height);
    // Must follow Watch, which has just turned auto-play on; in a lesson the player's own orders
    // are awaited.
    if (isLesson)
        ServiceLocator::Get<AccountManager>()->SetAutplaySetting(false);
    // Set before Begin, because the choice of who plays is read when the battle becomes active.
    fight.PlayedBy = options.PlayedBy;
    fight.Begin(ParametersOf(battle, options));
    const bool areDrawn = DrawPictures(fight, options);
    const std::clock_t start = std::clock();
    while (!fight.IsOver())
        Step(fight);
    const BattleResult& result = fight.Finish();
    // Processor time, not time on the wall. At least one tick is counted, so that a battle that is
    // already over here doesn't divide by zero. 60 seconds of battle in half a second give
    // speed=120.
    const double spent = double(std::max<std::clock_t>(1, std::clock() - start)) / CLOCKS_PER_SEC;
    if (options.ShowsLog)
        std::fputs(fight.LogText().c_str(), stdout);
    std::printf("%s speed=%.0f\n", Fight::Outcome(result).c_str(), result.TimeToCompletion / spent);
    // A picture after the battle's end makes the status 1, though the battle was played and its
    // outcome printed.
    return areDrawn ? 0 : 1;
}

int main(int argc, char** argv) {
    // Messages go to the error stream, so that standard output holds only results that can be
    // piped on. The length is passed along because a string_view needn't end with a zero.
    Log::SetSink([](Log::Level level, std::string_view message) {
        if (level != Log::Level::Debug)
            std::fprintf(stderr, "%.*s\n", int(message.size()), message.data());
    });
    // What a player has chosen on this machine has no say, and stays as it is.
    const auto folder = std::filesystem::temp_directory_path() / ("fight-" + std::to_string(getpid()));
    // Comes before the options are read and any service starts, so that none of them meets the
    // usual folder. The process id keeps runs at the same time apart.
    Device::SetDataFolder(folder);
    int status = 1;
    try {
        status = Run(ReadOptions({argv + 1, argv + argc}));
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
    }
    // Closed before the folder is removed, so that nothing is written there afterwards. Both
    // happen after a failure too, since the exception has been caught above.
    Preferences::Close();
    std::filesystem::remove_all(folder);
    return status;
}
