#pragma once
#include "engine/scene/Object.h"

class Camera;
class UnitManager;

/// Moves and turns a camera without a brain, by small steps a frame, so that it keeps the units of a battle in view.
class TrackTargets final : public Component {
    OBJECT(TrackTargets, Component)
public:
    float _translationSpeed = 0.05f, _rotationSpeed = 0.05f;  // metres and degrees a frame
    float _distancePadding = 10, _maxDistance = 24;

protected:
    void OnStarted() override;
    void OnFrame() override;

private:
    Ref<Camera> _camera;
    UnitManager* _unitManager = nullptr;
    float _tanFov = 1;
};
