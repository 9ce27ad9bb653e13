#include "combat/visuals/UnitPostRender.h"
#include "combat/visuals/GroundShapes.h"
#include "engine/base/Ground.h"
#include "services/ServiceLocator.h"

FIELDS(UnitPostRender)

void UnitPostRender::OnCreated() { World::OnPostRender.AddListener(this, &UnitPostRender::OnPostRender); }

void UnitPostRender::OnPostRender(World::Shapes& shapes) {
    _shapes = &shapes;
    PostRenderSignal.Invoke();
    _shapes = nullptr;
}

static Color SeeThrough(std::optional<Color> given) {
    Color color = given.value_or(Color());
    color.a /= 2;
    return color;
}

void UnitPostRender::DrawArc(std::optional<Color> color, float coneAngle, float outerRadius, float innerRadius, Vec3 forward,
                             Vec3 origin) {
    World::Shapes* shapes = ServiceLocator::Get<UnitPostRender>()->_shapes;
    if (!shapes)
        return;
    const Vec3 ahead = FlatForward(forward);
    const float middle = std::atan2(ahead.z, ahead.x), half = glm::radians(std::min(coneAngle, 360.f)) / 2;
    GroundShapes::Arc(*shapes, origin, middle - half, middle + half, innerRadius, outerRadius, SeeThrough(color));
}

void UnitPostRender::DrawRect(float width, float length, Vec3 forward, Vec3 origin, std::optional<Color> color) {
    if (World::Shapes* shapes = ServiceLocator::Get<UnitPostRender>()->_shapes)
        GroundShapes::Rectangle(*shapes, origin, FlatForward(forward), width, length, SeeThrough(color));
}
