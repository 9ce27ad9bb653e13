#include "battle/encounters/EncounterManager.h"
#include "engine/canvas/Robot.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/render/Gl.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "model/net/BattleResult.h"
#include "tools/fight/AbilityStrips.h"
#include "tools/fight/BalanceTable.h"
#include "tools/fight/Fight.h"
#include "tools/picture/WebP.h"
#include <charconv>
#include <ctime>
#include <filesystem>
#include <map>
#include <sstream>
#include <unistd.h>

static constexpr const char* USAGE =
    "fight BATTLE [--seed N] [--heroes id:level,...] [--log] [--size WIDTHxHEIGHT] [--picture SECOND OUT.png]...\n"
    "Plays a battle on auto-play, without screen or server. Without --heroes a squad is taken as the battle recommends it.\n"
    "--picture draws it with its HUD at that second; --film FROM TO FOLDER fifteen times a second, as 000.png and on.\n"
    "The same seed gives the same battle. The last line is: won|lost|timeout stars=N seconds=S speed=X\n"
    "fight [UNIT] --abilities FOLDER\n"
    "Draws each ability of everybody, or of that unit, as a strip of frames, and prints a page that shows them.\n"
    "fight --balance FOLDER [--seeds N]\n"
    "Plays the story's battles from 50 seeds each, with the squads that autoplay has kept there, and prints a table.\n"
    "Battles:";

struct Options {
    std::string Battle;
    int Seed = Random::Unseeded().Next(1, INT_MAX);
    std::vector<Fight::Hero> Heroes;
    bool ShowsLog = false;
    int Width = 1280, Height = 720;
    std::map<float, std::string> Pictures;  // by the second
    std::string Abilities, Squads;
    int Seeds = 50;
};

static int Number(std::string_view text) {
    int number = 0;
    if (auto [end, error] = std::from_chars(text.begin(), text.end(), number); error != std::errc() || end != text.end())
        throw std::invalid_argument("\"" + std::string(text) + "\" is no number");
    return number;
}

static std::vector<Fight::Hero> ReadHeroes(const std::string& list) {
    std::vector<Fight::Hero> heroes;
    std::istringstream entries(list);
    for (std::string entry; std::getline(entries, entry, ',');) {
        const size_t colon = entry.find(':');
        heroes.push_back({entry.substr(0, colon), colon == std::string::npos ? 1 : Number(entry.substr(colon + 1))});
    }
    return heroes;
}

/// Each between two steps, so that no rounding decides which it shows.
static void AddFilm(Options& options, int from, int to, const std::filesystem::path& folder) {
    const int RATE = 15;
    std::filesystem::create_directories(folder);
    for (int frame = 0; frame < (to - from) * RATE; frame++)
        options.Pictures[float(from) + float(frame) / RATE + Fight::STEP / 2] = folder / Format("{0:D3}.png", frame);
}

static Options ReadOptions(const std::vector<std::string>& words) {
    Options options;
    for (size_t i = 0; i < words.size(); i++)
        if (words[i] == "--log")
            options.ShowsLog = true;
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
        else if (words[i] == "--balance" && i + 1 < words.size())
            options.Squads = words[++i];
        else if (words[i] == "--seeds" && i + 1 < words.size())
            options.Seeds = Number(words[++i]);
        else if (options.Battle.empty() && !words[i].starts_with('-'))
            options.Battle = words[i];
        else
            throw std::invalid_argument("what is " + words[i] + "?");
    return options;
}

static int ShowUsage() {
    std::string text = USAGE;
    for (const BattleData* battle : AllRecords<BattleData>())
        if (Fight::PlaysByItself(*battle))
            text += " " + battle->_guid;
    std::fprintf(stderr, "%s\n", text.c_str());
    return 2;
}

static void DrawPictures(Fight& fight, const Options& options) {
    for (const auto& [second, path] : options.Pictures) {
        while (!fight.IsOver() && fight.Encounters->BattleTime() < second)
            fight.Step();
        if (fight.IsOver())
            return Log::Error(Format("the battle is over before second {0}", second));
        const Picture picture = Robot::Look(options.Width, options.Height);
        path.ends_with(".webp") ? SaveWebP(picture, path) : picture.Save(path);
    }
}

static int Run(const Options& options) {
    if ((!options.Pictures.empty() || !options.Abilities.empty()) && !Gl::Start())
        return 1;
    if (!options.Abilities.empty()) {
        std::fputs(AbilityStrips(options.Abilities).Draw(options.Battle).c_str(), stdout);
        return 0;
    }
    Fight fight;
    if (!options.Squads.empty()) {
        std::fputs(BalanceTable::Write(fight, options.Squads, options.Seeds).c_str(), stdout);
        return 0;
    }
    auto* battle = fight.Records->Get<BattleData>(options.Battle, true);
    if (!battle || !Fight::PlaysByItself(*battle))
        return ShowUsage();
    if (!options.Pictures.empty())
        Fight::Watch(options.Width, options.Height);
    fight.Begin(Fight::Parameters(battle, options.Seed, options.Heroes));
    DrawPictures(fight, options);
    const std::clock_t start = std::clock();
    const BattleResult& result = fight.Finish();
    const double spent = double(std::max<std::clock_t>(1, std::clock() - start)) / CLOCKS_PER_SEC;
    if (options.ShowsLog)
        std::fputs(fight.LogText().c_str(), stdout);
    std::printf("%s speed=%.0f\n", Fight::Outcome(result).c_str(), result.TimeToCompletion / spent);
    return 0;
}

int main(int argc, char** argv) {
    Log::SetSink([](Log::Level level, std::string_view message) {
        if (level != Log::Level::Debug)
            std::fprintf(stderr, "%.*s\n", int(message.size()), message.data());
    });
    // What a player has chosen on this machine has no say, and stays as it is.
    const auto folder = std::filesystem::temp_directory_path() / ("fight-" + std::to_string(getpid()));
    Device::SetDataFolder(folder);
    int status = 1;
    try {
        status = Run(ReadOptions({argv + 1, argv + argc}));
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
    }
    Preferences::Close();
    std::filesystem::remove_all(folder);
    return status;
}
