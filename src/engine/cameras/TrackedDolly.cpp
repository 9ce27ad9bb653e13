/*
 * Puts a camera's object on a path by a stored share and offset, once at creation and again when
 * either is set.
 */
#include "engine/cameras/TrackedDolly.h"

FIELDS(TrackedDolly, _camera, _path, _pathPosition, _pathOffset)

void TrackedDolly::SetPathPosition(float share) {
    _pathPosition = std::clamp(share, 0.f, 1.f);
    Move();
}

void TrackedDolly::SetPathOffset(Vec3 offset) {
    _pathOffset = offset;
    Move();
}

void TrackedDolly::Move() const {
    // Share 0.5 of a path with 4 segments is place 2.
    _camera->Owner().SetPosition(_path->EvaluatePosition(_pathPosition * float(_path->Segments())) +
                                 Owner().Rotation() * _pathOffset);
}
