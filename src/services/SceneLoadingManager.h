#pragma once
#include "engine/base/AssetReference.h"
#include "engine/content/Operation.h"
#include "engine/scene/Scene.h"
#include <unordered_map>

/// Loads scenes by their content references, downloading first what they need. No scene is loaded twice, or while it is unloaded.
class SceneLoadingManager {
public:
    using SceneLoad = OperationOf<Scene*>;

    /// The same operation for everybody who asks for a scene that is loading or there. A load that failed is forgotten.
    SceneLoad LoadScene(const AssetReference& reference, Scenes::Mode mode = Scenes::Mode::Single);
    /// Waits for a load under way first. At once when there is nothing to unload.
    Task<> UnloadScene(AssetReference reference);

    bool IsLoading(const AssetReference& reference) const;
    bool IsUnloading(const AssetReference& reference) const { return _unloads.contains(reference); }
    bool TryGetLoadedScene(const AssetReference& reference, Scene*& scene) const;
    const std::unordered_map<AssetReference, Operation>& GetCurrentUnloads() const { return _unloads; }

private:
    std::unordered_map<AssetReference, SceneLoad> _loads;
    std::unordered_map<AssetReference, Operation> _unloads;
    Operation _lastLoad;
};
