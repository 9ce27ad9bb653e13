#include "engine/canvas/Image.h"

FIELDS(Image)

static std::function<std::optional<Picture>(const std::string&)> PictureSource;

void Image::SetPictureSource(std::function<std::optional<Picture>(const std::string&)> source) {
    PictureSource = std::move(source);
}

static bool IsOpaque(const Picture& picture) {
    for (size_t alpha = 3; alpha < picture.Pixels.size(); alpha += 4)
        if (picture.Pixels[alpha] < 255)
            return false;
    return true;
}

/// One for all who show the picture, and gone with the last of them.
static std::shared_ptr<const GlTexture> TextureOf(const std::string& path) {
    static std::unordered_map<std::string, std::weak_ptr<const GlTexture>> shown;
    std::shared_ptr<const GlTexture> texture = shown[path].lock();
    if (texture || !PictureSource || !Gl::IsStarted())
        return texture;
    std::optional<Picture> picture = PictureSource(path);
    if (!picture)
        return nullptr;
    auto made =
        std::make_shared<GlTexture>(picture->Width, picture->Height, GlTexture::Format::Color);  // mipmaps would slow the start
    made->Fill(0, 0, picture->Width, picture->Height, picture->Pixels.data());
    made->IsOpaque = IsOpaque(*picture);
    shown[path] = made;
    return made;
}

void Image::OnCloned(const Component& original) {
    Widget::OnCloned(original);
    auto& from = static_cast<const Image&>(original);
    _icon = from._icon;
    _picture = from._picture;
    _texture = from._texture;
    _from = from._from;
    _to = from._to;
    _fill = from._fill;
    _fillsRound = from._fillsRound;
    _glowWidth = from._glowWidth;
    _glow = from._glow;
}

void Image::SetIcon(std::string name) {
    if (name == _icon && _picture.empty() && !_texture)
        return;
    _icon = std::move(name);
    _picture.clear();
    _texture.reset();
    PaintChanged();
}

void Image::SetSprite(const AssetReference& sprite) {
    if (!sprite.Path.starts_with("pictures/"))
        return SetIcon(sprite.Path.substr(sprite.Path.rfind('/') + 1));
    if (sprite.Path == _picture)
        return;
    SetIcon({});
    _picture = sprite.Path;
    PaintChanged();
}

void Image::SetTexture(std::shared_ptr<const GlTexture> texture, Vec2 from, Vec2 to) {
    _picture.clear();
    _texture = std::move(texture);
    _from = from;
    _to = to;
    PaintChanged();
}

void Image::SetFillAmount(float share) {
    share = std::clamp(share, 0.f, 1.f);
    if (std::exchange(_fill, share) != share)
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
        painter.Icon({inner.X + std::cos(angle) * reach, inner.Y + std::sin(angle) * reach, inner.Width, inner.Height}, _icon,
                     {faint, faint}, false);
    }
}

void Image::PaintPicture(Painter& painter, const Rect& inner) {
    if (!_texture)
        _texture = TextureOf(_picture);
    if (!_texture)
        return PaintChanged();  // it may still be on its way to the device
    Vec2 zoom = Vec2(inner.Width, inner.Height) / Vec2(_texture->Width(), _texture->Height());
    Vec2 half = zoom / std::max({zoom.x, zoom.y, 1e-6f}) / 2.f;
    painter.Image(inner, *_texture, CurrentInk().Top, 0.5f - half, 0.5f + half);
}

Vec2 Image::PictureSize() {
    std::optional<Picture> picture = PictureSource && !_picture.empty() ? PictureSource(_picture) : std::nullopt;
    return picture ? Vec2(picture->Width, picture->Height) : Vec2(0, 0);
}

void Image::LimitToFill(Painter& painter) const {
    const Rect inner = Inner(Place());
    if (_fillsRound && _fill > 0)
        painter.Sweep = _fill;
    else if (_fill < 1)
        painter.Clip = Overlap(painter.Clip, painter.Covered({inner.X, inner.Y, inner.Width * _fill, inner.Height}));
}

void Image::PaintFrame(Painter& painter) {
    const Brush before = painter;
    LimitToFill(painter);
    Widget::PaintFrame(painter);
    static_cast<Brush&>(painter) = before;
}

void Image::PaintContent(Painter& painter) {
    Rect inner = Inner(Place());
    const Brush before = painter;
    LimitToFill(painter);
    if (_glowWidth > 0 && !_texture && !_icon.empty())
        PaintGlow(painter, inner);
    if (!_picture.empty())
        PaintPicture(painter, inner);
    else if (_texture)
        painter.Image(inner, *_texture, CurrentInk().Top, _from, _to);
    else if (!_icon.empty())
        painter.Icon(inner, _icon, CurrentInk());
    static_cast<Brush&>(painter) = before;
}
