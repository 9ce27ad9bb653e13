/*
 * Keeps a virtual camera disabled until the condition is met, then aims it, raises its priority
 * and enables it. A failed condition does not switch it back; that is left to the end of an
 * encounter, if so configured.
 */
#include "battle/listeners/EncounterParameterChangeCamera.h"
#include "battle/cameras/SmoothPathLookAtTarget.h"
#include "battle/cameras/UnitTargetGroupWatcher.h"
#include "battle/encounters/EncounterManager.h"
#include "services/SceneObjectUtility.h"

FIELDS(EncounterParameterChangeCamera, _camera, _setFollowToUnitTargetWatcher, _setLookAtToUnitTargetWatcher,
       _resetOnEncounterEnd, _priority)

void EncounterParameterChangeCamera::OnStarted() {
    _camera->SetEnabled(false);
    if (_encounterManager)
        _encounterManager->OnEncounterEnded.AddListener(this, &EncounterParameterChangeCamera::EncounterEnd);
}

void EncounterParameterChangeCamera::DoAction(bool conditionMet) {
    if (!conditionMet)
        return;
    const auto* watcher = SceneObjectUtility::FindObjectOfType<UnitTargetGroupWatcher>();
    const auto* onPath = SceneObjectUtility::FindObjectOfType<SmoothPathLookAtTarget>();
    // The watcher is looked up at each activation. When there is none, the camera keeps the
    // targets it already has.
    if (watcher && _setFollowToUnitTargetWatcher)
        _camera->_follow = &watcher->Owner();
    // An object on a path is preferred as the look-at target, but it counts only when a watcher
    // exists too.
    if (watcher && _setLookAtToUnitTargetWatcher)
        _camera->_lookAt = onPath ? &onPath->Owner() : &watcher->Owner();
    _camera->_priority = _priority;
    _camera->SetEnabled(true);
}

// Takes neither of the signal's arguments, so the reset follows any encounter, not just the last.
void EncounterParameterChangeCamera::EncounterEnd() {
    if (!_resetOnEncounterEnd)
        return;
    _camera->_priority = 0;
    _camera->SetEnabled(false);
}
