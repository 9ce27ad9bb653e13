#pragma once
#include "engine/canvas/Image.h"
#include "model/alliance/EmblemStorage.h"

/// One layer of an emblem, on an object with an image. It counts as stored emblems do: from the middle, y upwards, against the
/// clock. The canvas counts the other way round; only here the two meet.
class ShapeLayer : public Component {
    OBJECT(ShapeLayer, Component)
public:
    /// Without the alpha of its colour.
    ::Shape Shape() const;
    /// Numbers that nothing could show are brought back into bounds.
    void SetShape(const ::Shape& shape);

    Vec3 Position() const { return _position; }
    void SetPosition(Vec3 position);
    /// Along its own axes; below 0 it is mirrored.
    Vec3 Scale() const { return _scale; }
    void SetScale(Vec3 scale);
    /// In degrees, from 0 to below 360.
    float RotationZ() const { return _rotation; }
    void SetRotationZ(float degrees);
    ::Color Color() const { return Picture().CurrentInk().Top; }
    void SetColor(const ::Color& color) { Picture().SetColor(color); }

private:
    Image& Picture() const;

    Vec3 _position{0}, _scale{1};
    float _rotation = 0;
};
