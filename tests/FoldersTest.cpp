/*
 * Reads the include lines of the game's sources and fails where a folder uses one that stands
 * above it. FLOORS is turned into a map from a folder's name to its height, and an include passes
 * if it leads to a door, to the same height or to a lower one.
 */
#include "tests/Test.h"
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

/// The game's folders from the ground up. Those on one line know one another.
static constexpr const char* FLOORS[] = {"services assets ui net account realtime",
                                         "combat battle tutorials",
                                         "characters rewards",
                                         "battle_setup",
                                         "battle_hud",
                                         "store",
                                         "item_sources",
                                         "modes",
                                         "meta alliance",
                                         "debug",
                                         "start"};
/// What everybody may ask.
static constexpr const char* DOORS[] = {"meta/home/",
                                        "battle_hud/input/",
                                        "battle_hud/speech/",
                                        "rewards/RewardState.h",
                                        "rewards/ItemRewardCard.h",
                                        "tutorials/TutorialUtility.h"};

TEST(Folders, EachUsesOnlyThoseBelowItAndTheDoors) {
    const std::filesystem::path source = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../../src";
    // These two are the ground at 0, so the first line of FLOORS counts as 1 and start, on the
    // last, as 11.
    std::map<std::string, int> floors{{"engine", 0}, {"model", 0}};
    for (int floor = 1; const char* folders : FLOORS) {
        std::istringstream names(folders);
        for (std::string name; names >> name;)
            floors[name] = floor;
        floor++;
    }
    for (const auto& entry : std::filesystem::recursive_directory_iterator(source)) {
        const std::string path = entry.path().lexically_relative(source);
        if (!entry.is_regular_file() || path.ends_with("/RewardState.cpp"))  // from loot the way leads anywhere
            continue;
        std::ifstream file(entry.path());
        for (std::string line; std::getline(file, line);) {
            // Includes in angle brackets and indented ones are passed over.
            if (!line.starts_with("#include \""))
                continue;
            // The opening is 10 characters long: in #include "ui/Panel.h" the last quote is at 20,
            // which leaves the 10 characters of ui/Panel.h.
            const std::string used = line.substr(10, line.rfind('"') - 10);
            const bool isDoor = std::ranges::any_of(DOORS, [&](const char* door) { return used.starts_with(door); });
            // A door is let through before either lookup. Otherwise at() throws for a folder that
            // isn't in the map, so a new one must be entered in FLOORS. A file of account (1) may
            // include ui/ (1) but not store/ (6).
            EXPECT_TRUE(isDoor || floors.at(used.substr(0, used.find('/'))) <= floors.at(path.substr(0, path.find('/'))))
                << path << " includes " << used;
        }
    }
}
