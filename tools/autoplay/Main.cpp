/*
 * Runs the game without anyone at the controls and lets one of several automatic players loose on
 * it. main reads the option first; LetMonkeyPlay and OpenEveryDoor set up graphics and a scratch
 * data folder for themselves, whereas the other modes load and start the client in main and then
 * go on with PlayCampaign or GoHome. Progress goes out line by line through Say, and the exit code
 * sums it up: 0 for success, 1 for a failure or complaints, 2 for wrong usage. The replaced
 * __cxa_throw notes the stack of each throw per thread, so that the monkey can add it to a
 * complaint about an exception.
 */
#include "battle/session/BattleStartParameters.h"
#include "engine/base/Json.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Robot.h"
#include "engine/device/Device.h"
#include "engine/device/Window.h"
#include "engine/http/Http.h"
#include "engine/render/Gl.h"
#include "engine/scene/Scene.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/squads/FormationData.h"
#include "start/Client.h"
#include "start/LoginState.h"
#include "tests/content/ScratchDataFolder.h"
#include "tools/autoplay/Campaigner.h"
#include "tools/autoplay/Explorer.h"
#include "tools/autoplay/Monkey.h"
#include "tools/autoplay/Player.h"
#include "tools/picture/WebP.h"
#include <chrono>
#include <csignal>
#include <cstdio>
#include <dlfcn.h>
#include <execinfo.h>
#include <fstream>
#include <set>
#include <thread>
#include <unistd.h>

static const char* const USAGE =
    "tools/with-servers BUILD autoplay [--real-time | --pictures FOLDER]\n"
    "Plays the game without a display, as fast as it goes, and says when it has reached the \"first frame\" and \"home\".\n"
    "--real-time: as a player sees it instead, with every frame drawn and every motion at its own pace.\n"
    "--pictures: watches all films, keeps a picture of each screen on the way and one every few seconds in FOLDER/way, then\n"
    "pictures of home, the loading screen and the sign-in panel. It signs the player out.\n"
    "tools/with-servers BUILD autoplay --campaign [--pictures FOLDER] [--squads FOLDER]\n"
    "Plays the story until the king has fallen, says a line for each battle, and last \"campaign won\". SERVER_SEED fixes "
    "battles and loot.\n"
    "--pictures: keeps one of every screen and battle on the way. --squads: keeps each battle's squad and bench, for fight "
    "--balance.\n"
    "autoplay --everything [--pictures FOLDER] [--only SCREEN]\n"
    "Plays the story to its end, then opens every door of home and what is behind it, with servers of its own, says a line for\n"
    "each, and last \"every door opened\".\n"
    "--pictures: keeps one of every screen on the way, in three shapes.\n"
    "autoplay --monkey SEED [--new] [--in-window]\n"
    "Taps at random for a few thousand times, with an account and servers of its own, and says what went wrong, and how much\n"
    "memory it held meanwhile.\n"
    "--new: begins with the first minutes and goes on with the story, instead of with an advanced account.\n"
    "--in-window: draws a frame now and then, so that it holds all that a player's does.\n";

using Watch = std::chrono::steady_clock;

// Flushed at once, so that whoever reads through a pipe sees the progress, and no line is stuck in
// the buffer when EndBySignals leaves by _Exit.
static void Say(const std::string& line) {
    std::puts(line.c_str());
    std::fflush(stdout);
}

