/*
 * Subscribes at its start to the moving objects then found on or below its own, and rebuilds its
 * surface at each report, whichever object sent it. _navMesh must be set by then.
 */
#include "battle/ground/NavMeshDynamicRebaker.h"
#include "battle/ground/NavMeshDynamicObject.h"
#include "engine/navigation/NavMeshSurface.h"
#include "engine/scene/Object.h"

FIELDS(NavMeshDynamicRebaker, _navMesh)

void NavMeshDynamicRebaker::OnStarted() {
    for (NavMeshDynamicObject* tracked : Owner().GetAllInChildren<NavMeshDynamicObject>())
        tracked->OnNavMeshRebakeThreshold.AddListener(this, &NavMeshDynamicRebaker::OnTrackedObject);
}

void NavMeshDynamicRebaker::OnTrackedObject(NavMeshDynamicObject*) { _navMesh->BuildNavMesh(); }
