/*
 * Keeps one shared operation for each scene reference, so that a second request joins the first. A
 * load fetches its content, waits for the load asked for before it and then brings the scene in.
 * An unload waits for its scene's load, then moves the reference from the one map to the other
 * until it is over.
 */
#include "services/SceneLoadingManager.h"
#include "assets/AssetReferenceUtility.h"
#include "engine/content/Content.h"
#include "engine/content/RunOperation.h"

/// Scenes come in the order in which they were asked for, however long each download takes.
static Task<Scene*> Load(AssetReference reference, Scenes::Mode mode, Operation before) {
    // Downloads may overlap, as only the next step waits its turn: if A and then B are asked for
    // and B's content is there first, B still waits for A.
    std::string name = co_await AssetReferenceUtility::LoadTemplate(std::move(reference));
    co_await Until([&] { return before.IsDone(); });
    co_return co_await Scenes::Load(std::move(name), mode);
}

SceneLoadingManager::SceneLoad SceneLoadingManager::LoadScene(const AssetReference& reference, Scenes::Mode mode) {
    if (IsUnloading(reference)) {
        std::string complaint = "Can't load scene " + reference.Path + " that is in the middle of unloading";
        Log::Error(complaint);
        throw std::logic_error(complaint);
    }
    // A failed load falls through and its entry is overwritten below, so asking again tries anew.
    if (auto known = _loads.find(reference); known != _loads.end() && known->second.Status() != OperationStatus::Failed)
        return known->second;
    // Forgets every earlier reference, so that a later request for one of them starts a new load.
    if (mode == Scenes::Mode::Single) {
        _unloads.clear();
        _loads.clear();
    }
    SceneLoad load = Begin(Load(reference, mode, _lastLoad));
    load.CountDownloadsOf(Content::DownloadDependencies(Content::Locate(reference.Path, ResourceType::Asset)));
    _lastLoad = load;
    return _loads[reference] = load;
}

static Task<> Unload(Scene* scene) {
    // The operation ends a frame after this call, and until then the reference counts as
    // unloading.
    Scenes::Unload(scene);
    co_await NextFrame();
}

Task<> SceneLoadingManager::UnloadScene(AssetReference reference) {
    if (auto running = _unloads.find(reference); running != _unloads.end()) {
        // A copy, since the entry is erased while this waits.
        Operation unload = running->second;
        co_await unload;
        co_return;
    }
    auto known = _loads.find(reference);
    if (known == _loads.end())
        co_return;
    SceneLoad load = known->second;
    Scene *scene = co_await load, *now = nullptr;
    if (!TryGetLoadedScene(reference, now) || now != scene)
        co_return;  // another scene has taken its place, or somebody else unloads it
    // From here on LoadScene can't hand out the scene that goes; it throws for this reference
    // until the entry in _unloads is erased.
    _loads.erase(reference);
    Operation unload = _unloads[reference] = Begin(Unload(scene));
    co_await unload;
    _unloads.erase(reference);
}

bool SceneLoadingManager::IsLoading(const AssetReference& reference) const {
    auto known = _loads.find(reference);
    return known != _loads.end() && !known->second.IsDone();
}

bool SceneLoadingManager::TryGetLoadedScene(const AssetReference& reference, Scene*& scene) const {
    auto known = _loads.find(reference);
    scene = known == _loads.end() ? nullptr : known->second.Result();
    return scene != nullptr;
}
