#include "engine/canvas/Image.h"

FIELDS(Image)

void Image::OnCloned(const Component& original) {
    Widget::OnCloned(original);
    auto& from = static_cast<const Image&>(original);
    _icon = from._icon;
    _texture = from._texture;
    _from = from._from;
    _to = from._to;
    _fill = from._fill;
    _glowWidth = from._glowWidth;
    _glow = from._glow;
}

void Image::SetIcon(std::string name) {
    if (name == _icon && !_texture)
        return;
    _icon = std::move(name);
    _texture.reset();
    PaintChanged();
}

void Image::SetSprite(const AssetReference& sprite) { SetIcon(sprite.Path.substr(sprite.Path.rfind('/') + 1)); }

void Image::SetTexture(std::shared_ptr<const GlTexture> texture, Vec2 from, Vec2 to) {
    _texture = std::move(texture);
    _from = from;
    _to = to;
    PaintChanged();
}

void Image::SetFillAmount(float share) {
    _fill = std::clamp(share, 0.f, 1.f);
    PaintChanged();
}

void Image::SetGlow(float width, const Color& color) {
    _glowWidth = width;
    _glow = color;
    PaintChanged();
}

/// Faint copies on a spiral add up to a soft edge.
void Image::PaintGlow(Painter& painter, const Rect& inner) const {
    const int COPIES = 20;
    const float GOLDEN_ANGLE = 2.39996f;
    const Color faint{_glow.r, _glow.g, _glow.b, _glow.a * 0.16f};
    for (int i = 1; i <= COPIES; i++) {
        float angle = float(i) * GOLDEN_ANGLE, reach = _glowWidth * std::sqrt(float(i) / COPIES);
        painter.Icon({inner.X + std::cos(angle) * reach, inner.Y + std::sin(angle) * reach, inner.Width, inner.Height}, _icon, {faint, faint}, false);
    }
}

void Image::PaintContent(Painter& painter) {
    Rect inner = Inner(Place());
    const Rect clip = painter.Clip;
    if (_fill < 1)
        painter.Clip = Overlap(clip, painter.Covered({inner.X, inner.Y, inner.Width * _fill, inner.Height}));
    if (_glowWidth > 0 && !_texture && !_icon.empty())
        PaintGlow(painter, inner);
    if (_texture)
        painter.Image(inner, *_texture, CurrentInk().Top, _from, _to);
    else if (!_icon.empty())
        painter.Icon(inner, _icon, CurrentInk());
    painter.Clip = clip;
}
