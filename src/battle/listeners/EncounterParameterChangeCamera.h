/*
 * Holds the camera and the settings for its activation, which the condition triggers, and for its
 * optional release when an encounter ends.
 */
#pragma once
#include "battle/listeners/EncounterParameterConditionalAction.h"
#include "engine/cameras/VirtualCamera.h"

/// Lets another virtual camera take over.
class EncounterParameterChangeCamera final : public EncounterParameterConditionalAction {
    OBJECT(EncounterParameterChangeCamera, EncounterParameterConditionalAction)
protected:
    void DoAction(bool conditionMet) override;
    void OnStarted() override;

private:
    void EncounterEnd();

    Ref<VirtualCamera> _camera;
    bool _setFollowToUnitTargetWatcher = false, _setLookAtToUnitTargetWatcher = false, _resetOnEncounterEnd = false;
    // Given to the camera on activation; the reset puts it to 0.
    int _priority = 2;
};
