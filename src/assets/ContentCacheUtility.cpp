/*
 * Removes cached bundles so that they have to be downloaded again. Keys become locations, these
 * become a list of bundles without duplicates, and each bundle loses all its cached versions.
 * FailAndRestart does this for one key before it tells the player to restart.
 */
#include "assets/ContentCacheUtility.h"
#include "ui/boxes/MessageBoxPanel.h"

std::vector<Location> ContentCacheUtility::GatherDependenciesFromLocations(const std::vector<Location>& locations) {
    std::vector<Location> bundles;
    auto add = [&](const Location& location) {
        // Two assets from the same bundle add it once. Dependencies that aren't bundles are left
        // out.
        if (location->Type == ResourceType::Bundle && std::find(bundles.begin(), bundles.end(), location) == bundles.end())
            bundles.push_back(location);
    };
    for (const Location& location : locations) {
        add(location);
        std::for_each(location->Dependencies.begin(), location->Dependencies.end(), add);
    }
    return bundles;
}

Task<> ContentCacheUtility::ClearDependencyCacheForKey(std::string key) { return ClearDependencyCacheForKeys({std::move(key)}); }

Task<> ContentCacheUtility::ClearDependencyCacheForKeys(std::vector<std::string> keys) {
    try {
        // Locations are looked up only after this. A failure is logged and the clearing is tried
        // nonetheless.
        co_await Content::Initialize();
    } catch (const std::exception& error) {
        Log::Error(error);
    }
    std::vector<Location> locations;
    for (const std::string& key : keys)
        std::ranges::copy(Content::Locate(key), std::back_inserter(locations));
    for (const Location& bundle : GatherDependenciesFromLocations(locations))
        Content::Cache().RemoveAllVersions(bundle->Data->BundleName);
}

Task<> ContentCacheUtility::FailAndRestart(std::string key) {
    // Finished before the message appears, so that the restart doesn't meet the old bundles.
    co_await ClearDependencyCacheForKey(std::move(key));
    MessageBoxPanel::ShowMessageBox("Assets Failed to Update",
                                    "Assets could not be loaded properly. Restart required. Sorry for the inconvenience.", true);
}
