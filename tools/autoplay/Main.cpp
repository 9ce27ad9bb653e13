#include "core/Client.h"
#include "core/states/LoginState.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Robot.h"
#include "engine/device/Device.h"
#include "engine/device/Window.h"
#include "engine/scene/Scene.h"
#include "tests/content/ScratchDataFolder.h"
#include "tools/autoplay/Monkey.h"
#include "tools/autoplay/Player.h"
#include "tools/picture/WebP.h"
#include <chrono>
#include <cstdio>

static const char* const USAGE =
    "tools/with-servers BUILD autoplay [--real-time | --pictures FOLDER]\n"
    "Plays the game without a display, as fast as it goes, and says when it has reached the \"first frame\" and \"home\".\n"
    "--real-time: as a player sees it instead, with every frame drawn and every motion at its own pace.\n"
    "--pictures: keeps pictures of home, the loading screen and the sign-in panel. It signs the player out.\n"
    "autoplay --monkey SEED\n"
    "Taps at random for a few thousand times, with an account and servers of its own, and says what went wrong.\n";

using Watch = std::chrono::steady_clock;

static void Say(const std::string& line) {
    std::puts(line.c_str());
    std::fflush(stdout);
}

/// Motions take no time.
static void LongFrame() { Frame::Run(0.1); }

static void PlayUntil(const std::function<bool()>& isThere, void (*frame)() = LongFrame) {
    Player player;
    for (auto end = Watch::now() + std::chrono::minutes(1); !isThere(); frame()) {
        if (Watch::now() > end || Device::IsQuitting())
            throw std::runtime_error("The game doesn't get there; " + Player::Sees());
        player.Act();
    }
}

static void WaitForVisitors() { Robot::Run(90); }

static void KeepPictures(const std::string& path) {
    for (auto [ending, width] : {std::pair{"", 1280}, {"-4-3", 960}, {"-20-9", 1600}}) {
        Canvas::Screen().SetPixels(width, 720);
        Canvas::Screen().LayoutNow();
        if (Player::IsAtHome())
            Frame::Run(0);  // name tags follow their figures
        SaveWebP(Robot::Look(width, 720), path + ending + ".webp");
    }
}

static void TakePictures(const std::string& folder) {
    WaitForVisitors();
    PlayUntil([] { return Robot::Find("SpeechBubblePanel/_label"); });
    Robot::Run(0.5f);
    KeepPictures(folder + "/home");
    LoginState::ClearAccountData();
    PlayUntil([] { return !Robot::Find("HomePanel") && Robot::Find("GameStateLoadingPanel"); });
    KeepPictures(folder + "/loading");
    PlayUntil([] { return Robot::Find("LoginPanel"); });
    Robot::Run(1);
    KeepPictures(folder + "/sign-in");
}

static bool LetMonkeyPlay(int seed) {
    const ScratchDataFolder device;
    Monkey monkey(seed);
    const std::vector<std::string> complaints = monkey.Play(3000);
    for (const auto& [panel, touches] : monkey.Visits)
        Say(Format("{0}: {1}", panel, touches));
    for (const std::string& complaint : complaints)
        Say(complaint);
    Say(Format("{0} complaints", complaints.size()));
    return complaints.empty();
}

int main(int argc, char** argv) {
    std::string_view option = argc > 1 ? argv[1] : "";
    if (argc != (option == "--pictures" || option == "--monkey" ? 3 : option == "--real-time" ? 2 : 1)) {
        std::fputs(USAGE, stderr);
        return 2;
    }
    try {
        setenv("SDL_VIDEODRIVER", "offscreen", true);
        if (option == "--monkey")
            return LetMonkeyPlay(std::stoi(argv[2])) ? 0 : 1;
        Device::SetApp(Client::NAME, Client::VERSION);
        if (!Window::Open(1280, 720))
            return 1;
        Client::Start();
        const bool inRealTime = option == "--real-time";
        if (!inRealTime)
            Device::SetFrameRate(0);
        do
            Client::RunFrame();
        while (!Robot::Find("GameStateLoadingPanel"));
        Say("first frame");
        PlayUntil(Player::IsAtHome, inRealTime ? Client::RunFrame : LongFrame);
        Client::RunFrame();
        Say("home");
        if (option == "--pictures")
            TakePictures(argv[2]);
        Client::Stop();
        Window::Close();
    } catch (const std::exception& error) {
        Log::Error(error);
        return 1;
    }
}
