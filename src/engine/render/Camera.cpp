#include "engine/render/Camera.h"
#include "engine/scene/Object.h"
#include <algorithm>
#include <glm/ext/matrix_clip_space.hpp>

FIELDS(Camera, _priority, _fieldOfView, _near, _far, _exposure, _transparencySort)

Quat LookingAlong(Vec3 way) {
    return Turned(glm::degrees(Vec3(std::atan2(-way.y, std::hypot(way.x, way.z)), std::atan2(way.x, way.z), 0)));
}

static std::vector<Camera*> Running;
static Vec2 Screen{1280, 720};
void Camera::OnEnabled() { Running.push_back(this); }
void Camera::OnDisabled() { std::erase(Running, this); }
void Camera::SetScreenSize(Vec2 pixels) { Screen = glm::max(pixels, Vec2(1)); }

Camera* Camera::Live() {
    auto live =
        std::max_element(Running.rbegin(), Running.rend(), [](Camera* a, Camera* b) { return a->_priority < b->_priority; });
    return live == Running.rend() ? nullptr : *live;
}

float Camera::ScreenAspect() { return Screen.x / Screen.y; }

Vec2 Camera::HalfView(float fieldOfView, float aspect) {
    const float WIDE = 16 / 9.f;
    float half = std::tan(glm::radians(std::clamp(fieldOfView, 1.f, 170.f) / 2));
    if (aspect < WIDE)
        half *= WIDE / aspect;
    return {half * aspect, half};
}

WorldCamera Camera::View(float aspect) const {
    const float half = HalfView(_fieldOfView, aspect).y;
    const Mat4& world = Owner().World();
    Vec3 eye(world[3]);
    return {glm::lookAtLH(eye, eye + Vec3(world[2]), Vec3(world[1])),
            glm::perspectiveLH_NO(2 * std::atan(half), aspect, _near, _far), _exposure,
            _transparencySort == TransparencySort::Orthographic};
}

Vec3 Camera::WorldToViewport(Vec3 point) const {
    WorldCamera view = View(ScreenAspect());
    Vec4 clip = view.Projection * view.View * Vec4(point, 1);
    float depth = std::abs(clip.w) > 1e-6f ? clip.w : 1e-6f;
    return {clip.x / depth / 2 + 0.5f, clip.y / depth / 2 + 0.5f, clip.w};
}

Vec3 Camera::ViewportToWorld(Vec3 point) const {
    WorldCamera view = View(ScreenAspect());
    Vec3 seen((point.x * 2 - 1) * point.z / view.Projection[0][0], (point.y * 2 - 1) * point.z / view.Projection[1][1], point.z);
    return Vec3(glm::inverse(view.View) * Vec4(seen, 1));
}

Vec3 Camera::WorldToScreen(Vec3 point) const {
    Vec3 at = WorldToViewport(point);
    return {at.x * Screen.x, (1 - at.y) * Screen.y, at.z};
}

Vec3 Camera::ScreenToWorld(Vec3 point) const { return ViewportToWorld({point.x / Screen.x, 1 - point.y / Screen.y, point.z}); }

Camera::Ray Camera::RayThroughScreen(Vec2 point) const {
    Vec3 from = Owner().Position();
    return {from, Normalized(ScreenToWorld(Vec3(point, 1)) - from)};
}
