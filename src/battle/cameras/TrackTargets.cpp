/*
 * Steers a camera toward the middle of the living units, at a distance that grows with how far
 * apart they stand on the screen. Each frame works out the wanted place and rotation afresh and
 * goes at most one fixed step toward both, so the movement depends on the frame rate.
 */
#include "battle/cameras/TrackTargets.h"
#include "combat/units/UnitManager.h"
#include "engine/render/Camera.h"
#include "services/ServiceLocator.h"

FIELDS(TrackTargets, _translationSpeed, _rotationSpeed, _distancePadding, _maxDistance)

void TrackTargets::OnStarted() {
    _camera = Owner().Get<Camera>();
    // Taken once, so a later change of the field of view doesn't alter the distance.
    _tanFov = std::tan(glm::radians(_camera->_fieldOfView) * 0.5f);
    ServiceLocator::Populate(_unitManager);
}

// The part of the way that one step covers: a step of 0.05 on a way of 0.2 gives 0.25. A way no
// longer than the step gives 1, which lands on the goal and avoids dividing by zero.
static float ShareOf(float step, float whole) { return whole > step ? step / whole : 1; }

void TrackTargets::OnFrame() {
    std::vector<Vec3> places;
    for (const Unit* unit : _unitManager->Units())
        if (unit->IsAlive() && !(UnitOrRemains(unit->SummonedBy) && unit->PlayerControlled))
            places.push_back(unit->Position());
    Vec3 average(0), spread(1);
    if (!places.empty()) {
        for (Vec3 place : places)
            average += place / float(places.size());
        // Left and right are judged on the screen, but the spread is the distance between those
        // two units in the world.
        const auto [left, right] = std::ranges::minmax(places, {}, [&](Vec3 place) { return _camera->WorldToViewport(place).x; });
        spread = right - left;
    }
    // Half the spread over the tangent of half the angle: with 60 degrees, a spread of 10 needs
    // about 8.7, and the padding of 10 makes that 18.7.
    const float distance = std::min(_maxDistance, _distancePadding + glm::length(spread) * 0.5f / _tanFov);
    const Vec3 from = Owner().Position(), forward = Normalized(average - from), to = average - forward * distance;
    const Quat was = Owner().Rotation(), wanted = LookingAlong(forward);
    const Quat turn = wanted * glm::inverse(was);
    // A quaternion and its negative are the same rotation, so the absolute w measures the shorter
    // turn.
    const float degrees = glm::degrees(2 * std::atan2(glm::length(Vec3(turn.x, turn.y, turn.z)), std::abs(turn.w)));
    Owner().SetPosition(glm::mix(from, to, ShareOf(_translationSpeed, glm::distance(from, to))));
    Owner().SetRotation(glm::normalize(glm::slerp(was, wanted, ShareOf(_rotationSpeed, degrees))));
}
