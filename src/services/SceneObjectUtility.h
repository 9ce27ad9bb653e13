#pragma once
#include "engine/scene/Scene.h"

namespace SceneObjectUtility {

/// The first one among the objects kept across loads, then scene by scene; inactive ones too. Or nothing.
template <class T> T* FindObjectOfType() {
    for (Object* root : Scenes::Kept())
        if (T* found = root->GetInChildren<T>(true))
            return found;
    for (Scene* scene : Scenes::Loaded())
        if (T* found = scene->Find<T>(true))
            return found;
    return nullptr;
}

/// Into the parent's middle, in its layer. Without a parent nothing happens.
void SetParentAndAlign(Object& child, Object* parent);

}  // namespace SceneObjectUtility
