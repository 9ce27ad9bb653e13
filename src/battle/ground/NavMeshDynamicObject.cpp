#include "battle/ground/NavMeshDynamicObject.h"
#include "engine/scene/Object.h"

FIELDS(NavMeshDynamicObject, _moveDistanceThreshold)

void NavMeshDynamicObject::OnStarted() { _lastBakedPosition = Owner().Position(); }

void NavMeshDynamicObject::OnFrame() {
    if (glm::distance(_lastBakedPosition, Owner().Position()) <= _moveDistanceThreshold)
        return;
    _lastBakedPosition = Owner().Position();
    OnNavMeshRebakeThreshold.Invoke(this);
}
