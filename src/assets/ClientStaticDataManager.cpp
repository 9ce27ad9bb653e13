/*
 * Loads the record files in one coroutine: it finds and downloads them, reads them one by one and
 * hands the records to Populate. Long reading is spread over frames, while _progress grows.
 * Populate runs only after every file has been read without a fault; any exception before the end
 * leads to onFailure instead.
 */
#include "assets/ClientStaticDataManager.h"
#include "engine/content/Content.h"
#include "model/data/StaticDataCatalog.h"
#include "services/GameStateManager.h"
#include <chrono>

void ClientStaticDataManager::LoadAssets(Action userCallback, Action onFailure) {
    _isDone = false;
    _progress = 0;
    Start(Load(std::move(userCallback), std::move(onFailure)));
}

/// Long enough for a frame of the loading screen.
class FrameTimer {
public:
    bool IsOver() const { return std::chrono::steady_clock::now() - _begin > std::chrono::milliseconds(25); }

private:
    std::chrono::steady_clock::time_point _begin = std::chrono::steady_clock::now();
};

Task<> ClientStaticDataManager::Load(Action userCallback, Action onFailure) {
    try {
        const std::string& folder = ServiceLocator::Get<GameStateManager>()->StaticDataCatalog.Path;
        std::vector<std::string> files = Content::Paths(folder, ".json");
        if (files.empty())
            throw ContentError("there are no records in " + folder);
        std::vector<Location> locations;
        for (const std::string& file : files)
            for (Location& location : Content::Locate(file, ResourceType::Asset))
                locations.push_back(std::move(location));
        // Content::Read below isn't awaited, so everything has to be here before the loop.
        co_await Content::DownloadDependencies(locations);

        CatalogReader reader;
        FrameTimer timer;
        for (size_t i = 0; i < files.size(); i++) {
            reader.ReadFile(files[i], Content::Read(files[i]));
            // Counts files, not bytes: the first of four gives 0.25. It reaches 1 before Populate
            // has run, so only IsDone tells success.
            _progress = float(i + 1) / float(files.size());
            if (timer.IsOver()) {
                co_await NextFrame();
                // Restarted after the wait, so that the pause doesn't count as reading time.
                timer = {};
            }
        }
        std::string faults;
        for (const std::string& fault : reader.Faults())
            faults += "\n" + fault;
        if (!faults.empty())
            throw ContentError(faults.substr(1));
        Populate(reader.Records());
    } catch (const std::exception&) {
        _progress = 1;
        Log::Error("Failed to load StaticData: " + Log::CurrentException());
        if (onFailure)
            onFailure();
        co_return;
    }
    // Outside the try, so that an exception from userCallback doesn't call onFailure as well.
    _isDone = true;
    if (userCallback)
        userCallback();
}
