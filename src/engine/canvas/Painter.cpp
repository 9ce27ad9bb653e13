#include "engine/canvas/Painter.h"
#include "engine/canvas/Font.h"
#include "engine/canvas/GlyphSheet.h"
#include "engine/canvas/Pictures.h"
#include "engine/canvas/RichText.h"
#include "engine/render/Gl.h"
#include <algorithm>
#include <cmath>
#include <cstring>

Rect Overlap(const Rect& a, const Rect& b) {
    float left = std::max(a.X, b.X), top = std::max(a.Y, b.Y);
    return {left, top, std::max(0.f, std::min(a.X + a.Width, b.X + b.Width) - left),
            std::max(0.f, std::min(a.Y + a.Height, b.Y + b.Height) - top)};
}

Rect Around(const Rect& a, const Rect& b) {
    float left = std::min(a.X, b.X), top = std::min(a.Y, b.Y);
    return {left, top, std::max(a.X + a.Width, b.X + b.Width) - left, std::max(a.Y + a.Height, b.Y + b.Height) - top};
}

Vec2 Placing::Back(Vec2 p) const {
    float size = Axis.x * Axis.x + Axis.y * Axis.y;
    if (size < 1e-12f)
        return {1e9f, 1e9f};
    p -= Move;
    return {(Axis.x * p.x + Axis.y * p.y) / size, (Axis.x * p.y - Axis.y * p.x) / size};
}

Placing Placing::Around(Vec2 middle, float scale, float degrees, Vec2 move) const {
    float angle = glm::radians(degrees);
    Vec2 own = Vec2(std::cos(angle), std::sin(angle)) * scale;
    Placing out;
    out.Axis = {Axis.x * own.x - Axis.y * own.y, Axis.x * own.y + Axis.y * own.x};
    Placing turned{out.Axis, {0, 0}};
    out.Move = (*this)(middle + move) - turned(middle);
    return out;
}

static uint32_t Packed(const Color& color) {
    auto byte = [](float part) { return uint32_t(ToInt(std::clamp(part, 0.f, 1.f) * 255 + 0.5f)); };
    return byte(color.r) | byte(color.g) << 8 | byte(color.b) << 16 | byte(color.a) << 24;
}

void Strokes::Append(const Strokes& more) {
    for (const Batch& batch : more._batches)
        _batches.push_back({batch.Texture, _quads.size() + batch.First, batch.Count});
    _quads.insert(_quads.end(), more._quads.begin(), more._quads.end());
}

void Painter::Begin(float pixelsPerUnit, int width, int height) {
    _quads.clear();
    _batches.clear();
    _hidesScreen = false;
    _pixelsPerUnit = pixelsPerUnit;
    _screen = {0, 0, float(width), float(height)};
    static_cast<Brush&>(*this) = {.Place = {{pixelsPerUnit, 0}, {0, 0}},
                                  .Clip = _screen,
                                  .Sheet = GlyphSheet::Shared().Generation() + Pictures::Generation()};
}

bool Painter::Finish(Strokes& into) {
    static uint64_t versions = 0;
    for (Quad& quad : _quads)
        quad.Center = quad.Center * Stretch + StretchShift;
    if (_batches != into._batches ||
        (!_quads.empty() && std::memcmp(_quads.data(), into._quads.data(), _quads.size() * sizeof(Quad)))) {
        into._quads = _quads;
        into._batches = _batches;
        into._version = ++versions;
        into._most = std::max(into._most, _quads.size());
    }
    _quads.clear();
    _batches.clear();
    return std::exchange(_hidesScreen, false);
}

Rect Painter::Covered(const Rect& rect) const {
    Vec2 from = Place({rect.X, rect.Y}) * Stretch + StretchShift,
         to = Place({rect.X + rect.Width, rect.Y + rect.Height}) * Stretch + StretchShift;
    for (int axis = 0; axis < 2; axis++)
        if (Stretch[axis] < 0)
            std::swap(from[axis], to[axis]);
    return {from.x, from.y, to.x - from.x, to.y - from.y};
}

