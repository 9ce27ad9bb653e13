/*
 * Runs the whole program from outside: content is taken on a worker thread, Start waits for it,
 * and RunFrame then waits for its turn, takes input, steps the game and draws it. The moment at
 * which the last frame began is kept inside RunFrame and decides how long the next call may spend
 * on loading. Stop leaves the ending of services to a frame reset, so one more Frame::Run comes
 * before content and network are shut down.
 */
#include "start/Client.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/canvas/Pointer.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "engine/device/Window.h"
#include "engine/render/World.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "services/ClientBootstrap.h"
#include "services/Settings.h"
#include <chrono>
#include <thread>

std::future<void> Client::Load() {
    return std::async(std::launch::async, [] {
        const std::filesystem::path shipped = Content::FolderBesideProgram("shipped");
        Content::UseFolder(shipped);
        LoadLookFiles(shipped);
    });
}

void Client::Start(std::future<void> loading) {
    // get() blocks until the loader is through and rethrows what it threw, so nothing below runs
    // on broken content.
    loading.get();
    Pointers::SettlingTime = 1 / 3.f;
    Window::SetWindowed(Settings::Get("windowed") == "yes");
    ClientBootstrap::Start();
}

using Watch = std::chrono::steady_clock;

/// What loads takes many steps, each short: files, requests and the workers' results go on while the next frame isn't due.
static void LoadUntil(Watch::time_point nextFrame) {
    static constexpr std::chrono::milliseconds PAUSE(1);
    // The pause is counted in, so no sleep begins with less than 1 ms left.
    while (Watch::now() + PAUSE < nextFrame) {
        Frame::GuardedStep("requests", Http::Update);
        if (Tasks::RunAnswered())
            continue;
        if (!Http::IsBusy() && !Tasks::IsWorking())
            return;
        std::this_thread::sleep_for(PAUSE);
    }
}

void Client::RunFrame() {
    static Watch::time_point began;
    // A rate of 0 must be ruled out before the division. At 30 frames a second the next frame is
    // due 33,333 microseconds after the last began.
    if (Device::FrameRate() > 0 && !Device::IsPaused())
        LoadUntil(began + std::chrono::microseconds(1'000'000 / Device::FrameRate()));
    double seconds = Device::NextFrame();
    began = Watch::now();
    Window::TakeEvents();
    if (Device::IsPaused() && !Device::RunsInBackground())
        return Frame::GuardedStep("requests", Http::Update);  // an answer on its way would be too late when he comes back
    const Device::ScreenShape& screen = Device::Screen();
    Canvas::Screen().SetPixels(screen.Width, screen.Height);
    Canvas::Screen().SetBorders(Vec4(screen.Left, screen.Top, screen.Right, screen.Bottom));
    Frame::Run(seconds);
    Frame::GuardedStep("drawing the world",
                       [] { Canvas::Screen().HidesWorld() ? World::SkipOnScreen() : World::DrawOnScreen(); });
    Frame::GuardedStep("drawing the canvas", [] { Canvas::Screen().Draw(); });
    Device::PresentFrame();
}

void Client::Stop() {
    Frame::RequestReset(ClientBootstrap::EndServices);
    // Gives the requested reset a frame to happen in, with no game time passing, while content is
    // still there for EndServices to release.
    Frame::Run(0);
    Content::Shutdown();
    Http::Shutdown();
    Templates::Clear();
    Pointers::SettlingTime = 0;
}
