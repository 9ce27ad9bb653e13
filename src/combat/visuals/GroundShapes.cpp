#include "combat/visuals/GroundShapes.h"

static constexpr float LIFT = 0.07f;  // metres: above what is inlaid in the ground
static constexpr float RIM = 0.07f, FEATHER = 0.5f;

/// A band between two edges, each with its own colour.
static void Band(World::Shapes& shapes, Vec3 a, Vec3 b, const Color& near, Vec3 c, Vec3 d, const Color& far) {
    const Vec3 up(0, LIFT, 0);
    for (auto [at, color] : {std::pair(a, near), {b, near}, {d, far}, {a, near}, {d, far}, {c, far}})
        shapes.Triangles.emplace_back(at + up, Vec2(0), color, 0.15f);
}

namespace {

/// The fill's three strengths and the rim. Pure colours are broken with a little cream, or they would look like a fault.
struct Inks {
    Color Thin, Middle, Dense, Rim;
    explicit Inks(const Color& color) {
        auto ink = [&](float cream, float alpha) {
            Color mixed = Mix(color, Color{1, 0.96f, 0.86f, 1}, cream);
            mixed.a = std::min(color.a * alpha, 1.f);
            return mixed;
        };
        Thin = ink(0.08f, 0.25f), Middle = ink(0.08f, 0.6f), Dense = ink(0.16f, 1.2f), Rim = ink(0.42f, 2);
    }
};

}  // namespace

void GroundShapes::Arc(World::Shapes& shapes, Vec3 origin, float from, float to, float inner, float outer, const Color& color) {
    const Inks ink(color);
    const float STEP = 0.1f, edge = std::max(inner, outer - RIM), knee = std::max(inner, edge - FEATHER);
    auto at = [&](float angle, float radius) { return origin + Vec3(std::cos(angle), 0, std::sin(angle)) * radius; };
    for (float a = from; a < to; a += STEP) {
        const float b = std::min(a + STEP, to);
        Band(shapes, at(a, inner), at(b, inner), ink.Thin, at(a, knee), at(b, knee), ink.Middle);
        Band(shapes, at(a, knee), at(b, knee), ink.Middle, at(a, edge), at(b, edge), ink.Dense);
        Band(shapes, at(a, edge), at(b, edge), ink.Rim, at(a, outer), at(b, outer), ink.Rim);
        if (inner > 0)
            Band(shapes, at(a, inner), at(b, inner), ink.Rim, at(a, inner + RIM), at(b, inner + RIM), ink.Rim);
    }
    if (to - from < glm::radians(359.f))
        for (auto [angle, way] : {std::pair(from, RIM), {to, -RIM}}) {
            const Vec3 side = Vec3(-std::sin(angle), 0, std::cos(angle)) * way;
            Band(shapes, at(angle, inner), at(angle, inner) + side, ink.Dense, at(angle, edge), at(angle, edge) + side, ink.Rim);
        }
}

void GroundShapes::Rectangle(World::Shapes& shapes, Vec3 origin, Vec3 forward, float width, float length, const Color& color) {
    const Inks ink(color);
    const Vec3 right(forward.z, 0, -forward.x), end = origin + forward * (length - RIM), half = right * (width / 2);
    Band(shapes, origin - half, origin + half, ink.Thin, end - half, end + half, ink.Dense);
    Band(shapes, end - half, end + half, ink.Rim, end - half + forward * RIM, end + half + forward * RIM, ink.Rim);
    for (float side : {-1.f, 1.f}) {
        const Vec3 out = half * side, in = out - right * side * RIM;
        Band(shapes, origin + out, origin + in, ink.Dense, end + out, end + in, ink.Rim);
    }
}
