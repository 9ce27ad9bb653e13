/*
 * Holds the device's settings and state in one static `Now`, and passes on to the window or the
 * system what they have to carry out. The main loop calls NextFrame, does its work and then calls
 * PresentFrame; both measure from FrameBegan, so their order matters. The app's name, version and
 * data folder live outside `Now` and therefore outlast Reset.
 */
#include "engine/device/Device.h"
#include "engine/device/Window.h"
#include <chrono>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <SDL.h>
#include <sys/file.h>
#include <thread>
#include <unistd.h>

namespace Device {

static constexpr double LONGEST_FRAME = 1.0 / 3;
static constexpr size_t LONGEST_LINK = 8000, KEPT_TIMINGS = 2;

struct State {
    PlatformKind platform = PlatformKind::Other;
    ScreenShape screen;
    Vec2 resolution{1, 1};  // shares of the screen
    float dpiFactor = 1;
    int frameRate = 60;
    std::vector<FrameTiming> timings;
    bool vSync = true, fullScreen = false, runsInBackground = false, awake = false, quitting = false, paused = false;
    std::function<bool(const std::string&)> linkOpener;
    std::string clipboard;
};
static State Now;
static std::string Name = "game", Version = "0", Folder;
static bool FolderIsMade = false;

PlatformKind Platform() { return Now.platform; }
void SetPlatform(PlatformKind platform) { Now.platform = platform; }

void SetApp(std::string name, std::string version) {
    Name = std::move(name);
    Version = std::move(version);
}
const std::string& AppName() { return Name; }
const std::string& AppVersion() { return Version; }

void SetDataFolder(std::string folder) {
    Folder = std::move(folder);
    FolderIsMade = false;
}

// The default folder is worked out once and contains Name, so SetApp has an effect on it only
// before the first call.
std::string DataFolder() {
    namespace fs = std::filesystem;
    if (Folder.empty()) {
        // Relative paths in these variables are passed over, as they would depend on the working
        // directory.
        const char *data = std::getenv("XDG_DATA_HOME"), *home = std::getenv("HOME");
        fs::path base = data && *data == '/'   ? fs::path(data)
                        : home && *home == '/' ? fs::path(home) / ".local/share"
                                               : fs::temp_directory_path();
        Folder = base / Name;
    }
    // The flag is set before the attempt, so a folder that can't be made is tried and logged once,
    // until SetDataFolder names one again.
    if (std::exchange(FolderIsMade, true))
        return Folder;
    std::error_code error;
    // create_directories is true only if it made something, so a folder that was already there
    // keeps its permissions.
    if (fs::create_directories(Folder, error))
        fs::permissions(Folder, fs::perms::owner_all, error);
    if (error)
        Log::Error("The folder {0} can't be used: {1}", Folder, error.message());
    return Folder;
}

/// Not among the preferences: a player whose preferences broke must still be the same guest.
std::string UniqueId() {
    std::string path = DataFolder() + "/device-id", id;
    int file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    flock(file, LOCK_EX);  // two programs that start at once must agree
    // A file just created is empty and fails this test, as does one cut short: only 36 characters
    // of lower-case hex and dashes count as an id.
    if (!std::getline(std::ifstream(path), id) || id.size() != 36 || id.find_first_not_of("0123456789abcdef-") != id.npos) {
        id = NewGuid();
        // The stream above read through its own descriptor, so this one still stands at 0 and
        // writes from the start. If anything fails, even the open, the new id is returned all the
        // same but not kept.
        if (ftruncate(file, 0) != 0 || write(file, id.data(), id.size()) != ssize_t(id.size()) || fsync(file) != 0)
            Log::Error("The device's id can't be kept in {0}", path);
    }
    // Closing also gives up the lock, after the id has reached the disk.
    if (file >= 0)
        close(file);
    return id;
}

const ScreenShape& Screen() { return Now.screen; }
void SetScreen(ScreenShape screen) { Now.screen = screen; }

// With a share of 0.5, a factor of 1.5 and 1600 pixels this gives 0.75 * 1600 = 1200; a factor of
// 3 is cut off at the full 1600.
static int Pixels(float share, int all) { return std::max(1, RoundToInt(std::min(1.f, share * Now.dpiFactor) * float(all))); }
int ResolutionWidth() { return Pixels(Now.resolution.x, Now.screen.Width); }
int ResolutionHeight() { return Pixels(Now.resolution.y, Now.screen.Height); }
void SetResolution(int width, int height) {
    // Kept as a share: 800 of 1600 is 0.5, which becomes 1000 if the screen grows to 2000. A
    // screen of size 0 counts as 1, to avoid dividing by zero.
    Now.resolution = {float(width) / float(std::max(1, Now.screen.Width)), float(height) / float(std::max(1, Now.screen.Height))};
    Now.resolution = glm::clamp(Now.resolution, 0.05f, 1.f);
}

float DpiFactor() { return Now.dpiFactor; }
void SetDpiFactor(float factor) { Now.dpiFactor = factor; }

bool IsFullScreen() { return Now.fullScreen; }
void SetFullScreen(bool on) {
    // Stored before the call, since ApplySettings is handed no value.
    Now.fullScreen = on;
    Window::ApplySettings();
}

int FrameRate() { return Now.frameRate; }
void SetFrameRate(int framesPerSecond) { Now.frameRate = std::max(0, framesPerSecond); }

bool VSync() { return Now.vSync; }
void SetVSync(bool on) {
    Now.vSync = on;
    Window::ApplySettings();
}
bool KeepsAwake() { return Now.awake; }
void SetKeepAwake(bool on) {
    Now.awake = on;
    Window::ApplySettings();
}

using namespace std::chrono;
static steady_clock::time_point FrameBegan = steady_clock::now();

double NextFrame() {
    // At 60 frames a second this is 16.7 ms after the last frame began; if that moment has passed,
    // there is no wait.
    if (Now.frameRate > 0)
        std::this_thread::sleep_until(FrameBegan + duration_cast<steady_clock::duration>(duration<double>(1.0 / Now.frameRate)));
    auto before = std::exchange(FrameBegan, steady_clock::now());
    // After a stop of five seconds the game is told of a third of a second, so that nothing leaps
    // ahead.
    return std::min(duration<double>(FrameBegan - before).count(), LONGEST_FRAME);
}

std::span<const FrameTiming> FrameTimings() { return Now.timings; }

void PresentFrame() {
    using Milliseconds = duration<double, std::milli>;
    auto drawn = steady_clock::now();
    Window::Present();
    // The newest goes in front, and the resize below then drops the third.
    Now.timings.insert(Now.timings.begin(),
                       {Milliseconds(drawn - FrameBegan).count(), Milliseconds(steady_clock::now() - drawn).count()});
    Now.timings.resize(std::min(Now.timings.size(), KEPT_TIMINGS));
}

static constexpr std::string_view LINK_SCHEMES[] = {"http", "https", "mailto", "market", "itms-apps"};

static bool MayOpen(const std::string& address) {
    std::string scheme = address.substr(0, address.find(':'));
    std::transform(scheme.begin(), scheme.end(), scheme.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    bool known = std::ranges::count(LINK_SCHEMES, scheme) > 0;
    bool plain =
        std::none_of(address.begin(), address.end(), [](char c) { return (c >= 0 && c <= ' ') || c == 127 || c == '"'; });
    // A bare "mailto:" is refused, because something must follow the colon. Without a colon the
    // whole address counts as the scheme and fails the same test.
    return known && plain && scheme.size() + 1 < address.size() && address.size() <= LONGEST_LINK;
}

bool OpenLink(const std::string& address) {
    if (!MayOpen(address)) {
        Log::Warn("Not a link to open: {0}", address.substr(0, 200));
        return false;
    }
    // Asked after the check but before the window, so an opener sees only addresses that passed,
    // and works without a display.
    if (Now.linkOpener)
        return Now.linkOpener(address);
    if (!Window::IsVisible()) {
        Log::Warn("There is no display to open a link on: {0}", address);
        return false;
    }
    if (SDL_OpenURL(address.c_str()) == 0)  // starts xdg-open itself, without a shell
        return true;
    Log::Warn("The system can't open {0}: {1}", address, SDL_GetError());
    return false;
}

void SetLinkOpener(std::function<bool(const std::string& address)> opener) { Now.linkOpener = std::move(opener); }

std::string Clipboard() {
    if (!Window::IsVisible())
        return Now.clipboard;
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

void SetClipboard(const std::string& text) {
    // Kept even when there is a window, so that the text can still be read once the window isn't
    // visible.
    Now.clipboard = text;
    if (Window::IsVisible())
        SDL_SetClipboardText(text.c_str());
}

void Quit() {
    // The flag is set first, so a listener that calls Quit again doesn't set off the signal twice.
    if (!std::exchange(Now.quitting, true))
        OnQuit.Invoke();
}
bool IsQuitting() { return Now.quitting; }

void SetPaused(bool paused) {
    // Only a change is signalled, and IsPaused already gives the new answer when the listeners
    // run.
    if (std::exchange(Now.paused, paused) != paused)
        (paused ? OnPause : OnResume).Invoke();
}
bool IsPaused() { return Now.paused; }
bool RunsInBackground() { return Now.runsInBackground; }
void SetRunInBackground(bool on) { Now.runsInBackground = on; }

void Reset() {
    Now = {};
    for (Signal<>* signal : {&OnPause, &OnResume, &OnQuit})  // a copy would share its listeners
        *signal = Signal<>();
}

}  // namespace Device
