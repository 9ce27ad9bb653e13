#pragma once
#include "engine/render/WorldRenderer.h"
#include "engine/scene/Component.h"

/// What one sees through is drawn from far to near: by its distance from the camera, or by its depth along the view.
ENUM(TransparencySort, Perspective, Orthographic)

/// Upright, with z along that way.
Quat LookingAlong(Vec3 way);

/// From where the world is seen. Of those that are switched on, the one with the highest priority is live; among equals, the
/// newest. Points on the screen are in pixels from its upper left corner, as touches are; in the viewport they go from 0 to 1,
/// from the lower left. Their z is the depth in metres.
class Camera : public Component {
    OBJECT(Camera, Component)
public:
    int _priority = 0;
    float _fieldOfView = 28;  // upright, in degrees, at 16:9 and wider; narrower screens keep the width
    float _near = 0.3f, _far = 400;
    float _exposure = 1;
    TransparencySort _transparencySort = TransparencySort::Perspective;

    /// Or nothing.
    static Camera* Live();
    /// The screen's canvas tells it, so that taps and name tags agree with the widgets.
    static void SetScreenSize(Vec2 pixels);
    static float ScreenAspect();
    /// From the middle of the picture to its right and its upper edge, at a depth of 1.
    static Vec2 HalfView(float fieldOfView, float aspect);

    WorldCamera View(float aspect) const;

    Vec3 WorldToViewport(Vec3 point) const;
    Vec3 WorldToScreen(Vec3 point) const;
    Vec3 ViewportToWorld(Vec3 point) const;
    Vec3 ScreenToWorld(Vec3 point) const;
    struct Ray {
        Vec3 From, Way;  // Way is 1 long
    };
    Ray RayThroughScreen(Vec2 point) const;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};
