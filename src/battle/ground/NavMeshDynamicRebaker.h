#pragma once
#include "engine/scene/Component.h"

class NavMeshDynamicObject;
class NavMeshSurface;

/// Builds a walkable surface anew whenever one of the moving things on or below its object asks for it.
class NavMeshDynamicRebaker final : public Component {
    OBJECT(NavMeshDynamicRebaker, Component)
public:
    Ref<NavMeshSurface> _navMesh;

    void OnTrackedObject(NavMeshDynamicObject* obj);

protected:
    void OnStarted() override;
};
