#pragma once
#include "engine/base/Signal.h"
#include "engine/scene/Component.h"

class ClipPlayer;

/// Ground or an obstacle that moves: tells when it has come far enough for the walkable area to be wrong. Its clip goes by the
/// battle's steps, since units walk on it.
class NavMeshDynamicObject final : public Component {
    OBJECT(NavMeshDynamicObject, Component)
public:
    Signal<NavMeshDynamicObject*> OnNavMeshRebakeThreshold;

protected:
    void OnStarted() override;

private:
    void OnStep();

    float _moveDistanceThreshold = 0.5f;
    Vec3 _lastBakedPosition{0};
    Ref<ClipPlayer> _clip;
};
