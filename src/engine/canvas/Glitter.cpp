#include "engine/canvas/Glitter.h"
#include "engine/base/Time.h"

FIELDS(Glitter, _count, _reach, _life, _delay, _loops)

void Glitter::Burst() {
    _age = -_delay;
    PaintChanged();
}

void Glitter::OnEnabled() {
    Image::OnEnabled();
    Burst();
}

void Glitter::OnFrame() {
    if (!_loops && _age >= _life)
        return;
    _age += Time::UnscaledDelta();
    if (_age > 0)
        PaintChanged();
}

void Glitter::PaintContent(Painter& painter) {
    const float GOLDEN_ANGLE = 2.39996f, SINKS = 0.2f;
    const int MOST = 200;
    const Brush before = painter;
    for (int i = 0; i < std::min(_count, MOST); i++) {
        float way = _age / _life - (_loops ? float(i) / float(_count) : 0);
        if (!(way > 0) || (way >= 1 && !_loops))
            continue;
        const float turn = float(i) + std::floor(way) * float(_count), angle = turn * GOLDEN_ANGLE,
                    strength = 0.5f + 0.5f * glm::fract(turn * 0.7549f);
        way = glm::fract(way);
        const Vec2 move = Vec2(std::cos(angle), std::sin(angle)) * strength * Eased(Ease::Out, way) + Vec2(0, SINKS * way * way);
        painter.Place = before.Place.Around(Place().Center(), strength * (1 - way * way), 0, move * _reach);
        painter.Alpha = before.Alpha * std::min({way * 10, (1 - way) * 3, 1.f});
        painter.Moving = true;
        Image::PaintContent(painter);
    }
    static_cast<Brush&>(painter) = before;
}
