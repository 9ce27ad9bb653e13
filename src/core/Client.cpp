#include "core/Client.h"
#include "core/ClientBootstrap.h"
#include "core/services/Settings.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "engine/device/Window.h"
#include "engine/render/World.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"

void Client::Start() {
    std::filesystem::path shipped = Content::FolderBesideProgram("shipped");
    Content::UseFolder(shipped);
    LoadLookFiles(shipped);
    Window::SetWindowed(Settings::Get("windowed") == "yes");
    ClientBootstrap::Start();
}

void Client::RunFrame() {
    double seconds = Device::NextFrame();
    Window::TakeEvents();
    if (Device::IsPaused() && !Device::RunsInBackground())
        return;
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
    Frame::Run(0);
    Content::Shutdown();
    Http::Shutdown();
    Templates::Clear();
}