/// Motions take no time, and the servers' answers none of the game's.
static void LongFrame() {
    // Only the first frame moves the game's time, by 0.1 seconds. Those after it last 0 seconds
    // and merely let work and answers come in, so a slow server costs real time but none in the
    // game. The sleep keeps the wait from taking a whole core.
    for (Frame::Run(0.1); Tasks::IsWorking() || Http::IsBusy(); Frame::Run(0))
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

// Tests isThere before the first frame, so it returns at once when the game is already there. The
// five minutes are of real time, however much passes in the game. Giving up throws, which main
// turns into exit code 1.
static void PlayUntil(const std::function<bool()>& isThere, const std::function<void()>& frame = LongFrame, Player player = {}) {
    for (auto end = Watch::now() + std::chrono::minutes(5); !isThere(); frame()) {
        if (Watch::now() > end || Device::IsQuitting())
            throw std::runtime_error("The game doesn't get there; " + Player::Sees());
        player.Act();
    }
}

/// Of every panel when it has opened, and whenever nothing new has come for a while.
class TravelPictures {
public:
    explicit TravelPictures(std::filesystem::path folder)
        : _folder(std::move(folder)) {
        std::filesystem::create_directories(_folder);
    }

    void Look() {
        const float LONGEST_PAUSE = 4, OPENING = 0.8f;
        bool isNew = false;
        // insert both asks and remembers, so a panel counts as new once in the whole journey. If
        // several open together, they share one picture, named after the last of them.
        for (const Widget* panel : Canvas::Screen().Widgets())
            if (_seen.insert(panel->Owner().Name()).second) {
                _name = panel->Owner().Name();
                isNew = true;
            }
        // A new panel gets 0.8 seconds to finish opening before its picture. Without one, nothing
        // is kept until _next: after a picture at 10 seconds, the next comes at 14 at the
        // earliest.
        if (isNew)
            Robot::Run(OPENING);
        else if (Time::Now() < _next)
            return;
        _next = Time::Now() + LONGEST_PAUSE;
        // The number in front keeps the files in the order of the journey when sorted by name, as
        // in 001-LoginPanel.png.
        Robot::Look().Save(_folder / Format("{0:D3}-{1}.png", ++_count, _name));
    }

private:
    const std::filesystem::path _folder;
    std::set<std::string> _seen;
    std::string _name;  // the latest panel
    float _next = 0;    // seconds of the game
    int _count = 0;
};

// An empty path means no pictures. With pictures, inRealTime has no say: the way is played in long
// frames, with a look after each.
static void GoHome(bool inRealTime, const std::string& pictures) {
    if (pictures.empty()) {
        PlayUntil(Player::IsAtHome, inRealTime ? Client::RunFrame : LongFrame);
    } else {
        Player player;
        player.IsCurious = true;
        TravelPictures way(std::filesystem::path(pictures) / "way");
        PlayUntil(Player::IsAtHome, [&] { LongFrame(), way.Look(); }, player);
    }
    Client::RunFrame();
    Say("home");
}

static void WaitForVisitors() { Robot::Run(90); }

static void KeepPictures(const std::string& path) {
    // The height stays 720 and the width makes the shape: 960 is 4:3, 1280 is 16:9 and 1600 is
    // 20:9. The ending goes before the suffix, as in home-4-3.webp. Afterwards the canvas keeps
    // the last shape, 1600 wide.
    for (auto [ending, width] : {std::pair{"", 1280}, {"-4-3", 960}, {"-20-9", 1600}}) {
        Canvas::Screen().SetPixels(width, 720);
        Canvas::Screen().LayoutNow();
        if (Player::IsAtHome())
            Frame::Run(0);  // name tags follow their figures
        SaveWebP(Robot::Look(width, 720), path + ending + ".webp");
    }
}

// The order matters: home needs the account, and clearing its data is what brings up the loading
// screen and then the sign-in panel.
static void TakePictures(const std::string& folder) {
    WaitForVisitors();
    PlayUntil([] { return Robot::Find("SpeechBubblePanel/_label"); });
    Robot::Run(0.5f);
    KeepPictures(folder + "/home");
    LoginState::ClearAccountData();
    PlayUntil([] { return !Robot::Find("HomePanel") && Robot::Find("GameStateLoadingPanel"); });
    Robot::Look();  // its picture is unpacked when it is first drawn
    LongFrame();
    Frame::Run(0);
    KeepPictures(folder + "/loading");
    PlayUntil([] { return Robot::Find("LoginPanel"); });
    Robot::Run(1);
    KeepPictures(folder + "/sign-in");
}

// One per thread, because the servers and the game may throw at the same time. A later throw on
// the same thread overwrites it, and of a deeper stack only the innermost 50 callers are kept.
static thread_local std::array<void*, 50> CallersOfThrow;
static thread_local int CallerCount = 0;

#if __has_feature(address_sanitizer)
// AddressSanitizer has to hear of a jump out of several stack frames before it happens, or its
// marks on the abandoned frames could lead to false reports. In other builds the call does
// nothing.
extern "C" void __asan_handle_no_return();
#else
static void __asan_handle_no_return() {}
#endif

/// Takes the place of the runtime's, which it calls.
extern "C" [[noreturn]] void __cxa_throw(void* thrown, void* type, void (*destroy)(void*)) {
    using Throw = void (*)(void*, void*, void (*)(void*));
    // RTLD_NEXT finds the definition that comes after this one in the search order; a plain lookup
    // could find this function again and recurse without end. It is looked up at the first throw
    // and kept.
    static const Throw go = reinterpret_cast<Throw>(dlsym(RTLD_NEXT, "__cxa_throw"));
    // Must come before go, since unwinding gives up the frames that are to be listed.
    CallerCount = backtrace(CallersOfThrow.data(), int(CallersOfThrow.size()));
    __asan_handle_no_return();
    go(thrown, type, destroy);
    // The type of go doesn't say that it won't return; this keeps the promise of [[noreturn]].
    std::abort();
}

/// Who called whom when this thread last threw; c++filt makes the names readable.
static std::string StackOfLastThrow() {
    std::string stack;
    // The names come in a single allocated block, so one free is enough for all of them. If memory
    // runs out it is null, and the result stays empty.
    char** names = backtrace_symbols(CallersOfThrow.data(), CallerCount);
    for (int i = 0; names && i < CallerCount; i++)
        stack += std::string("\n    ") + names[i];
    std::free(names);
    return stack;
}

static int64_t ResidentMegabytes() {
    // The first two numbers are the whole and the resident size in pages. 100,000 pages of 4096
    // bytes are 409,600,000 bytes and come out as 409.
    std::ifstream file("/proc/self/statm");
    int64_t all = 0, resident = 0;
    file >> all >> resident;
    return resident * sysconf(_SC_PAGESIZE) / 1'000'000;
}

// True only if he played to the end without complaints. If the window or the graphics don't start,
// it returns false before any deed.
static bool LetMonkeyPlay(int seed, bool isNewcomer, bool inWindow) {
    const int DEEDS = 3000, DEEDS_BETWEEN_FRAMES = 3, DEEDS_BETWEEN_MEASURES = 250;
    if (inWindow && !Window::Open(1344, 756))
        return false;
    if (!Gl::Start())  // films are drawn
        return false;
    // Declared before the monkey, so that the folder outlives him and the servers and game that he
    // holds.
    const ScratchDataFolder device;
    Monkey monkey(seed, isNewcomer);
    monkey.StackOfLastThrow = StackOfLastThrow;
    monkey.AfterDeed = [&](int deed) {
        // Deeds count from 1, so frames come after deeds 3, 6, 9 and so on, and measures after
        // 250, 500 and up to 3000, which makes twelve lines.
        if (inWindow && deed % DEEDS_BETWEEN_FRAMES == 0)
            Client::RunFrame();
        if (deed % DEEDS_BETWEEN_MEASURES == 0)
            Say(Format("{0} MB after {1} deeds", ResidentMegabytes(), deed));
    };
    const std::vector<std::string> complaints = monkey.Play(DEEDS);
    for (const auto& [panel, touches] : monkey.Visits)
        Say(Format("{0}: {1}", panel, touches));
    for (const std::string& complaint : complaints)
        Say(complaint);
    Say(Format("{0} complaints", complaints.size()));
    return complaints.empty();
}

// An empty field means that the option wasn't given. PlayCampaign reads Pictures and Squads,
// OpenEveryDoor reads Pictures and Only.
struct JourneyOptions {
    std::filesystem::path Pictures, Squads;
    std::string Only;
};

static std::optional<JourneyOptions> ReadOptions(std::span<char*> words) {
    JourneyOptions options;
    // Takes an option and its value at a time. "--pictures out" leaves nothing over and is
    // accepted; "--pictures" alone never enters the loop, leaves a word over and gives nullopt,
    // which makes main print the usage. No words at all are fine, and of a repeated option the
    // last value counts.
    for (; words.size() >= 2; words = words.subspan(2)) {
        const std::string_view option = words[0];
        if (option == "--pictures")
            options.Pictures = words[1];
        else if (option == "--squads")
            options.Squads = words[1];
        else if (option == "--only")
            options.Only = words[1];
        else
            return {};
    }
    return words.empty() ? std::optional(options) : std::nullopt;
}

/// As KeptSquad reads it.
static void KeepSquad(const Campaigner::Attempt& attempt, const std::filesystem::path& folder) {
    // at(0) throws if the battle has no formation entry at all; an entry that is null is allowed
    // and leaves the first line of the file empty.
    const FormationData* formation = attempt.Battle->SquadFormations.at(0);
    std::filesystem::create_directories(folder);
    std::ofstream file(folder / (attempt.Battle->BattleData->_guid + ".txt"));
    file << (formation ? formation->_guid : "") << '\n'
         << ToJson(attempt.Battle->PlayerComp.at(0)) << '\n'
         << ToJson(attempt.Bench) << '\n';
}

static void PlayCampaign(const JourneyOptions& options) {
    Campaigner campaigner;
    campaigner.Say = Say;
    if (!options.Pictures.empty()) {
        std::filesystem::create_directories(options.Pictures);
        // The count lives inside the lambda, hence mutable. The options are held by reference,
        // which works because the campaigner doesn't outlive this call.
        campaigner.Look = [&, count = 0](const std::string& name) mutable {
            Robot::Look().Save(options.Pictures / Format("{0:D3}-{1}.png", ++count, name));
        };
    }
    campaigner.Play();
    // Written only once the campaign is won: if Play throws, no squad is kept.
    if (!options.Squads.empty())
        for (const Campaigner::Attempt& attempt : campaigner.FirstAttempts)
            KeepSquad(attempt, options.Squads);
    Say("campaign won");
}

static bool OpenEveryDoor(const JourneyOptions& options) {
    if (!Gl::Start())  // films are drawn
        return false;
    const ScratchDataFolder device;
    Explorer explorer;
    explorer.Say = Say;
    if (!options.Pictures.empty()) {
        std::filesystem::create_directories(options.Pictures);
        explorer.Look = [&, count = 0](std::string name) mutable {
            // A slash in a name would be taken for a folder when the path is put together, so
            // "A/B" becomes "A.B".
            std::ranges::replace(name, '/', '.');
            const std::string path = options.Pictures / Format("{0:D3}-{1}", ++count, name);
            // The ordinary shape comes last on purpose of order: the canvas keeps it, so the play
            // goes on at 1280 by 720 after each set of pictures.
            for (auto [ending, width, height] : {std::tuple{"-4-3", 1024, 768}, {"-20-9", 1600, 720}, {"", 1280, 720}}) {
                Canvas::Screen().SetPixels(width, height);
                Canvas::Screen().LayoutNow();
                Frame::Run(0);  // what follows figures
                Robot::Look(width, height).Save(path + ending + ".png");
            }
        };
    }
    const size_t complaints = explorer.Play(options.Only).size();
    Say(complaints ? Format("{0} complaints", complaints) : "every door opened");
    return complaints == 0;
}

/// Ctrl-C and `timeout` end it wherever it is, and nothing stays behind. SDL would make an event of them, which nobody awaits.
static void EndBySignals() {
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    // Threads inherit this mask from the one that starts them, so it has to be set before any
    // other thread exists. A thread without it could receive the signal and end the process on the
    // spot, with the folder left behind.
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    std::thread([ends] {
        int signal = 0;
        sigwait(&ends, &signal);
        std::error_code ignored;
        // With an error code instead of an exception, so that a file that can't be removed doesn't
        // keep the process from ending.
        std::filesystem::remove_all(ScratchDataFolder::Path, ignored);
        // Skips destructors, as other threads may be in the middle of anything. The code follows
        // the shell's custom: 130 for SIGINT, which is 2, and 143 for SIGTERM, which is 15.
        std::_Exit(128 + signal);
    }).detach();
}

int main(int argc, char** argv) {
    std::string_view option = argc > 1 ? argv[1] : "";
    const bool isEverything = option == "--everything";
    const auto campaign = option == "--campaign" || isEverything ? ReadOptions({argv + 2, argv + argc}) : std::nullopt;
    // A flag given twice counts as not given, so that the number of words below doesn't fit and
    // the usage is shown.
    auto monkeyIs = [&](std::string_view flag) { return option == "--monkey" && std::count(argv + 2, argv + argc, flag) == 1; };
    const bool isNewcomer = monkeyIs("--new"), inWindow = monkeyIs("--in-window");
    // How many words there must be, the program's name included: "--monkey 7 --new" makes 4. An
    // unknown option expects 1 while argc is at least 2, so it ends in the usage too.
    const int words = option == "--monkey"      ? 3 + isNewcomer + inWindow
                      : option == "--pictures"  ? 3
                      : option == "--real-time" ? 2
                                                : 1;
    // The two modes that bring their own servers can do without GAME_SETTINGS; the others need it
    // in the environment.
    const bool hasServers = isEverything || option == "--monkey" || std::getenv("GAME_SETTINGS");
    if (!hasServers || (!campaign && argc != words)) {
        std::fputs(USAGE, stderr);
        return 2;
    }
    // Before anything that starts a thread, for the sake of the signal mask.
    EndBySignals();
    try {
        setenv("SDL_VIDEODRIVER", "offscreen", false);  // SDL_VIDEODRIVER=x11 lets one watch
        if (option == "--monkey")
            return LetMonkeyPlay(std::stoi(argv[2]), isNewcomer, inWindow) ? 0 : 1;
        if (isEverything)
            return OpenEveryDoor(*campaign) ? 0 : 1;
        Device::SetApp(Client::NAME, Client::VERSION);
        std::future<void> loading = Client::Load();
        if (!Window::Open(1280, 720))
            return 1;
        Client::Start(std::move(loading));
        const bool inRealTime = option == "--real-time";
        if (!inRealTime)
            Device::SetFrameRate(0);
        do
            Client::RunFrame();
        while (!Robot::Find("GameStateLoadingPanel"));
        Say("first frame");
        if (campaign)
            PlayCampaign(*campaign);
        else
            GoHome(inRealTime, option == "--pictures" ? argv[2] : "");
        if (option == "--pictures")
            TakePictures(argv[2]);
        Client::Stop();
        Window::Close();
        return 0;
    } catch (const std::exception& error) {
        Log::Error(error);
        return 1;
    }
}
