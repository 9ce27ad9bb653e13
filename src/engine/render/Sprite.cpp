#include "engine/render/Sprite.h"
#include "engine/scene/Object.h"

FIELDS(Sprite, _pixelsPerMetre, _facesCamera)

void Sprite::OnCloned(const Component& from) {
    Renderer::OnCloned(from);
    _image = static_cast<const Sprite&>(from)._image;
}

Bounds Sprite::WorldBounds() const {
    Vec3 half = _image ? Vec3(_image->Width(), _image->Height(), 0) / _pixelsPerMetre / 2.f : Vec3(0);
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
    x *= float(_image->Width()) / _pixelsPerMetre / 2;
    y *= float(_image->Height()) / _pixelsPerMetre / 2;
    Vec4 tint = Value(MaterialProperty::_Color);
    float grey = Value(MaterialProperty::_Desaturate).x;
    Color color{tint.r, tint.g, tint.b, tint.a};
    picture.Sprites.push_back(
        {_image.get(),
         {EffectVertex{middle - x - y, {0, 1}, color, grey}, EffectVertex{middle + x - y, {1, 1}, color, grey},
          EffectVertex{middle + x + y, {1, 0}, color, grey}, EffectVertex{middle - x + y, {0, 0}, color, grey}}});
}
