#pragma once
#include "engine/render/Renderer.h"

/// A picture that stands in the world: a sign, an icon. It shows its front, or turns to the camera.
class Sprite : public Renderer {
    OBJECT(Sprite, Renderer)
public:
    float _pixelsPerMetre = 100;
    bool _facesCamera = false;

    /// Or a part of it, from its upper left to its lower right corner.
    void SetImage(std::shared_ptr<const GlTexture> image, Vec2 from = {0, 0}, Vec2 to = {1, 1});

    Bounds WorldBounds() const override;
    void Draw(WorldPicture& picture) override;

protected:
    void OnCloned(const Component& from) override;

private:
    Vec2 Size() const;

    std::shared_ptr<const GlTexture> _image;
    Vec2 _from{0, 0}, _to{1, 1};
};
