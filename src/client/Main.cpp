/*
 * Starts the program, shows the HomeYard template and runs frames until the device is quitting.
 * The window opens first, then content, looks and sound are made ready, and only then is the first
 * object created, since it is built from that content. An exception on the way is logged and ends
 * the program with 1.
 */
#include "engine/audio/Audio.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "engine/device/Window.h"
#include "engine/render/Gl.h"
#include "engine/render/World.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include <cstdio>

/// The canvas is as large as the window.
static void FitCanvas() {
    const Device::ScreenShape& screen = Device::Screen();
    Canvas::Screen().SetPixels(screen.Width, screen.Height);
}

static void RunUntilQuit() {
    while (!Device::IsQuitting()) {
        Window::TakeEvents();
        // Follows the events, which may have resized the window, and precedes the frame that lays
        // things out on the canvas.
        FitCanvas();
        Frame::Run(Device::NextFrame());
        World::DrawOnScreen();
        // Drawn after the world, so that it lies on top.
        Canvas::Screen().Draw();
        Window::Present();
    }
}

int main() {
    try {
        if (!Window::Open())
            return 1;
        if (!Window::IsVisible()) {
            std::fputs("There is no display to open a window on. To see the game all the same: xvfb-run -s \"-screen 0 1600x900x24\" ./play,\n"
                       "or one screen as a picture: build/play/picture HomePanel home.png\n",
                       stderr);
            Window::Close();
            return 1;
        }
        Content::UseFolder(Content::FolderBesideProgram());
        LoadLookFiles(Content::FolderBesideProgram());
        Audio::Open();
        Templates::SetPreview(true);
        Templates::Instantiate("HomeYard", nullptr);
        RunUntilQuit();
        Audio::Close();
        Window::Close();
    } catch (const std::exception& error) {
        Log::Error(error);
        return 1;
    }
    return 0;
}
