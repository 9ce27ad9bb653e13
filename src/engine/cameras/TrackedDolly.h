#pragma once
#include "engine/cameras/SmoothPath.h"
#include "engine/cameras/VirtualCamera.h"

/// Carries a virtual camera along a path. Both stand inside its object. The camera keeps its direction.
class TrackedDolly final : public Component {
    OBJECT(TrackedDolly, Component)
public:
    /// From 0, where the path begins, to 1, where it ends; each stretch between two of its points takes the same share.
    float PathPosition() const { return _pathPosition; }
    void SetPathPosition(float share);
    /// From the path to the camera, along this object's axes.
    Vec3 PathOffset() const { return _pathOffset; }
    void SetPathOffset(Vec3 offset);

protected:
    void OnCreated() override { Move(); }

private:
    void Move() const;

    Ref<VirtualCamera> _camera;
    Ref<SmoothPath> _path;
    float _pathPosition = 0;
    Vec3 _pathOffset{0};
};
