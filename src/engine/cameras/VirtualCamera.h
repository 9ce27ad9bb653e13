#pragma once
#include "engine/scene/Object.h"

class TargetGroup;
class VirtualCamera;

/// From where, which way and how widely something is seen.
struct Shot {
    Vec3 Position{0};
    Quat Rotation{1, 0, 0, 0};
    float FieldOfView = 28;
};

/// A component beside a virtual camera that may change it before each of its shots.
class VirtualCameraExtension : public Component {
    OBJECT(VirtualCameraExtension, Component)
public:
    virtual void PostPipelineStageCallback(VirtualCamera& camera) = 0;
};

/// A way to see the scene, which draws nothing: the CameraBrain gives its shot to the real camera. By itself it stands and looks
/// as its object does. Following something, it keeps that direction and goes along; it never moves its object.
class VirtualCamera final : public Component {
    OBJECT(VirtualCamera, Component)
public:
    int _priority = 0;
    float _fieldOfView = 28;
    float _blendTime = 1;  // seconds that the brain takes to come to it; 0 cuts

    Optional<Object> _follow;  // without one, the TargetGroup that it stands in, if any
    Optional<Object> _lookAt;
    Vec3 _targetOffset{0};  // from both to the point that is meant
    float _distance = 10;
    float _damping = 0;  // seconds in which it makes up for two thirds of a change

    // It backs away and steps aside as far as a group needs to stay inside the window. The screen goes from -1 to 1, upwards.
    Vec2 _windowLow{-1}, _windowHigh{1};
    Vec2 _corner{1, -1};  // what is lower right of this isn't inside either
    float _maxDistance = 0;
    float _headroom = 0;  // above each member, who is taken to stand and to be three times as high as his radius
    // Unless the window asks for more, what it follows draws it no further than this from there, along x and z.
    Vec3 _home{0};
    Vec2 _roam{1e9f};

    // When it goes live it is turned (pitch and yaw) and drawn back by so much, and comes to rest in so many seconds.
    Vec2 _swing{0};
    float _approach = 0, _settleTime = 0;

    /// Of those that are switched on, the one with the highest priority; among equals, the newest. Or nothing.
    static VirtualCamera* Highest();

    /// Forgets where it was: the next shot is there at once.
    void GoLive();
    Shot Advance(float seconds);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    struct Framing {
        Vec3 Aim;
        float Distance;
    };
    Object* Followed() const;
    Framing Frame(Object& followed, Quat rotation) const;
    Framing Fit(const TargetGroup& group, Vec3 aim, Quat rotation) const;

    std::optional<Framing> _framing;
    float _liveTime = 0;
};
