/*
 * Opens one SDL window with an OpenGL ES 3 context and translates its events into calls to Input
 * and Device. TakeEvents empties the queue into Take, which passes touch, mouse and window events
 * to their own functions. Fingers and the mouse share one list of slots, so the game sees both as
 * touches. SDL gives mouse positions in window units while the game counts in pixels of the
 * drawable, and the two can differ on a dense display. Present, ApplySettings, ShowKeyboard and
 * SetCaret do nothing without a window.
 */
#include "engine/device/Window.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/render/Gl.h"
#include <algorithm>
#include <SDL.h>

namespace Window {

static constexpr float SHAPE = 16.f / 9, SHARE_OF_DISPLAY = 0.85f;
static constexpr int64_t MOUSE = -1;

static SDL_Window* Opened = nullptr;
static SDL_GLContext Context = nullptr;
static bool Visible = false, Windowed = true;
// A slot isn't removed when its finger lifts but marked NOBODY, so the other fingers keep their
// numbers. Fingers 10 and 11 get 0 and 1; when 10 lifts, 11 stays 1 and the next finger gets 0.
static std::vector<int64_t> Fingers;  // the system's id of each finger; its place is ours
static constexpr int64_t NOBODY = -2;

static Vec2 WindowSize() {
    int width = 1, height = 1;
    SDL_GetWindowSize(Opened, &width, &height);
    // At least 1 each way, because TakeMouse divides by it.
    return {std::max(width, 1), std::max(height, 1)};
}

static void MeasureScreen() {
    Device::ScreenShape screen = Device::Screen();
    SDL_GL_GetDrawableSize(Opened, &screen.Width, &screen.Height);
    float dpi = 0;
    // SDL answers a negative index when it can't tell the display, hence the max. Where the
    // density is unknown, the one that Device already has stays.
    if (SDL_GetDisplayDPI(std::max(0, SDL_GetWindowDisplayIndex(Opened)), &dpi, nullptr, nullptr) == 0 && dpi > 0)
        screen.Dpi = dpi;
    Device::SetScreen(screen);
}

static Vec2 LargestPhone() {
    SDL_Rect display;
    // Open must set Visible before it calls this: a driver that shows nothing gets a fixed size.
    if (SDL_GetDisplayUsableBounds(0, &display) != 0 || !Visible)
        return {1600, 900};
    // The tighter side decides. A usable area of 1920 by 1040 allows a height of min(1040, 1080) =
    // 1040; 85% of it is 884, and the width becomes 1571.
    float height = std::min(float(display.h), float(display.w) / SHAPE) * SHARE_OF_DISPLAY;
    return {height * SHAPE, height};
}

bool Open(int width, int height) {
    if (Opened)
        return true;
    // Keeps SDL from making mouse events of touches and touches of mouse events; otherwise one
    // press would arrive through both TakeFinger and TakeMouse.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    // Long compositions then arrive as SDL_TEXTEDITING_EXT, whose text Take has to free.
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        Log::Error("There is no display to draw on: {0}", SDL_GetError());
        return false;
    }
    std::string_view driver = SDL_GetCurrentVideoDriver();
    Visible = driver != "offscreen" && driver != "dummy";
    if (width <= 0 || height <= 0) {
        Vec2 phone = LargestPhone();
        width = int(phone.x);
        height = int(phone.y);
    }
    // SDL reads these attributes when it creates the window and its context, so they must be set
    // before.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_LoadLibrary(nullptr);  // never let go: the driver leaves memory behind when it is unloaded
    Opened = SDL_CreateWindow(Device::AppName().c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                              SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    Context = Opened ? SDL_GL_CreateContext(Opened) : nullptr;
    if (!Context) {
        Log::Error("There is no OpenGL ES 3 here: {0}", SDL_GetError());
        // The window may exist though its context failed. Close destroys it, so that a later Open
        // doesn't take it for finished.
        Close();
        return false;
    }
    Gl::SetStarted(true);
    SDL_StopTextInput();  // SDL begins with it on
    MeasureScreen();
    ApplySettings();
    return true;
}

void Close() {
    if (!Opened)
        return;
    if (Context)
        SDL_GL_DeleteContext(Context);
    SDL_DestroyWindow(Opened);
    Gl::SetStarted(false);
    Opened = nullptr;
    Context = nullptr;
    Visible = false;
    Fingers.clear();
}

bool IsOpen() { return Opened != nullptr; }
bool IsVisible() { return Visible; }

void SetWindowed(bool on) {
    Windowed = on;
    ApplySettings();
}

void Present() {
    if (Opened)
        SDL_GL_SwapWindow(Opened);
}

void ApplySettings() {
    if (!Opened)
        return;
    // Needs both the game's wish and Windowed off. Windowed begins as true, so the wish has no
    // effect until SetWindowed(false).
    SDL_SetWindowFullscreen(Opened, Device::IsFullScreen() && !Windowed ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    SDL_GL_SetSwapInterval(Device::VSync() ? 1 : 0);
    Device::KeepsAwake() ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
}

void ShowKeyboard(bool show) {
    if (Opened)
        show ? SDL_StartTextInput() : SDL_StopTextInput();
}

void SetCaret(Vec2 corner, Vec2 size) {
    if (!Opened)
        return;
    // From the game's pixels back to window units: with a window 1600 wide and a drawable of 3200,
    // the scale is 0.5 and a caret at 800 goes to 400.
    Vec2 scale = WindowSize() / Vec2(Device::Screen().Width, Device::Screen().Height);
    SDL_Rect caret{int(corner.x * scale.x), int(corner.y * scale.y), int(size.x * scale.x), int(size.y * scale.y)};
    SDL_SetTextInputRect(&caret);
}

static int FingerOf(int64_t id) {
    auto found = std::find(Fingers.begin(), Fingers.end(), id);
    // A known id keeps its slot, a new one takes the first free slot, and the list grows only when
    // none is free.
    if (found == Fingers.end())
        found = std::find(Fingers.begin(), Fingers.end(), NOBODY);
    if (found == Fingers.end())
        found = Fingers.insert(found, id);
    *found = id;
    return int(found - Fingers.begin());
}

/// From shares of the window.
static Vec2 Pixels(float x, float y) { return {x * float(Device::Screen().Width), y * float(Device::Screen().Height)}; }

static Key KeyOf(SDL_Keycode code) {
    // Relies on Key listing its letters, digits and function keys in SDL's order without gaps:
    // SDLK_c lies 2 after SDLK_a, so it gives the key 2 after Key::A.
    auto within = [code](SDL_Keycode first, SDL_Keycode last, Key from) {
        return code >= first && code <= last ? Key(int(from) + code - first) : Key::None;
    };
    for (Key key : {within(SDLK_a, SDLK_z, Key::A), within(SDLK_0, SDLK_9, Key::Alpha0), within(SDLK_F1, SDLK_F12, Key::F1)})
        if (key != Key::None)
            return key;
    static constexpr std::pair<SDL_Keycode, Key> OTHERS[] = {
        {SDLK_BACKSPACE, Key::Backspace}, {SDLK_TAB, Key::Tab},
        {SDLK_RETURN, Key::Return},       {SDLK_KP_ENTER, Key::Return},
        {SDLK_ESCAPE, Key::Escape},       {SDLK_AC_BACK, Key::Escape},
        {SDLK_SPACE, Key::Space},         {SDLK_DELETE, Key::Delete},
        {SDLK_LEFT, Key::LeftArrow},      {SDLK_RIGHT, Key::RightArrow},
        {SDLK_UP, Key::UpArrow},          {SDLK_DOWN, Key::DownArrow},
        {SDLK_HOME, Key::Home},           {SDLK_END, Key::End},
        {SDLK_PAGEUP, Key::PageUp},       {SDLK_PAGEDOWN, Key::PageDown},
        {SDLK_LSHIFT, Key::LeftShift},    {SDLK_RSHIFT, Key::RightShift},
        {SDLK_LCTRL, Key::LeftControl},   {SDLK_RCTRL, Key::RightControl},
        {SDLK_LALT, Key::LeftAlt},        {SDLK_RALT, Key::RightAlt},
    };
    auto found = std::find_if(std::begin(OTHERS), std::end(OTHERS), [code](auto& entry) { return entry.first == code; });
    return found == std::end(OTHERS) ? Key::None : found->second;
}

static void TakeFinger(const SDL_TouchFingerEvent& event) {
    Vec2 position = Pixels(event.x, event.y);
    int finger = FingerOf(event.fingerId);
    if (event.type == SDL_FINGERDOWN)
        Input::TouchDown(finger, position);
    else if (event.type == SDL_FINGERMOTION)
        Input::TouchMove(finger, position);
    else {
        Input::TouchUp(finger, position);
        Fingers[size_t(finger)] = NOBODY;
    }
}

/// The mouse is a finger while its left button is down.
static void TakeMouse(int x, int y, int change) {
    // Dividing by the window's size gives shares, as SDL reports them for fingers, so Pixels
    // serves both: 400 of 1600 is 0.25, or pixel 800 of 3200.
    Vec2 size = WindowSize(), position = Pixels(float(x) / size.x, float(y) / size.y);
    Input::MovePointer(position);
    // The list itself tells whether the button is held, as MOUSE has a slot from press to release.
    // `change` is 1 for a press, -1 for a release and 0 for a movement; a release without a press
    // is passed over.
    bool isDown = std::find(Fingers.begin(), Fingers.end(), MOUSE) != Fingers.end();
    if (change > 0)
        Input::TouchDown(FingerOf(MOUSE), position);
    else if (isDown && change == 0)
        Input::TouchMove(FingerOf(MOUSE), position);
    else if (isDown) {
        int finger = FingerOf(MOUSE);
        Input::TouchUp(finger, position);
        Fingers[size_t(finger)] = NOBODY;
    }
}

static void TakeWindowEvent(uint8_t event) {
    switch (event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
    case SDL_WINDOWEVENT_DISPLAY_CHANGED: MeasureScreen(); break;
    case SDL_WINDOWEVENT_MINIMIZED:
    case SDL_WINDOWEVENT_HIDDEN:
        // Releases of keys and buttons may no longer arrive once the window is hidden, so Input
        // lets go now.
        Input::LetGo();
        Device::SetPaused(true);
        break;
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_SHOWN: Device::SetPaused(false); break;
    // No pause here: a window without the focus may still be in view.
    case SDL_WINDOWEVENT_FOCUS_LOST: Input::LetGo(); break;
    }
}

static bool SecondaryButtonPressed = false;
bool IsSecondaryButtonPressed() { return SecondaryButtonPressed; }

static void Take(const SDL_Event& event) {
    switch (event.type) {
    case SDL_QUIT:
    case SDL_APP_TERMINATING: Device::Quit(); break;
    // A phone's change to the background and back takes the same path as hiding and showing a
    // window.
    case SDL_APP_WILLENTERBACKGROUND: TakeWindowEvent(SDL_WINDOWEVENT_HIDDEN); break;
    case SDL_APP_DIDENTERFOREGROUND: TakeWindowEvent(SDL_WINDOWEVENT_SHOWN); break;
    case SDL_WINDOWEVENT: TakeWindowEvent(event.window.event); break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: TakeFinger(event.tfinger); break;
    case SDL_MOUSEMOTION: TakeMouse(event.motion.x, event.motion.y, 0); break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        // The left button acts as a finger. Of the right one only the press counts.
        if (event.button.button == SDL_BUTTON_LEFT)
            TakeMouse(event.button.x, event.button.y, event.type == SDL_MOUSEBUTTONDOWN ? 1 : -1);
        else if (event.button.button == SDL_BUTTON_RIGHT && event.type == SDL_MOUSEBUTTONDOWN)
            SecondaryButtonPressed = true;
        break;
    case SDL_MOUSEWHEEL: Input::TurnWheel({event.wheel.preciseX, event.wheel.preciseY}); break;
    case SDL_KEYDOWN:
        if (Key key = KeyOf(event.key.keysym.sym); key != Key::None)
            Input::KeyDown(key, event.key.repeat != 0);
        break;
    case SDL_KEYUP: Input::KeyUp(KeyOf(event.key.keysym.sym)); break;
    case SDL_TEXTINPUT: Input::Write(event.text.text); break;
    case SDL_TEXTEDITING: Input::Compose(event.edit.text); break;
    case SDL_TEXTEDITING_EXT:
        Input::Compose(event.editExt.text);
        // SDL allocates this text for the event and leaves it to the receiver to free, after its
        // last use.
        SDL_free(event.editExt.text);
        break;
    }
}

void TakeEvents() {
    // Cleared first, so that the flag speaks only of the events of this call.
    SecondaryButtonPressed = false;
    SDL_Event event;
    // Opened is tested before each poll, so the loop ends if handling an event closes the window.
    while (Opened && SDL_PollEvent(&event))
        Take(event);
}

}  // namespace Window
