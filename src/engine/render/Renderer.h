#pragma once
#include "engine/render/MaterialProperties.h"
#include "engine/render/WorldRenderer.h"
#include "engine/scene/Component.h"

/// A box along the axes.
struct Bounds {
    Vec3 Low{0}, High{0};

    Vec3 Center() const { return (Low + High) / 2.f; }
    Vec3 Size() const { return High - Low; }
    void Add(const Bounds& other) {
        Low = glm::min(Low, other.Low);
        High = glm::max(High, other.High);
    }
    /// Of a box that was moved and turned.
    static Bounds Of(Vec3 low, Vec3 high, const Mat4& place);
};

/// A component that one sees in the world.
class Renderer : public Component {
    OBJECT(Renderer, Component)
public:
    /// This renderer's own values; what it doesn't say, its material does.
    MaterialProperties Properties;
    std::shared_ptr<const MaterialProperties> Material;

    /// In the world.
    virtual Bounds WorldBounds() const = 0;
    virtual bool IsParticles() const { return false; }

    /// Adds what the camera of the picture may see of it.
    virtual void Draw(WorldPicture& picture) = 0;

    /// All that are switched on.
    static const std::vector<Renderer*>& All();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnCloned(const Component& from) override;

    Vec4 Value(MaterialProperty property) const;
    /// Colours and all else that a material changes.
    void FillLook(WorldItem& item) const;
};
