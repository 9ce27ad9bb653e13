#pragma once
#include "engine/base/Fields.h"
#include "engine/base/Random.h"
#include "engine/base/Signal.h"
#include <span>

/// What the game can ask of the phone that it runs on, or of the desktop that stands for one.
namespace Device {

ENUM(PlatformKind, Editor, Android, iPhone, Other)
PlatformKind Platform();
void SetPlatform(PlatformKind platform);
/// How the system confines the program, by the number that servers know. A desktop doesn't: 1.
inline int SandboxCode() { return 1; }

/// What the device's files and the window are called after, and the version that the server and the player see.
void SetApp(std::string name, std::string version);
const std::string& AppName();
const std::string& AppVersion();

/// Where the game may keep files: the desktop's place for them, unless it was set. Readable by its owner only.
std::string DataFolder();
void SetDataFolder(std::string folder);

/// Stays the same for this device and data folder. Whoever knows it can sign in as its guest, so it is no serial number but
/// random.
std::string UniqueId();
using ::NewGuid;

struct ScreenShape {
    int Width = 1600, Height = 900;  // pixels
    float Dpi = 160;
    int Left = 0, Bottom = 0, Right = 0, Top = 0;  // borders where a notch or a round corner may hide something
};
/// The window's, while there is one.
const ScreenShape& Screen();
void SetScreen(ScreenShape screen);

/// In how many pixels the 3D view is drawn, before it is stretched to the screen. Keeps its share when the screen changes.
int ResolutionWidth();
int ResolutionHeight();
void SetResolution(int width, int height);
/// One more factor on both, for trying things out. There are never more pixels than the screen has.
float DpiFactor();
void SetDpiFactor(float factor);
/// Whether that takes the whole display, the window decides.
bool IsFullScreen();
void SetFullScreen(bool on);

/// Frames a second at most; 0 for as many as there can be.
int FrameRate();
void SetFrameRate(int framesPerSecond);
bool VSync();
void SetVSync(bool on);
/// The screen doesn't go dark by itself.
bool KeepsAwake();
void SetKeepAwake(bool on);
/// Waits until the next frame is due. Returns the seconds since the one before, a third at most.
double NextFrame();

/// Milliseconds: the game's own work on a frame, and how long it then waited for the picture to be finished.
struct FrameTiming {
    double Cpu = 0, Gpu = 0;
};
/// Of the last two frames that were shown, the newest first.
std::span<const FrameTiming> FrameTimings();
/// Shows the frame that NextFrame began, and notes its timing.
void PresentFrame();

/// Hands the address to the system's browser, mail program or store. False, and a log line, for anything else.
bool OpenLink(const std::string& address);
/// Takes the system's place. Without a window and without this, links are only logged.
void SetLinkOpener(std::function<bool(const std::string& address)> opener);

std::string Clipboard();
void SetClipboard(const std::string& text);

/// The game ends after this frame.
void Quit();
bool IsQuitting();

/// The player has left the game for another one, or come back. On a desktop: the window was put away.
void SetPaused(bool paused);
bool IsPaused();
/// Off, there are no frames while the game is paused.
bool RunsInBackground();
void SetRunInBackground(bool on);

inline Signal<> OnPause, OnResume, OnQuit;

/// As at the start of the program, for tests. The data folder stays.
void Reset();

}  // namespace Device
