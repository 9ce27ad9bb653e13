#pragma once
#include "engine/render/Renderer.h"

/// A picture that stands in the world: a sign, an icon. It shows its front, or turns to the camera.
class Sprite : public Renderer {
    OBJECT(Sprite, Renderer)
public:
    float _pixelsPerMetre = 100;
    bool _facesCamera = false;

    void SetImage(std::shared_ptr<const GlTexture> image) { _image = std::move(image); }
    /// In pixels; 0 without a picture.
    int ImageHeight() const { return _image ? _image->Height() : 0; }

    Bounds WorldBounds() const override;
    void Draw(WorldPicture& picture) override;

protected:
    void OnCloned(const Component& from) override;

private:
    std::shared_ptr<const GlTexture> _image;
};
