/*
 * Moves its own object each frame to the reference point, or to the nearest place on a path when
 * one is known. The path is looked up once, when an encounter starts, and dropped when it ends, so
 * the frame only has to read it.
 */
#include "battle/cameras/SmoothPathLookAtTarget.h"
#include "battle/dungeons/DungeonSection.h"
#include "battle/encounters/Encounter.h"
#include "battle/encounters/EncounterManager.h"
#include "services/ServiceLocator.h"

FIELDS(SmoothPathLookAtTarget, ReferencePoint, _lookAtPathTag)

static constexpr int STEPS_PER_SEGMENT = 20;

void SmoothPathLookAtTarget::OnCreated() {
    auto* encounters = ServiceLocator::Get<EncounterManager>();
    if (!encounters)  // the scene is only drawn
        return;
    encounters->OnEncounterStarted.AddListener(this, &SmoothPathLookAtTarget::OnEncounterStarted);
    encounters->OnEncounterEnded.AddListener(this, &SmoothPathLookAtTarget::OnEncounterEnded);
}

void SmoothPathLookAtTarget::OnEncounterStarted(Encounter* encounter) {
    // Cleared first, so that an encounter without a room, or a room without a tagged path, doesn't
    // keep the path of the one before.
    _referencePath = nullptr;
    if (const DungeonSection* room = encounter->DungeonSection())
        for (SmoothPath* path : room->Owner().GetAllInChildren<SmoothPath>())
            if (!_referencePath && path->Owner().Tag() == _lookAtPathTag)
                _referencePath = path;
}

void SmoothPathLookAtTarget::OnFrame() {
    Vec3 point = ReferencePoint->Position();
    // The search starts from the reference point each frame and not from where this object stood
    // last.
    if (_referencePath)
        point = _referencePath->EvaluatePosition(_referencePath->FindClosestPoint(point, STEPS_PER_SEGMENT));
    Owner().SetPosition(point);
}
