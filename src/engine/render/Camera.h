#pragma once
#include "engine/render/WorldRenderer.h"
#include "engine/scene/Component.h"

/// From where the world is seen. Of those that are switched on, the one with the highest priority is live; among equals, the newest.
/// Points on the screen are in pixels from its lower left corner, in the viewport from 0 to 1; their z is the depth in metres.
class Camera : public Component {
    OBJECT(Camera, Component)
public:
    int _priority = 0;
    float _fieldOfView = 28;        // upright, in degrees, at 16:9 and wider; narrower screens keep the width
    float _near = 0.3f, _far = 400;
    float _exposure = 1;

    /// Or nothing.
    static Camera* Live();
    /// Told by whoever owns the window.
    static void SetScreenSize(Vec2 pixels);
    static Vec2 ScreenSize();

    WorldCamera View(float aspect) const;

    Vec3 WorldToViewport(Vec3 point) const;
    Vec3 WorldToScreen(Vec3 point) const { return WorldToViewport(point) * Vec3(ScreenSize(), 1); }
    Vec3 ViewportToWorld(Vec3 point) const;
    Vec3 ScreenToWorld(Vec3 point) const { return ViewportToWorld(point / Vec3(ScreenSize(), 1)); }
    struct Ray {
        Vec3 From, Way;             // Way is 1 long
    };
    Ray RayThroughScreen(Vec2 point) const;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};
