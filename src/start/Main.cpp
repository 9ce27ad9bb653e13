/*
 * Runs the client from start to exit: window, audio and client open in that order and close in
 * reverse, with one frame after another between them until the device quits.
 */
#include "engine/audio/Audio.h"
#include "engine/device/Device.h"
#include "engine/device/Window.h"
#include "start/Client.h"
#include <cstdio>

int main() {
    try {
        Device::SetApp(Client::NAME, Client::VERSION);
        // Loading begins before there is a window, and Client::Start takes over the future.
        std::future<void> loading = Client::Load();
        if (!Window::Open())
            return 1;
        if (!Window::IsVisible()) {
            std::fputs("There is no display to open a window on. To run the game all the same (Debian's package xvfb):\n"
                       "    xvfb-run -s \"-screen 0 1600x900x24\" ./play\n"
                       "One screen as a picture: build/play/picture HomePanel home.png --in HomeYard\n",
                       stderr);
            Window::Close();
            return 1;
        }
        Audio::Open();
        Client::Start(std::move(loading));
        while (!Device::IsQuitting())
            Client::RunFrame();
        Client::Stop();
        Audio::Close();
        Window::Close();
    } catch (const std::exception& error) {
        // An exception skips the closing calls and ends with exit code 1.
        Log::Error(error);
        return 1;
    }
    return 0;
}
