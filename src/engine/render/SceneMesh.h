#pragma once
#include "engine/render/Renderer.h"

/// What stands still in a scene, or moves as a whole: buildings, ground, an arrow.
class SceneMesh : public Renderer {
    OBJECT(SceneMesh, Renderer)
public:
    void SetModel(std::shared_ptr<const WorldModel> model) { _model = std::move(model); }
    const std::shared_ptr<const WorldModel>& Model() const { return _model; }

    Bounds WorldBounds() const override;
    void Draw(WorldPicture& picture) override;

protected:
    void OnCloned(const Component& from) override;

private:
    std::shared_ptr<const WorldModel> _model;
    Mat4 _lastPlace{0};
};
