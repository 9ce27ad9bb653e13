/*
 * Each frame takes the shot of the highest virtual camera, blends it if needed and writes it to
 * the owner and its Camera. `_shown` keeps the last result, from which the next blend starts.
 */
#include "engine/cameras/CameraBrain.h"
#include "engine/animation/Ease.h"
#include "engine/base/Time.h"
#include "engine/render/Camera.h"

FIELDS(CameraBrain)

void CameraBrain::Cut() {
    _live = nullptr;
    _blend.reset();
    // Without a shown shot, ChangeTo begins no blend.
    _shown.reset();
}

void CameraBrain::OnFrame() {
    VirtualCamera* highest = VirtualCamera::Highest();
    if (!highest)
        return Cut();
    if (highest != _live.Get())
        ChangeTo(*highest);
    _shown = Blended(highest->Advance(Time::Delta()), Time::Delta());
    Owner().SetPosition(_shown->Position);
    Owner().SetRotation(_shown->Rotation);
    if (auto* camera = Owner().Get<Camera>())
        camera->_fieldOfView = _shown->FieldOfView;
}

/// A blend starts from what is seen, which may be the middle of another one.
void CameraBrain::ChangeTo(VirtualCamera& camera) {
    _blend.reset();
    if (_shown && camera._blendTime > 0)
        _blend = Blend{_live, &camera, *_shown, camera._blendTime};
    _live = &camera;
    camera.GoLive();
}

Shot CameraBrain::Blended(const Shot& to, float seconds) {
    // `From` stays fixed while `to` is fresh each frame, so a blend follows a moving target. At
    // 0.5 of 2 seconds, 0.25 is eased into the share.
    if (_blend && (_blend->Elapsed += seconds) >= _blend->Duration)
        _blend.reset();
    if (!_blend)
        return to;
    const Shot& from = _blend->From;
    const float share = Eased(Ease::InOut, _blend->Elapsed / _blend->Duration);
    return {glm::mix(from.Position, to.Position, share), glm::slerp(from.Rotation, to.Rotation, share),
            glm::mix(from.FieldOfView, to.FieldOfView, share)};
}