/// Whether nothing shows through it or beside it, if its colours are opaque.
bool Painter::FillsScreen(const Quad& quad) const {
    const Vec2 from = glm::round(quad.Center - quad.Half), to = glm::round(quad.Center + quad.Half);
    if (from.x > 0 || from.y > 0 || to.x < _screen.Width || to.y < _screen.Height)
        return false;
    const bool isUnclipped =
        Clip.X < 0.5f && Clip.Y < 0.5f && Clip.Width > _screen.Width - 0.5f && Clip.Height > _screen.Height - 0.5f;
    return isUnclipped && quad.Axis.y == 0 && Stretch == Vec2(1, 1) && StretchShift == Vec2(0, 0) && Alpha >= 1 &&
           Mask.Width <= 0 && Dissolve <= 0 && Sweep >= 1 && !Adds;
}

Quad& Painter::Add(uint32_t kind, const GlTexture* texture) {
    if (_batches.empty() || (texture && _batches.back().Texture && _batches.back().Texture != texture))
        _batches.push_back({texture, _quads.size(), 0});
    else if (texture)
        _batches.back().Texture = texture;
    _batches.back().Count++;
    Quad& quad = _quads.emplace_back();
    quad.Kind = kind;
    quad.Clip = {Clip.X, Clip.Y, Clip.X + Clip.Width, Clip.Y + Clip.Height};
    quad.Scale = Place.Scale();
    quad.Axis = quad.Scale > 0 ? Place.Axis / quad.Scale : Vec2(1, 0);
    quad.Alpha = Alpha;
    quad.Grey = Grey;
    quad.Mask = {Mask.Center(), Mask.Width / 2, Mask.Height / 2};
    quad.MaskCorner = MaskCorner;
    quad.Dissolve = Dissolve;
    quad.Shine = Shine;
    quad.Boost = Boost.a > 0 ? Packed(Boost) : 0;
    quad.Stretch = Stretch;
    quad.Sweep = Sweep;
    quad.Hides = Adds ? 0 : 1;
    quad.Reach = quad.Rim = 0;
    quad.Look = 0;
    quad.Top = quad.Low = 0;
    return quad;
}

void Painter::Frame(const Rect& rect, const FrameLook& look, const Ink* fill) {
    if (!look || rect.Width <= 0 || rect.Height <= 0)
        return;
    Quad& quad = Add(Quad::FRAME);
    quad.Center = Place(rect.Center());
    quad.Half = Vec2(rect.Width, rect.Height) * quad.Scale * 0.5f;
    if (!Moving && quad.Axis.y == 0) {  // on whole pixels every rim looks the same
        Vec2 size = glm::max(glm::round(quad.Half * 2.f), 1.f);
        quad.Half = size * 0.5f;
        quad.Center = glm::round(quad.Center - quad.Half) + quad.Half;
    }
    quad.Look = uint32_t(look.Row);
    quad.Reach = look.Reach * quad.Scale;
    quad.Rim = look.Rim * quad.Scale;
    if (fill) {
        quad.Top = Packed(fill->Top);
        quad.Low = Packed(fill->Low);
    }
    if (look.Corner == 0 && (fill ? std::min(fill->Top.a, fill->Low.a) >= 1 : look.IsOpaque))
        _hidesScreen |= FillsScreen(quad);
    if (look.Studs <= 0)
        return;
    Vec2 out = Vec2(rect.Width, rect.Height) * 0.5f - look.StudInset;
    for (Vec2 corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(-1, 1), Vec2(1, 1)}) {
        Quad& stud = Add(Quad::STUD);
        stud.Center = Place(rect.Center() + corner * out);
        stud.Half = Vec2(look.Studs * stud.Scale);
        stud.Look = uint32_t(look.Row);
        stud.Reach = 3 * stud.Scale;
    }
}

static void SetCell(Quad& quad, const GlyphSheet::Cell& cell) {
    quad.From[0] = cell.X;
    quad.From[1] = cell.Y;
    quad.To[0] = uint16_t(cell.X + cell.Width);
    quad.To[1] = uint16_t(cell.Y + cell.Height);
}

