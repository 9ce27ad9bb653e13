#pragma once
#include "engine/base/Signal.h"
#include "engine/scene/Component.h"

/// Ground or an obstacle that moves: tells when it has come far enough for the walkable area to be wrong.
class NavMeshDynamicObject final : public Component {
    OBJECT(NavMeshDynamicObject, Component)
public:
    Signal<NavMeshDynamicObject*> OnNavMeshRebakeThreshold;

protected:
    void OnStarted() override;
    void OnFrame() override;

private:
    float _moveDistanceThreshold = 0.5f;
    Vec3 _lastBakedPosition{0};
};
