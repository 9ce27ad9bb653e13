#pragma once
#include "engine/base/Math.h"
#include "engine/canvas/StyleSheet.h"
#include <string_view>
#include <vector>

class GlTexture;
class TextLayout;

/// A place on the canvas, from the upper left; y downwards. In canvas units.
struct Rect {
    float X = 0, Y = 0, Width = 0, Height = 0;

    bool operator==(const Rect&) const = default;
    bool Contains(Vec2 point) const { return point.x >= X && point.y >= Y && point.x < X + Width && point.y < Y + Height; }
    Vec2 Center() const { return {X + Width / 2, Y + Height / 2}; }
    Rect Inside(float left, float top, float right, float bottom) const {
        return {X + left, Y + top, Width - left - right, Height - top - bottom};
    }
};
Rect Overlap(const Rect& a, const Rect& b);
/// The smallest that holds both.
Rect Around(const Rect& a, const Rect& b);

/// The colours of a text's four corners.
struct CornerInks {
    Ink Left, Right;
    bool operator==(const CornerInks&) const = default;
};

/// What the graphics card gets of a frame, a glyph, an icon or a picture.
struct Quad {
    enum Kind : uint32_t { FRAME, GLYPH, EMOJI, PICTURE, STUD };

    Vec2 Center, Half;        // pixels, before turning
    Vec4 Clip;                // left, top, right, bottom
    Vec2 Axis;                // where its right side points
    uint16_t From[2], To[2];  // on the sheet
    uint32_t Top, Low;        // colours
    uint32_t Kind;
    uint32_t Look;  // a frame's row in the table
    float Scale, Alpha, Grey, Reach, Rim;
    Vec4 Mask;  // middle and half size of the shape that it is seen in; none without a size
    float MaskCorner, Dissolve, Shine;
    uint32_t Boost;
    Vec2 Stretch;  // along the screen's axes, after turning
    float Sweep;   // the share of it that is seen, round the clock
    float Hides;   // 1 covers what is behind it, 0 adds its light
};

/// Turns lengths on the canvas into pixels: scaled and turned evenly, then moved.
struct Placing {
    Vec2 Axis{1, 0}, Move{0, 0};

    bool operator==(const Placing&) const = default;
    Vec2 operator()(Vec2 p) const { return {Axis.x * p.x - Axis.y * p.y + Move.x, Axis.y * p.x + Axis.x * p.y + Move.y}; }
    Vec2 Back(Vec2 p) const;
    float Scale() const { return std::hypot(Axis.x, Axis.y); }
    /// First scaled, turned and moved about `middle`, then placed by this one.
    Placing Around(Vec2 middle, float scale, float degrees, Vec2 move) const;
};

/// What a widget hands down to all that is painted inside it.
struct Brush {
    Placing Place;
    Rect Clip, Mask;       // pixels
    float MaskCorner = 0;  // as a frame's, in pixels
    float Alpha = 1, Grey = 0, Dissolve = 0;
    float Shine = -1e6f;  // where the band of light crosses the screen's upper edge
    Color Boost{1, 1, 1, 0};
    float Sweep = 1;
    bool Adds = false;
    bool Moving = false;                     // texts keep their letters' size until it ends
    Vec2 Stretch{1, 1}, StretchShift{0, 0};  // of pixels, after placing
    int Sheet = 0;                           // the generation of glyphs and pictures

    bool operator==(const Brush&) const = default;
};

/// Quads, back to front.
class Strokes {
public:
    struct Batch {
        const GlTexture* Texture;  // of the pictures in it
        size_t First, Count;
        bool operator==(const Batch&) const = default;
    };

    const std::vector<Quad>& Quads() const { return _quads; }
    const std::vector<Batch>& Batches() const { return _batches; }
    /// The same number means the same quads.
    uint64_t Version() const { return _version; }
    /// The most quads that it has had.
    size_t Most() const { return _most; }
    void Append(const Strokes& more);

private:
    friend class Painter;
    std::vector<Quad> _quads;
    std::vector<Batch> _batches;
    uint64_t _version = 0;
    size_t _most = 0;
};

/// Turns what a widget shows into quads.
class Painter : public Brush {
public:
    void Begin(float pixelsPerUnit, int width, int height);
    /// Hands over what was painted since the last call. Answers whether that hides the whole screen.
    bool Finish(Strokes& into);

    /// The pixels that a place on the canvas covers, as far as it isn't turned.
    Rect Covered(const Rect& rect) const;

    void Frame(const Rect& rect, const FrameLook& look, const Ink* fill = nullptr);
    void Icon(const Rect& rect, std::string_view name, const Ink& ink, bool withShadow = true);
    void Image(const Rect& rect, const GlTexture& texture, const ::Color& tint, Vec2 from = {0, 0}, Vec2 to = {1, 1},
               bool isOpaque = false);
    void Text(Vec2 corner, const TextLayout& layout, const TextType& type, const CornerInks& inks, float width, float align);
    void Line(Vec2 from, Vec2 to, float thickness, const ::Color& color);
    /// Pulls what is painted from now on apart from that point of the canvas, each axis by itself.
    void StretchAround(Vec2 middle, Vec2 stretch);
    /// The same with what has been painted since the last `Finish`, but along the axes that it was turned to.
    void StretchPainted(Vec2 middle, Vec2 stretch);

private:
    Quad& Add(uint32_t kind, const GlTexture* texture = nullptr);
    bool FillsScreen(const Quad& quad) const;

    std::vector<Quad> _quads;
    std::vector<Strokes::Batch> _batches;
    Rect _screen;
    float _pixelsPerUnit = 1;
    bool _hidesScreen = false;
};