void Painter::Icon(const Rect& rect, std::string_view name, const Ink& ink, bool withShadow) {
    float size = std::min(rect.Width, rect.Height), scale = Moving ? _pixelsPerUnit : Place.Scale();
    const GlyphSheet::Cell* found = size > 0 ? GlyphSheet::Shared().Icon(name, ToInt(std::round(size * scale))) : nullptr;
    if (!found)
        return;
    const float SHADOW_DROP = 3;
    const GlyphSheet::Cell cell = *found;
    for (bool shadow : {true, false}) {
        if (shadow && !withShadow)
            continue;
        Quad& quad = Add(Quad::GLYPH);
        quad.Center = Place(rect.Center() + Vec2(0, shadow ? SHADOW_DROP : 0));
        quad.Half = Vec2(size * quad.Scale * 0.5f);
        if (!Moving && quad.Axis.y == 0) {  // pixel on pixel
            quad.Half = Vec2(cell.Width, cell.Height) * 0.5f;
            quad.Center = glm::round(quad.Center - quad.Half) + quad.Half;
        }
        SetCell(quad, cell);
        quad.Top = shadow ? Packed({0, 0, 0, 0.6f * ink.Top.a}) : Packed(ink.Top);
        quad.Low = shadow ? quad.Top : Packed(ink.Low);
    }
}

void Painter::Image(const Rect& rect, const GlTexture& texture, const Color& tint, Vec2 from, Vec2 to, bool isOpaque) {
    Quad& quad = Add(Quad::PICTURE, &texture);
    quad.Center = Place(rect.Center());
    quad.Half = Vec2(rect.Width, rect.Height) * quad.Scale * 0.5f;
    auto part = [](float share) { return uint16_t(ToInt(std::clamp(share, 0.f, 1.f) * 65535)); };
    quad.From[0] = part(from.x), quad.From[1] = part(from.y);
    quad.To[0] = part(to.x), quad.To[1] = part(to.y);
    quad.Top = quad.Low = Packed(tint);
    if (isOpaque && tint.a >= 1)
        _hidesScreen |= FillsScreen(quad);
}

void Painter::Line(Vec2 from, Vec2 to, float thickness, const Color& color) {
    Quad& quad = Add(Quad::GLYPH);
    quad.Center = Place((from + to) * 0.5f);
    Vec2 way = to - from;
    float length = glm::length(way);
    if (length > 0)
        quad.Axis = {quad.Axis.x * way.x / length - quad.Axis.y * way.y / length,
                     quad.Axis.x * way.y / length + quad.Axis.y * way.x / length};
    quad.Half = Vec2(length, thickness) * quad.Scale * 0.5f;
    quad.From[0] = quad.From[1] = quad.To[0] = quad.To[1] = 0xFFFF;  // filled
    quad.Top = quad.Low = Packed(color);
}

void Painter::StretchAround(Vec2 middle, Vec2 stretch) {
    StretchShift += Place(middle) * (1.f - stretch) * Stretch;
    Stretch *= stretch;
}

void Painter::StretchPainted(Vec2 middle, Vec2 stretch) {
    const Vec2 from = Place(middle), across = Normalized(Place.Axis), down(-across.y, across.x);
    for (Quad& quad : _quads) {
        const Vec2 way = quad.Center - from;
        quad.Center = from + across * glm::dot(way, across) * stretch.x + down * glm::dot(way, down) * stretch.y;
        quad.Half *= glm::abs(stretch);
        for (int axis = 0; axis < 2; axis++)
            if (stretch[axis] < 0)
                std::swap(quad.From[axis], quad.To[axis]);
    }
    _hidesScreen = false;
}

static Color Tinted(const Color& color, const Color& tint) {
    return {color.r * tint.r, color.g * tint.g, color.b * tint.b, color.a * tint.a};
}

/// A letter's colours: what its tags say, or else those of its place between the first and the last letter of its line.
static Ink InkOf(const TextLayout& layout, const TextLayout::Line& line, const TextLayout::Glyph& glyph, const CornerInks& inks) {
    if (glyph.Mark->Color)
        return *glyph.Mark->Color;
    if (const TextType* material = glyph.Mark->Material)
        return material->IsTinted ? Ink{Tinted(material->Color.Top, inks.Left.Top), Tinted(material->Color.Low, inks.Left.Low)}
                                  : material->Color;
    float first = layout.Glyphs()[line.First].X, last = layout.Glyphs()[line.First + line.Count - 1].X;
    if (last <= first || inks.Left == inks.Right)
        return inks.Left;
    float share = (glyph.X - first) / (last - first);
    return {Mix(inks.Left.Top, inks.Right.Top, share), Mix(inks.Left.Low, inks.Right.Low, share)};
}

