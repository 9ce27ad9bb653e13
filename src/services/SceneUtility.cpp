/*
 * Searches a scene's roots and their direct children for components, and brings in the empty
 * scene. A scene that is null or not loaded is logged and gives an empty result.
 */
#include "services/SceneUtility.h"
#include "assets/ContentCacheUtility.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "services/SceneLoadingManager.h"
#include "services/ServiceLocator.h"

bool SceneUtility::IsLoaded(const Scene* scene) {
    if (scene && scene->IsLoaded())
        return true;
    Log::Error("Error attempting to GetRootComponent on unloaded scene: {0}.", scene ? scene->Name() : "");
    return false;
}

std::vector<Object*> SceneUtility::Top(const Scene* scene) {
    std::vector<Object*> top;
    if (!IsLoaded(scene))
        return top;
    for (Object* root : scene->Roots()) {
        // A root stands before its own children and is therefore found first: root A with a1 and
        // a2, then root B, give A, a1, a2, B.
        top.push_back(root);
        top.insert(top.end(), root->Children().begin(), root->Children().end());
    }
    return top;
}

Task<bool> SceneUtility::LoadEmptyScene(std::string complaint) {
    const AssetReference scene = Records().Globals()->_emptyScene;
    try {
        co_await ServiceLocator::Get<SceneLoadingManager>()->LoadScene(scene);
        co_return true;
    } catch (const std::exception&) {
        Log::Error(complaint);
    }
    // Stands behind the handler because C++ allows no co_await inside a catch block.
    co_await ContentCacheUtility::FailAndRestart(scene.Path);
    co_return false;
}
