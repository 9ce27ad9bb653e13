#pragma once
#include "engine/scene/Scene.h"

/// Finds what drives a loaded scene. At a scene's top stand its template's outermost element and those right inside it.
class SceneUtility {
public:
    /// The first one at the top itself, not below. Or nothing.
    template <class T> static T* GetRootComponent(const Scene* scene) {
        for (Object* object : Top(scene))
            if (T* found = object->Get<T>())
                return found;
        return nullptr;
    }
    /// Also those below, but for inactive ones.
    template <class T> static std::vector<T*> GetRootComponentsInChidren(const Scene* scene) {
        std::vector<T*> all;
        if (IsLoaded(scene))
            for (Object* root : scene->Roots())
                for (T* found : root->GetAllInChildren<T>())
                    all.push_back(found);
        return all;
    }

    /// So that the scene before is gone. When it fails, the complaint is logged and the player is left with a box that quits.
    static Task<bool> LoadEmptyScene(std::string complaint);

private:
    /// Logs when it isn't.
    static bool IsLoaded(const Scene* scene);
    static std::vector<Object*> Top(const Scene* scene);
};