void Painter::Text(Vec2 corner, const TextLayout& layout, const TextType& type, const CornerInks& inks, float width,
                   float align) {
    float scale = Place.Scale(), raster = Moving ? _pixelsPerUnit : scale, stretch = raster > 0 ? scale / raster : 1;
    bool upright = !Moving && Place.Axis.y == 0;
    GlyphSheet& sheet = GlyphSheet::Shared();
    enum Pass { SHADOW, OUTLINE, FILL };
    for (Pass pass : {SHADOW, OUTLINE, FILL}) {
        for (const TextLayout::Line& line : layout.Lines()) {
            float left = corner.x + (width - line.Width) * align;
            for (size_t i = line.First; i < line.First + line.Count; i++) {
                const TextLayout::Glyph& glyph = layout.Glyphs()[i];
                const TextType& look = glyph.Mark->Material ? *glyph.Mark->Material : type;
                if ((pass == SHADOW && look.ShadowDrop <= 0) || (pass == OUTLINE && look.OutlineWidth <= 0))
                    continue;
                float outline = pass == FILL ? 0 : look.OutlineWidth * raster;
                Vec2 pen = Place({left + glyph.X, corner.y + glyph.Y + (pass == SHADOW ? look.ShadowDrop : 0)});
                int shift = 0;
                if (upright) {
                    float whole = std::floor(pen.x + 0.125f);
                    shift = std::clamp(ToInt((pen.x + 0.125f - whole) * 4), 0, 3);
                    pen = {whole, std::round(pen.y)};
                }
                const GlyphSheet::Cell& cell =
                    sheet.Glyph(*glyph.From, glyph.Id, glyph.Size * raster, outline, shift, glyph.Mark->Italic);
                if (!cell.Width || (cell.Colored && pass != FILL))
                    continue;
                Quad& quad = Add(cell.Colored ? Quad::EMOJI : Quad::GLYPH);
                Vec2 middle =
                    Vec2(float(cell.Left) + float(cell.Width) * 0.5f, float(cell.Height) * 0.5f - float(cell.Top)) * stretch;
                quad.Center =
                    pen + Vec2(quad.Axis.x * middle.x - quad.Axis.y * middle.y, quad.Axis.y * middle.x + quad.Axis.x * middle.y);
                quad.Half = Vec2(cell.Width, cell.Height) * 0.5f * stretch;
                SetCell(quad, cell);
                if (pass != FILL) {
                    quad.Top = quad.Low = Packed(pass == SHADOW ? look.Shadow : look.Outline);
                    continue;
                }
                const Ink own = InkOf(layout, line, glyph, inks);
                // The colours run over the height of the capitals, not of each letter.
                float size = glyph.Size * raster, top = (0.72f * size - float(cell.Top)) / (0.74f * size),
                      low = top + float(cell.Height) / (0.74f * size);
                quad.Top = Packed(Mix(own.Top, own.Low, std::clamp(top, 0.f, 1.f)));
                quad.Low = Packed(Mix(own.Top, own.Low, std::clamp(low, 0.f, 1.f)));
            }
        }
    }
    for (const TextLayout::Line& line : layout.Lines()) {
        float left = corner.x + (width - line.Width) * align;
        for (size_t i = line.First; i < line.First + line.Count;) {  // one stroke for neighbours of one kind
            const TextLayout::Glyph& first = layout.Glyphs()[i];
            size_t end = i + 1;
            while (end < line.First + line.Count && layout.Glyphs()[end].Mark == first.Mark)
                end++;
            float to = end < line.First + line.Count ? layout.Glyphs()[end].X : line.Width;
            const Color color = InkOf(layout, line, first, inks).Low;
            for (auto [wanted, height] : {std::pair(first.Mark->Underlined, 0.12f), std::pair(first.Mark->Struck, -0.26f)})
                if (wanted) {
                    float y = corner.y + line.Base + height * first.Size;
                    Line({left + first.X, y}, {left + to, y}, first.Size * 0.06f, color);
                }
            i = end;
        }
    }
}
