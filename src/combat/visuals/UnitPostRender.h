#pragma once
#include "engine/base/Color.h"
#include "engine/base/Math.h"
#include "engine/base/Signal.h"
#include "engine/scene/Component.h"
#include <optional>

namespace World {
struct Shapes;
}

/// Lays areas flat on the ground, over the finished picture of the live camera. They last for that picture, so they are drawn by
/// listeners of the signal; at any other time, and without a screen, nothing is drawn.
class UnitPostRender : public Component {
    OBJECT(UnitPostRender, Component)
public:
    Signal<> PostRenderSignal;

    /// A wedge round `forward`; of 360 degrees, a disc or a ring. Without a colour it is white.
    static void DrawArc(std::optional<Color> color, float coneAngle, float outerRadius, float innerRadius, Vec3 forward,
                        Vec3 origin);
    /// From `origin` on along `forward`.
    static void DrawRect(float width, float length, Vec3 forward, Vec3 origin, std::optional<Color> color);

protected:
    void OnCreated() override;

private:
    void OnPostRender(World::Shapes& shapes);

    World::Shapes* _shapes = nullptr;  // while the signal is raised
};
