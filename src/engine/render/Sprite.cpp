#include "engine/render/Sprite.h"
#include "engine/scene/Object.h"

FIELDS(Sprite, _pixelsPerMetre, _facesCamera)

void Sprite::OnCloned(const Component& from) {
    Renderer::OnCloned(from);
    auto& other = static_cast<const Sprite&>(from);
    SetImage(other._image, other._from, other._to);
}

void Sprite::SetImage(std::shared_ptr<const GlTexture> image, Vec2 from, Vec2 to) {
    _image = std::move(image);
    _from = from;
    _to = to;
}

Vec2 Sprite::Size() const { return _image ? Vec2(_image->Width(), _image->Height()) * (_to - _from) : Vec2(0); }

Bounds Sprite::WorldBounds() const {
    const Vec3 half = Vec3(Size(), 0) / _pixelsPerMetre / 2.f;
    return Bounds::Of(-half, half, Owner().World());
}

void Sprite::Draw(WorldPicture& picture) {
    if (!_image)
        return;
    const Mat4 &world = Owner().World(), &view = picture.Camera.View;
    Vec3 middle(world[3]), x(world[0]), y(world[1]);
    if (_facesCamera) {
        x = Vec3(view[0][0], view[1][0], view[2][0]) * glm::length(x);
        y = Vec3(view[0][1], view[1][1], view[2][1]) * glm::length(y);
    }
    x *= Size().x / _pixelsPerMetre / 2;
    y *= Size().y / _pixelsPerMetre / 2;
    Vec4 tint = Value(MaterialProperty::_Color);
    float grey = Value(MaterialProperty::_Desaturate).x;
    Color color{tint.r, tint.g, tint.b, tint.a};
    auto corner = [&](Vec2 share, Vec2 uv) {
        return EffectVertex{middle + x * (2 * share.x - 1) + y * (2 * share.y - 1), glm::mix(_from, _to, Vec2(uv.x, 1 - uv.y)),
                            color, grey};
    };
    const Vec2 offset = glm::fract(Vec2(Value(MaterialProperty::_TextureOffset))), seam = 1.f - offset;
    for (Vec2 part : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)}) {  // cut where the picture begins anew
        Vec2 from = part * seam, to = glm::mix(seam, Vec2(1), part), shift = offset - part, left(from.x, to.y),
             right(to.x, from.y);
        if (from.x < to.x && from.y < to.y)
            picture.Quads.push_back(
                {{corner(from, from + shift), corner(right, right + shift), corner(to, to + shift), corner(left, left + shift)},
                 _image.get(),
                 picture.Camera.DistanceOf(middle)});
    }
}
