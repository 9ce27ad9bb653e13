#include "engine/canvas/Image.h"
#include "engine/base/Time.h"
#include "engine/render/Gl.h"

FIELDS(Image)

static constexpr double SECONDS_OF_ARRIVAL = 0.2;

void Image::OnCloned(const Component& original) {
    Widget::OnCloned(original);
    auto& from = static_cast<const Image&>(original);
    _icon = from._icon;
    _picture = from._picture;
    _texture = from._texture;
    _from = from._from;
    _to = from._to;
    _ownStretch = from._ownStretch;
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
    _found.Part = nullptr;  // the sheet stays: the next picture is likely to lie in it too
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
    _found = {};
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

void Image::SetOwnStretch(Vec2 stretch) {
    if (std::exchange(_ownStretch, stretch) != stretch)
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

bool Image::FindPicture() {
    if (!_found.Part && !_picture.empty())
        _found = Pictures::Find({_picture});
    if (!_found.Sheet && !_picture.empty())
        Pictures::OnArrival().AddListenerOneShot(this, &Image::OnPictureArrived);
    return _found.Part != nullptr;
}

bool Image::Prepare() { return !FindPicture() || Pictures::Prepare(_found); }

Vec2 Image::PictureSize() { return FindPicture() ? Vec2(_found.Part->Size) : Vec2(0, 0); }

/// One that comes late fades in.
Color Image::TintOnArrival() {
    Color tint = CurrentInk().Top;
    if (std::exchange(_isLate, false))
        _arrival = Time::Unscaled();
    const double share = (Time::Unscaled() - _arrival) / SECONDS_OF_ARRIVAL;
    if (share < 1) {
        tint.a *= float(share);
        PaintChanged();
    }
    return tint;
}

void Image::PaintPicture(Painter& painter, const Rect& inner) {
    if (!Gl::IsStarted())
        return PaintChanged();  // until there is something to draw on
    if (!FindPicture() || !Pictures::Prepare(_found)) {
        _isLate = true;
        return Pictures::OnArrival().AddListenerOneShot(this, &Image::OnPictureArrived);
    }
    const PictureSheet::View view = _found.Sheet->Show(*_found.Part);
    const Vec2 zoom = Vec2(inner.Width, inner.Height) / PictureSize(), middle = (view.From + view.To) / 2.f,
               half = (view.To - middle) * zoom / std::max({zoom.x, zoom.y, 1e-6f});
    painter.Image(inner, *view.Texture, TintOnArrival(), middle - half, middle + half, _found.Part->IsOpaque);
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
    if (_ownStretch != Vec2(1, 1))
        painter.StretchPainted(Place().Center(), _ownStretch);
    static_cast<Brush&>(painter) = before;
}
