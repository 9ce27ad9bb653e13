#include "engine/base/Log.h"
#include "server/ContentFolder.h"
#include <csignal>
#include <cstdlib>

/// local-server PORT CONTENT_FOLDER: runs until it is told to end.
int main(int count, char** arguments) {
    if (count != 3) {
        Log::Error("Usage: local-server PORT CONTENT_FOLDER");
        return 2;
    }
    sigset_t ends;                      // blocked before any thread starts, so that only sigwait sees them
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    try {
        LocalServer server(std::atoi(arguments[1]));
        server.Handle("/content/", ContentFolder(arguments[2]));
        server.Start();
        Log::Debug("Serving at " + server.Url());
        int signal = 0;
        sigwait(&ends, &signal);
    } catch (const std::exception& error) {
        Log::Error(error);
        return 1;
    }
}
