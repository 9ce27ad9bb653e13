#include "engine/canvas/GlyphSheet.h"
#include "engine/base/Log.h"
#include "engine/canvas/Font.h"
#include "engine/render/Gl.h"
#include <algorithm>
#include <cmath>

static std::function<std::vector<uint8_t>(std::string_view)>& IconSource() {
    static std::function<std::vector<uint8_t>(std::string_view)> source;
    return source;
}
void GlyphSheet::SetIconSource(std::function<std::vector<uint8_t>(std::string_view)> source) {
    IconSource() = std::move(source);
    Shared()._icons.clear();
}

GlyphSheet& GlyphSheet::Shared() {
    static GlyphSheet& sheet = *new GlyphSheet;  // never destroyed: its textures would outlive their context
    return sheet;
}

GlyphSheet::GlyphSheet()
    : _page{SIZE, 1}
    , _colorPage{COLOR_SIZE, 4} {}

void GlyphSheet::Page::Clear() {
    pixels.assign(size_t(size) * size_t(size) * size_t(bytes), 0);
    x = y = 1;
    rowHeight = 0;
    changedFrom = 0;
    changedTo = size;
}

/// Rows of cells with a free pixel between them.
bool GlyphSheet::Page::Place(int width, int height, uint16_t& atX, uint16_t& atY) {
    if (x + width + 1 > size) {
        x = 1;
        y += rowHeight + 1;
        rowHeight = 0;
    }
    if (y + height + 1 > size || width + 2 > size)
        return false;
    atX = uint16_t(x);
    atY = uint16_t(y);
    x += width + 1;
    rowHeight = std::max(rowHeight, height);
    return true;
}

void GlyphSheet::Page::Write(int toX, int toY, int width, int height, const uint8_t* from) {
    pixels.resize(size_t(size) * size_t(size) * size_t(bytes));  // the first time: many screens have no emoji
    for (int row = 0; row < height; row++)
        std::copy_n(from + size_t(row) * size_t(width) * size_t(bytes), size_t(width) * size_t(bytes),
                    &pixels[(size_t(toY + row) * size_t(size) + size_t(toX)) * size_t(bytes)]);
    changedFrom = std::min(changedFrom, toY);
    changedTo = std::max(changedTo, toY + height);
}

void GlyphSheet::Page::Bind(int unit) {
    if (pixels.empty())
        return;
    if (!texture) {
        texture = std::make_unique<GlTexture>(size, size, bytes == 1 ? GlTexture::Format::Alpha : GlTexture::Format::Color);
        changedFrom = 0;
        changedTo = size;
    }
    if (changedFrom < changedTo)
        texture->Fill(0, changedFrom, size, changedTo - changedFrom, &pixels[size_t(changedFrom) * size_t(size) * size_t(bytes)]);
    changedFrom = 1 << 30;
    changedTo = 0;
    texture->Bind(unit);
}

void GlyphSheet::Bind(int unit, int colorUnit) {
    _page.Bind(unit);
    _colorPage.Bind(colorUnit);
}

GlyphSheet::Cell GlyphSheet::Add(int width, int height, const uint8_t* pixels, bool colored) {
    Cell cell;
    Page& page = colored ? _colorPage : _page;
    if (width <= 0 || height <= 0)
        return cell;
    if (!page.Place(width, height, cell.X, cell.Y)) {
        _page.Clear();
        _colorPage.Clear();
        _glyphs.clear();
        _icons.clear();
        _generation++;
        if (!page.Place(width, height, cell.X, cell.Y)) {
            Log::Error("A glyph of {0} by {1} pixels is too large to show", width, height);
            return cell;
        }
    }
    page.Write(cell.X, cell.Y, width, height, pixels);
    cell.Width = uint16_t(width);
    cell.Height = uint16_t(height);
    cell.Colored = colored;
    return cell;
}

const GlyphSheet::Cell& GlyphSheet::Glyph(const Font& font, uint32_t glyph, float pixels, float outline, int shift,
                                          bool slanted) {
    pixels = std::clamp(std::round(pixels * 4) / 4, 1.f, 400.f);
    outline = std::clamp(std::round(outline * 8) / 8, 0.f, 100.f);
    uint64_t key = uint64_t(glyph) | uint64_t(pixels * 4) << 20 | uint64_t(outline * 8) << 32 | uint64_t(shift) << 42 |
                   uint64_t(slanted) << 44 | uint64_t(font.Number()) << 45;
    if (auto found = _glyphs.find(key); found != _glyphs.end())
        return found->second;
    Font::Raster raster = font.Draw(glyph, pixels, outline, float(shift) / 4, slanted);
    bool colored = raster.Pixels.size() > size_t(raster.Width) * size_t(raster.Height);
    Cell cell = Add(raster.Width, raster.Height, raster.Pixels.data(), colored);
    cell.Left = int16_t(raster.Left);
    cell.Top = int16_t(raster.Top);
    return _glyphs[key] = cell;
}

const GlyphSheet::Cell* GlyphSheet::Icon(std::string_view name, int pixels) {
    const int SOURCE = 256;
    pixels = std::clamp(pixels, 1, 1024);
    std::string key = std::string(name) + " " + std::to_string(pixels);
    if (auto found = _icons.find(key); found != _icons.end())
        return found->second.Width ? &found->second : nullptr;
    std::vector<uint8_t> source = IconSource() ? IconSource()(name) : std::vector<uint8_t>();
    if (source.size() != size_t(SOURCE) * SOURCE) {
        Log::Error("There is no icon " + std::string(name));
        _icons[key] = {};
        return nullptr;
    }
    // Each pixel the mean of the area that it covers, edges by their share: icons are drawn finely.
    std::vector<uint8_t> small;
    small.reserve(size_t(pixels) * size_t(pixels));
    std::vector<float> row(size_t(pixels) * SOURCE);
    float step = float(SOURCE) / float(pixels);
    auto mean = [step](int i, auto&& at) {
        float from = float(i) * step, to = from + std::max(step, 1.f), sum = 0;
        if (step < 1) {  // larger than the source: between two pixels
            float middle = std::clamp((float(i) + 0.5f) * step - 0.5f, 0.f, float(SOURCE - 1)),
                  share = middle - std::floor(middle);
            return at(int(middle)) * (1 - share) + at(std::min(int(middle) + 1, SOURCE - 1)) * share;
        }
        for (int k = int(from); k < SOURCE && float(k) < to; k++)
            sum += at(k) * (std::min(to, float(k + 1)) - std::max(from, float(k)));
        return sum / (to - from);
    };
    for (int y = 0; y < SOURCE; y++)
        for (int x = 0; x < pixels; x++)
            row[size_t(y) * size_t(pixels) + size_t(x)] =
                mean(x, [&](int k) { return float(source[size_t(y) * SOURCE + size_t(k)]); });
    for (int y = 0; y < pixels; y++)
        for (int x = 0; x < pixels; x++)
            small.push_back(uint8_t(mean(y, [&](int k) { return row[size_t(k) * size_t(pixels) + size_t(x)]; }) + 0.5f));
    return &(_icons[key] = Add(pixels, pixels, small.data(), false));
}
