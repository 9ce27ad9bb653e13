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

void Image::PaintContent(Painter& painter) {
    Rect inner = Inner(Place());
    const Rect clip = painter.Clip;
    if (_fill < 1) {
        Vec2 from = painter.Place({inner.X, inner.Y}), to = painter.Place({inner.X + inner.Width * _fill, inner.Y + inner.Height});
        painter.Clip = Overlap(clip, {from.x, from.y, to.x - from.x, to.y - from.y});
    }
    if (_texture)
        painter.Image(inner, *_texture, CurrentInk().Top, _from, _to);
    else if (!_icon.empty())
        painter.Icon(inner, _icon, CurrentInk());
    painter.Clip = clip;
}
