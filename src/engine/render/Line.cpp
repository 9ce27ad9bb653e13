#include "engine/render/Line.h"
#include "engine/scene/Object.h"

FIELDS(Line, _width, _colors, _glow, _lift)
FIELDS(Trail, _time)

Bounds Line::WorldBounds() const {
    Bounds bounds{Owner().Position(), Owner().Position()};
    if (!_points.empty())
        bounds = {_points[0], _points[0]};
    for (Vec3 point : _points)
        bounds.Add({point, point});
    return bounds;
}

void Line::Draw(WorldPicture& picture) {
    if (_points.size() < 2)
        return;
    const Vec3 eye(glm::inverse(picture.Camera.View)[3]);
    std::vector<float> shares;  // colours change at their keys too, not only at the points
    std::vector<Vec3> points;
    float last = float(_points.size() - 1);
    for (size_t i = 0; i + 1 < _points.size(); i++) {
        float from = float(i) / last, to = float(i + 1) / last;
        shares.push_back(from);
        points.push_back(_points[i]);
        for (const Gradient::Key& key : _colors.Keys)
            if (key.Time > from && key.Time < to) {
                shares.push_back(key.Time);
                points.push_back(glm::mix(_points[i], _points[i + 1], (key.Time - from) / (to - from)));
            }
    }
    shares.push_back(1);
    points.push_back(_points.back());
    std::array<EffectVertex, 2> before{EffectVertex{{}, {}, {}}, EffectVertex{{}, {}, {}}};
    for (size_t i = 0; i < points.size(); i++) {
        Vec3 along = points[std::min(i + 1, points.size() - 1)] - points[i ? i - 1 : 0];
        Vec3 side = Normalized(glm::cross(along, eye - points[i])) * (WidthAt(shares[i]) / 2);
        Color color = _colors.Keys.empty() ? Color() : _colors.Evaluate(shares[i]);
        auto lifted = [&](Vec3 point) { return point + Normalized(eye - point) * _lift; };
        std::array<EffectVertex, 2> now{EffectVertex{lifted(points[i] - side), {-0.5f, 0}, color, _glow},
                                        EffectVertex{lifted(points[i] + side), {0.5f, 0}, color, _glow}};
        if (i)
            picture.AddQuad({before[0], before[1], now[1], now[0]});
        before = now;
    }
}

void Trail::OnEnabled() {
    Line::OnEnabled();
    Clear();
}

void Trail::Clear() {
    _points.clear();
    _ages.clear();
}

void Trail::OnLateFrame() {
    const float STEP = 0.05f;
    for (float& age : _ages)
        age += Time::Delta();
    size_t old = 0;
    while (old < _ages.size() && _ages[old] > _time)
        old++;
    _points.erase(_points.begin(), _points.begin() + ptrdiff_t(old));
    _ages.erase(_ages.begin(), _ages.begin() + ptrdiff_t(old));
    Vec3 at = Owner().Position();
    if (_points.size() < 2 || glm::distance(_points[_points.size() - 2], at) > STEP) {
        _points.push_back(at);
        _ages.push_back(0);
    } else {
        _points.back() = at;
        _ages.back() = 0;
    }
}
