#include "engine/base/Log.h"
#include "model/time/UnixTimeUtility.h"
#include "server/GameServer.h"
#include "server/LocalBackend.h"
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <sys/resource.h>

/// What tests do to the servers: "fault?what=2&path=/api/&every=10", "clock?ahead=3600".
static ServerReply Control(LocalServer& server, const ServerRequest& request) {
    CallArguments arguments(request.Query);
    if (request.Rest == "clock")
        UnixTimeUtility::SetServerTimeOffset(std::atof(arguments.Get("ahead").c_str()));
    else if (request.Rest == "fault")
        server.Set({Fault::Kind(std::atoi(arguments.Get("what").c_str())), arguments.Get("path"),
                    std::atof(arguments.Get("seconds").c_str()), std::atoi(arguments.Get("status").c_str()),
                    std::atoi(arguments.Get("times").c_str()), std::atoi(arguments.Get("after").c_str()),
                    std::atoi(arguments.Get("every").c_str())});
    else
        return {404, "Nothing here"};
    return {200, "Done"};
}

/// Each connection is a file, and a crowd of idle ones would keep all others out.
static void AllowManyConnections() {
    rlimit files{};
    if (getrlimit(RLIMIT_NOFILE, &files) == 0) {
        files.rlim_cur = files.rlim_max;
        setrlimit(RLIMIT_NOFILE, &files);
    }
}

/// Runs until it is told to end. Port 0 takes a free one.
int main(int count, char** arguments) {
    const char* key = std::getenv("REALTIME_KEY");
    const char* operatorKey = std::getenv("OPERATOR_KEY");
    auto isYes = [](const char* name) {
        const char* value = std::getenv(name);
        return value && std::string_view(value) == "yes";
    };
    if (count < 4 || count > 5 || !key || !*key) {
        Log::Error("Usage: REALTIME_KEY=KEY [OPERATOR_KEY=KEY] [DEVELOPER=yes] [NEIGHBOURS=yes] "
                   "local-server PORT BUILD_FOLDER ACCOUNTS_FILE [SEED]");
        return 2;
    }
    Log::SetSink([](Log::Level level, std::string_view text) {  // its console is that of the client or the tests
        if (level != Log::Level::Debug)
            std::fprintf(stderr, "local-server: %.*s\n", int(text.size()), text.data());
    });
    sigset_t ends;  // blocked before any thread starts, so that only sigwait sees them
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    AllowManyConnections();
    try {
        LocalBackend server({.Built = arguments[2],
                             .AccountsFile = arguments[3],
                             .RealtimeKey = key,
                             .Port = std::atoi(arguments[1]),
                             .Seed = count == 5 ? std::optional(std::atoi(arguments[4])) : std::nullopt,
                             .OperatorKey = operatorKey ? operatorKey : "",
                             .HasNeighbours = isYes("NEIGHBOURS"),
                             .IsForDevelopers = isYes("DEVELOPER"),
                             .HasPost = true});
        server.HandleForOperator("/control/", [&](const ServerRequest& request) { return Control(server, request); });
        server.Start();
        std::printf("%s\n", server.Url().c_str());  // for whoever started it
        std::fflush(stdout);
        int signal = 0;
        sigwait(&ends, &signal);
        server.Stop();
    } catch (const std::exception& error) {
        Log::Error(error);
        return 1;
    }
}
