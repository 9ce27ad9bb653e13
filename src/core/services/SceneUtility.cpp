#include "core/services/SceneUtility.h"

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
        top.push_back(root);
        top.insert(top.end(), root->Children().begin(), root->Children().end());
    }
    return top;
}
