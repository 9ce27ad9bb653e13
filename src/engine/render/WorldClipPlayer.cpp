#include "engine/render/WorldClipPlayer.h"
#include "engine/base/Time.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"

FIELDS(WorldClipPlayer)

const Clip& WorldClipPlayer::Played() const { return WorldStyle::Current().ClipOf(_clip, {}); }
float WorldClipPlayer::FrameTime() const { return Time::Delta(); }
void WorldClipPlayer::OnCloned(const Component& from) { _rest = static_cast<const WorldClipPlayer&>(from)._rest; }

void WorldClipPlayer::Show(const Clip& clip, float seconds) {
    if (!_rest)
        _rest = Owner().Local();
    auto at = [&](Clip::Track track) { return clip.At(track, seconds); };
    Owner().SetLocal({_rest->Position + _rest->Rotation * Vec3(at(Clip::X), at(Clip::Y), at(Clip::Z)),
                      _rest->Rotation * Turned({at(Clip::Pitch), at(Clip::Turn), at(Clip::Roll)}),
                      _rest->Scale * clip.At(Clip::Scale, seconds, 1)});
    if (!clip.Has(Clip::Alpha))
        return;
    for (Renderer* renderer : Owner().GetAllInChildren<Renderer>(true))
        renderer->Properties.Set(MaterialProperty::_Color,
                                 Vec4(Vec3(renderer->Value(MaterialProperty::_Color)), at(Clip::Alpha)));
    for (Light* light : Owner().GetAllInChildren<Light>(true))
        light->Strength = at(Clip::Alpha);
}
