/*
 * Works out a virtual camera's shot in Advance: extensions run first, then the followed object
 * yields a wanted framing, which is approached with damping, and the camera is set back from its
 * aim against the view direction. The smoothed aim and distance stay in _framing from one call to
 * the next, and Fit reads them too. GoLive clears them, so the next shot takes the wanted framing
 * undamped. Enabled cameras stand in a shared list from which Highest picks.
 */
#include "engine/cameras/VirtualCamera.h"
#include "engine/animation/Ease.h"
#include "engine/cameras/TargetGroup.h"
#include "engine/render/Camera.h"
#include <algorithm>

FIELDS(VirtualCameraExtension)
FIELDS(VirtualCamera, _priority, _fieldOfView, _blendTime, _follow, _lookAt, _targetOffset, _distance, _damping, _windowLow,
       _windowHigh, _corner, _maxDistance, _headroom, _home, _roam, _swing, _approach, _settleTime)

static constexpr float HEIGHT_BY_RADIUS = 3;
static constexpr float CORNER_SOFTNESS = 0.2f;  // of the half screen over which the corner takes effect

// In the order of enabling, on which Highest relies to let the newest win a tie.
static std::vector<VirtualCamera*> Running;
void VirtualCamera::OnEnabled() { Running.push_back(this); }
void VirtualCamera::OnDisabled() { std::erase(Running, this); }

VirtualCamera* VirtualCamera::Highest() {
    VirtualCamera* highest = nullptr;
    for (VirtualCamera* camera : Running)
        if (!camera->IsDestroyed() && (!highest || camera->_priority >= highest->_priority))
            highest = camera;
    return highest;
}

void VirtualCamera::GoLive() {
    _framing.reset();
    _liveTime = 0;
}

Object* VirtualCamera::Followed() const {
    if (_follow)
        return _follow.Get();
    const auto* group = Owner().GetInParents<TargetGroup>();
    return group ? &group->Owner() : nullptr;
}

Shot VirtualCamera::Advance(float seconds) {
    // Extensions may change the fields and the object that are read below, so they come first.
    for (VirtualCameraExtension* extension : Owner().GetAllInChildren<VirtualCameraExtension>())
        extension->PostPipelineStageCallback(*this);
    _liveTime += seconds;
    // Falls from 1 to 0 while settling. With a _settleTime of 0 the comparison fails, so nothing
    // is divided by it.
    const float unsettled = _liveTime < _settleTime ? 1 - Eased(Ease::Out, _liveTime / _settleTime) : 0;
    Shot shot{Owner().Position(),
              Turned({0, _swing.y * unsettled, 0}) * Owner().Rotation() * Turned({_swing.x * unsettled, 0, 0}), _fieldOfView};
    const Vec3 forward = shot.Rotation * Vec3(0, 0, 1);

    if (Object* followed = Followed()) {
        const Framing wanted = Frame(*followed, shot.Rotation), was = _framing.value_or(wanted);
        // With _damping 0.5 and a step of 0.5 seconds this is 1 - 1/e, about 0.63. Being
        // exponential, two half steps close as much of a gap as one whole step.
        const float share = _damping > 0 ? 1 - std::exp(-seconds / _damping) : 1;
        _framing = {glm::mix(was.Aim, wanted.Aim, share), glm::mix(was.Distance, wanted.Distance, share)};
        shot.Position = _framing->Aim - forward * _framing->Distance;
    }
    // Added to the shot but not to _framing, so the damping doesn't take it for a change of
    // distance.
    shot.Position -= forward * _approach * unsettled;
    if (_lookAt)
        shot.Rotation = LookingAlong(_lookAt->Position() + _targetOffset - shot.Position);
    return shot;
}

VirtualCamera::Framing VirtualCamera::Frame(Object& followed, Quat rotation) const {
    auto* group = followed.Get<TargetGroup>();
    // Moves the group to its current middle before its position is read, and drops destroyed
    // members before Fit follows their targets.
    if (group)
        group->Update();
    Vec3 aim = followed.Position() + _targetOffset;
    aim.x = std::clamp(aim.x, _home.x - _roam.x, _home.x + _roam.x);
    aim.z = std::clamp(aim.z, _home.z - _roam.y, _home.z + _roam.y);
    return group && !group->Members().empty() ? Fit(*group, aim, rotation) : Framing{aim, _distance};
}

/// Along the camera's own axes, from the aim. Each point in sight allows the camera a range of places across the view, which
/// widens with the distance.
VirtualCamera::Framing VirtualCamera::Fit(const TargetGroup& group, Vec3 aim, Quat rotation) const {
    const Vec2 slope = Camera::HalfView(_fieldOfView, Camera::ScreenAspect());
    const Vec2 low = _windowLow * slope, high = _windowHigh * slope;
    const Quat inverse = glm::inverse(rotation);
    // The corner's effect depends on the distance that is being sought here, so it is judged by
    // the framing of the last shot.
    const Framing seen = _framing.value_or(Framing{aim, _distance});
    const Vec3 shift = inverse * (aim - seen.Aim);
    // How much further right the window must reach for a point at the corner's height. It fades
    // out above the corner instead of stopping, to avoid a jump: a point 0.1 above it counts half.
    auto hiddenByCorner = [&](Vec3 point) {
        const float depth = std::max(point.z + shift.z + seen.Distance, 0.f);
        const float above = (point.y + shift.y) / std::max(depth * slope.y, 0.01f) - _corner.y;
        return std::clamp(1 - above / CORNER_SOFTNESS, 0.f, 1.f) * std::max(_windowHigh.x - _corner.x, 0.f) * slope.x * depth;
    };
    Vec2 least(-1e9f), most(1e9f);
    for (const TargetGroup::Member& member : group.Members())
        for (float height : {0.f, member.Radius * HEIGHT_BY_RADIUS + _headroom}) {
            const Vec3 point = inverse * (member.Target->Position() + Vec3(0, height, 0) - aim);
            const Vec2 size(member.Radius, 0);
            least = glm::max(least, Vec2(point) + size + Vec2(hiddenByCorner(point), 0) - high * point.z);
            most = glm::min(most, Vec2(point) - size - low * point.z);
        }
    // Members at -4 and 4 without radius, seen through slopes from -0.5 to 0.5, give least 4 and
    // most -4, so they need a distance of 8.
    const Vec2 needed = (least - most) / (high - low);
    // _distance is the lower bound even when _maxDistance is smaller, so a _maxDistance of 0 means
    // no backing away.
    const float distance = std::max(_distance, std::min(std::max(needed.x, needed.y), _maxDistance));
    least -= high * distance;
    most -= low * distance;
    // Where not all fit, the two have changed places, and the weights decide who is left out.
    const Vec2 aside = glm::clamp(Vec2(0), glm::min(least, most), glm::max(least, most));
    return {aim + rotation * Vec3(aside, 0), distance};
}
