#pragma once
#include "engine/content/Content.h"

/// Empties the device's cache of what a damaged or outdated asset came from, so that the next start fetches it anew.
namespace ContentCacheUtility {

/// The bundles among these locations and those that they need, each once.
std::vector<Location> GatherDependenciesFromLocations(const std::vector<Location>& locations);
/// Every bundle that the key's content needs, once the content knows its catalogue. Never fails.
Task<> ClearDependencyCacheForKey(std::string key);
Task<> ClearDependencyCacheForKeys(std::vector<std::string> keys);
/// For content that the game can't go on without: clears it, tells the player, and quits on his OK.
Task<> FailAndRestart(std::string key);

}  // namespace ContentCacheUtility
