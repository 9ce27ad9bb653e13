#pragma once
#include "engine/base/Color.h"
#include "engine/scene/Component.h"
#include <optional>

namespace World {
struct Shapes;
}

/// Tints the walkable area while its object is switched on: where the player may aim.
class NavMeshRenderer final : public Component {
    OBJECT(NavMeshRenderer, Component)
public:
    Color Material;

    void Init(const Color& material);
    /// Without a colour it keeps the last one.
    void EnableWalkableAreaVisual(bool enable, std::optional<Color> material);

private:
    void RegenerateNavMeshVisual(World::Shapes& shapes);
};
