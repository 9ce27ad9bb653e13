#pragma once
#include "engine/canvas/GlyphSheet.h"
#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// A glyph of a shaped word; lengths in parts of the font's size.
struct ShapedGlyph {
    uint32_t Id = 0;
    float Advance = 0, X = 0, Y = 0;
};

/// One font file, read by FreeType and shaped by HarfBuzz.
class Font {
public:
    /// Known by its file's name without the ending. Opened by file and never by the system's choice, so that pictures are the
    /// same everywhere.
    static const Font* Find(std::string_view name);
    static void Add(std::string_view name, std::string bytes);

    /// The font to draw this sign with: itself, or the one most like it that has the sign.
    const Font& For(char32_t sign) const;

    /// Kept: the same word costs nothing the second time.
    const std::vector<ShapedGlyph>& Shape(std::string_view word) const;
    float Ascent() const { return _ascent; }
    float Descent() const { return _descent; }
    int Number() const { return _number; }

    /// Draws a glyph for the sheet.
    struct Raster {
        int Left = 0, Top = 0, Width = 0, Height = 0;  // Top counts upwards from the base line
        std::vector<uint8_t> Pixels;                   // one byte a pixel, or four for emoji
    };
    Raster Draw(uint32_t glyph, float pixels, float outline, float shift, bool slanted) const;

    ~Font();

private:
    struct Faces;
    std::unique_ptr<Faces> _faces;
    float _ascent = 0, _descent = 0;
    int _number = 0;
};
