#include "engine/base/Log.h"
#include "model/CommonServiceProvider.h"
#include "model/StaticDataCatalog.h"
#include "model/StaticDataManager.h"
#include "model/UnixTimeUtility.h"
#include "server/ContentFolder.h"
#include "server/GameServer.h"
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

/// The rules ask for nothing but records.
struct Services : IServiceProvider {
    void* GetService(std::string_view className) override { return className == "StaticDataManager" ? &Records : nullptr; }
    StaticDataManager Records;
};

static void LoadRecords(StaticDataManager& records, const std::filesystem::path& folder) {
    if (!std::filesystem::exists(folder)) {
        Log::Warn("There are no records in {0}: only content is served", folder.string());
        return;
    }
    CatalogReader reader;
    reader.ReadFolder(folder);
    for (const std::string& fault : reader.Faults())
        Log::Error(fault);
    records.Populate(reader.Records());
}

/// What tests do to the servers: "fault?what=2&path=/api/&times=1", "clock?ahead=3600". It works on this machine alone, as they all do.
static ServerReply Control(LocalServer& server, const ServerRequest& request) {
    CallArguments arguments(request.Query);
    if (request.Rest == "clock")
        UnixTimeUtility::SetServerTimeOffset(std::atof(arguments.Get("ahead").c_str()));
    else if (request.Rest == "fault")
        server.Set({Fault::Kind(std::atoi(arguments.Get("what").c_str())), arguments.Get("path"), std::atof(arguments.Get("seconds").c_str()),
                    std::atoi(arguments.Get("status").c_str()), std::atoi(arguments.Get("times").c_str())});
    else
        return {404, "Nothing here"};
    return {200, "Done"};
}

/// local-server PORT CONTENT_FOLDER ACCOUNTS_FILE: runs until it is told to end. Port 0 takes a free one.
int main(int count, char** arguments) {
    if (count != 4) {
        Log::Error("Usage: local-server PORT CONTENT_FOLDER ACCOUNTS_FILE");
        return 2;
    }
    Log::SetSink([](Log::Level level, std::string_view text) {         // its console is that of the client or the tests
        if (level != Log::Level::Debug)
            std::fprintf(stderr, "local-server: %.*s\n", int(text.size()), text.data());
    });
    sigset_t ends;                      // blocked before any thread starts, so that only sigwait sees them
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    try {
        Services services;
        CommonServiceProvider::Provider = &services;
        LoadRecords(services.Records, std::filesystem::path(arguments[2]) / "records");
        GameServer game(arguments[3]);

        LocalServer server(std::atoi(arguments[1]));
        server.Handle("/content/", ContentFolder(arguments[2]));
        server.Handle("/api/", [&](const ServerRequest& request) { return game.Answer(request); });
        server.Handle("/control/", [&](const ServerRequest& request) { return Control(server, request); });
        server.Start();
        std::printf("%s\n", server.Url().c_str());          // for whoever started it
        std::fflush(stdout);
        int signal = 0;
        sigwait(&ends, &signal);
        server.Stop();
    } catch (const std::exception& error) {
        Log::Error(error);
        return 1;
    }
}
