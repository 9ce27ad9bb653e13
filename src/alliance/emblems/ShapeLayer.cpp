/*
 * Keeps a layer's position, scale and rotation as stored numbers and passes each change on to the
 * image of the same object, turned into the canvas's directions. These numbers go through Bounded
 * first, so neither infinity nor NaN gets into them. Shape and SetShape copy the whole state out
 * and in.
 */
#include "alliance/emblems/ShapeLayer.h"

FIELDS(ShapeLayer)

static float Bounded(float number) {
    const float MOST = 1e6f;  // sums and products of such numbers stay finite
    return std::isfinite(number) ? std::clamp(number, -MOST, MOST) : 0;
}
static Vec3 Bounded(Vec3 numbers) { return {Bounded(numbers.x), Bounded(numbers.y), Bounded(numbers.z)}; }

Image& ShapeLayer::Picture() const { return *Owner().Get<Image>(); }

void ShapeLayer::SetPosition(Vec3 position) {
    _position = Bounded(position);
    Picture().SetOffset({_position.x, -_position.y});
}

void ShapeLayer::SetScale(Vec3 scale) {
    _scale = Bounded(scale);
    const Vec2 across(_scale);
    const float larger = std::max(std::abs(across.x), std::abs(across.y));
    Picture().SetScale(larger);
    // A scale of (2, -1) becomes size 2 and stretch (1, -0.5), so the sign still mirrors. At 0 a
    // division would give NaN.
    Picture().SetOwnStretch(larger > 0 ? across / larger : Vec2(1));
}

void ShapeLayer::SetRotationZ(float degrees) {
    _rotation = std::fmod(Bounded(degrees), 360.f);
    // fmod keeps the sign, so -90 comes here and becomes 270. The second fmod turns a sum that
    // rounds up to 360 into 0.
    if (_rotation < 0)
        _rotation = std::fmod(_rotation + 360, 360.f);
    Picture().SetTurn(-_rotation);
}

::Shape ShapeLayer::Shape() const {
    ::Shape shape;
    shape.Name = Owner().Name();
    const ::Color color = Color();
    shape.Color = glm::clamp(Vec3(color.r, color.g, color.b), 0.f, 1.f);
    shape.Position = _position;
    shape.Scale = _scale;
    shape.RotationZ = _rotation;
    return shape;
}

void ShapeLayer::SetShape(const ::Shape& shape) {
    Owner().SetName(shape.Name);
    const Vec3 color = Bounded(shape.Color);
    SetColor({color.x, color.y, color.z, 1});
    SetPosition(shape.Position);
    SetScale(shape.Scale);
    SetRotationZ(shape.RotationZ);
}
