#pragma once
#include "engine/render/MaterialProperties.h"
#include "engine/render/WorldRenderer.h"
#include "engine/scene/Bounds.h"
#include "engine/scene/Component.h"

/// A component that one sees in the world.
class Renderer : public Component {
    OBJECT(Renderer, Component)
public:
    /// This renderer's own values; what it doesn't say, its material does.
    MaterialProperties Properties;
    std::shared_ptr<const MaterialProperties> Material;
    Vec4 Value(MaterialProperty property) const;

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

    /// Colours and all else that a material changes.
    void FillLook(WorldItem& item) const;
};
