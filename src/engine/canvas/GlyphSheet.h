#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

class Font;
class GlTexture;

/// Glyphs and icons at the very size at which they are shown, all on one sheet, so that they can share their draw calls.
class GlyphSheet {
public:
    static constexpr int SIZE = 2048, COLOR_SIZE = 1024;

    struct Cell {
        uint16_t X = 0, Y = 0, Width = 0, Height = 0;
        int16_t Left = 0, Top = 0;  // from the pen to the cell's upper left corner; Top upwards
        bool Colored = false;
    };

    static GlyphSheet& Shared();

    /// `shift`: quarters of a pixel to the right.
    const Cell& Glyph(const Font& font, uint32_t glyph, float pixels, float outline, int shift, bool slanted);
    /// Nothing when there is no such icon.
    const Cell* Icon(std::string_view name, int pixels);
    /// Where icons come from: a grey picture of 256 by 256, or nothing.
    static void SetIconSource(std::function<std::vector<uint8_t>(std::string_view name)> source);

    /// Grows when the sheet was full and began anew: whoever keeps cells must ask again.
    int Generation() const { return _generation; }
    /// Sends what is new to the graphics card and binds both sheets.
    void Bind(int unit, int colorUnit);

private:
    struct Page {
        int size, bytes;
        int x = 1, y = 1, rowHeight = 0;
        std::vector<uint8_t> pixels;
        int changedFrom = 1 << 30, changedTo = 0;
        std::unique_ptr<GlTexture> texture;
        bool Place(int width, int height, uint16_t& atX, uint16_t& atY);
        void Write(int x, int y, int width, int height, const uint8_t* from);
        void Bind(int unit);
        void Clear();
    };
    GlyphSheet();
    Cell Add(int width, int height, const uint8_t* pixels, bool colored);

    Page _page, _colorPage;
    std::unordered_map<uint64_t, Cell> _glyphs;
    std::unordered_map<std::string, Cell> _icons;
    int _generation = 0;
};
