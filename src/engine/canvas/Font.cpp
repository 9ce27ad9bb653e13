/*
 * Loads fonts, turns words into placed glyphs with HarfBuzz and glyphs into pixels with FreeType.
 * Add puts a font into one table under its name, where it stays, since others hold pointers to it.
 * For finds a font that can draw a sign, Shape gives glyph ids with lengths as shares of the font
 * size, and Draw rasters such an id at a size in pixels. Shape and Draw use the same FreeType
 * face, whose current size is shared state.
 */
#include "engine/canvas/Font.h"
#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include <algorithm>
#include <cmath>
#include <filesystem>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include <harfbuzz/hb-ft.h>
#include <map>
#include <ranges>
#include <unordered_map>

// Made at the first call and never released, so it is still there when the fonts in Known are
// destroyed at exit.
static FT_Library Library() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

struct Font::Faces {
    // FreeType reads from these bytes for as long as the face lives, so they must neither change
    // nor move.
    std::string name, bytes;
    FT_Face face = nullptr;
    hb_font_t* shaper = nullptr;
    bool colored = false;
    std::unordered_map<std::string, std::vector<ShapedGlyph>> shaped;
    std::unordered_map<char32_t, const Font*> others;  // that draw what it can't, and itself where it can
};

static constexpr std::string_view EMOJI = "noto/NotoColorEmoji.ttf";
/// For other scripts than those of the game's own fonts: Arabic, Hebrew and their neighbours, then Chinese, Japanese and Korean.
static constexpr std::string_view SYSTEM_FONTS[] = {"dejavu/DejaVuSans-Bold.ttf", "wqy/wqy-microhei.ttc", EMOJI};
/// From India to Cambodia each script has a font of its own, and begins with this sign.
static constexpr std::pair<char32_t, const char*> SOUTHERN_SCRIPTS[] = {
    {0x900, "Devanagari"}, {0x980, "Bengali"}, {0xA00, "Gurmukhi"}, {0xA80, "Gujarati"},  {0xB00, "Oriya"},
    {0xB80, "Tamil"},      {0xC00, "Telugu"},  {0xC80, "Kannada"},  {0xD00, "Malayalam"}, {0xD80, "Sinhala"},
    {0xE00, "Thai"},       {0xE80, "Lao"},     {0x1000, "Myanmar"}, {0x1780, "Khmer"},
};
static constexpr char32_t END_OF_SOUTHERN_SCRIPTS = 0x1800;
static const float SHAPING_SIZE = 1000;  // pixels at which lengths are taken, unhinted
static std::map<std::string, std::unique_ptr<Font>, std::less<>> Known;

Font::~Font() {
    if (!_faces)
        return;
    // The shaper goes first: it was made from the face without owning it.
    hb_font_destroy(_faces->shaper);
    FT_Done_Face(_faces->face);
}

const Font* Font::Find(std::string_view name) {
    auto found = Known.find(name);
    return found == Known.end() ? nullptr : found->second.get();
}

void Font::Add(std::string_view name, std::string bytes) {
    if (Find(name))
        return;  // styles and laid-out texts point at the one that is there
    auto font = std::make_unique<Font>();
    font->_faces = std::make_unique<Faces>();
    Faces& faces = *font->_faces;
    faces.name = name;
    faces.bytes = std::move(bytes);
    if (FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(faces.bytes.data()), FT_Long(faces.bytes.size()), 0,
                           &faces.face))
        throw std::runtime_error(std::string(name) + " is not a font");
    faces.colored = FT_HAS_COLOR(faces.face) && faces.face->num_fixed_sizes > 0;
    if (faces.colored)
        FT_Select_Size(faces.face, 0);
    else
        FT_Set_Char_Size(faces.face, 0, FT_F26Dot6(SHAPING_SIZE * 64), 72, 72);
    faces.shaper = hb_ft_font_create(faces.face, nullptr);
    hb_ft_font_set_load_flags(faces.shaper, FT_LOAD_NO_HINTING);
    // As shares of the font size: an ascender of 800 in an em of 1000 gives 0.8. The descender is
    // negative below the line and is turned positive.
    font->_ascent = float(faces.face->ascender) / float(std::max<int>(faces.face->units_per_EM, 1));
    font->_descent = -float(faces.face->descender) / float(std::max<int>(faces.face->units_per_EM, 1));
    static int count = 0;
    font->_number = count++;
    Known[std::string(name)] = std::move(font);
}

/// Large ones of the system, which few players need at once: each is read when somebody writes what it is for.
static const Font* FromSystem(std::string_view file) {
    const std::string path = "/usr/share/fonts/truetype/" + std::string(file);
    // Kept under its path from here, whose slash tells it from the game's own fonts in For. A
    // missing file gives nullptr.
    if (!Font::Find(file) && std::filesystem::exists(path))
        Font::Add(file, ReadFile(path));
    return Font::Find(file);
}

static const Font* ForSouthernScript(char32_t sign) {
    const char* script = nullptr;
    // The last script that begins at or before the sign wins: 0xE01 lies past the start of Thai
    // and before that of Lao, so it is Thai.
    for (auto& [first, name] : SOUTHERN_SCRIPTS)
        if (sign >= first && sign < END_OF_SOUTHERN_SCRIPTS)
            script = name;
    return script ? FromSystem(Format("noto/NotoSans{0}UI-Bold.ttf", script)) : nullptr;
}

static bool IsEmoji(char32_t sign) { return sign >= 0x1F000 || (sign >= 0x2600 && sign < 0x27C0) || sign == 0x2B50; }

/// The names tell family, script and weight: "cinzel-latin-800-normal".
static size_t Likeness(std::string_view a, std::string_view b) {
    // Counts equal characters from the front and from the back. Against the name above,
    // "cinzel-latin-700-normal" scores 13 + 9 = 22, and another family with the ending
    // "-latin-800-normal" 17, so the family outweighs the weight.
    const size_t family = size_t(std::ranges::mismatch(a, b).in1 - a.begin());
    std::string_view::const_reverse_iterator end = a.rbegin();
    return family + size_t(std::mismatch(end, a.rend(), b.rbegin(), b.rend()).first - end);
}

const Font& Font::For(char32_t sign) const {
    if (sign < 0x80)
        return *this;
    if (auto known = _faces->others.find(sign); known != _faces->others.end())
        return *known->second;
    const Font* found = nullptr;
    // The first font offered that has the sign stays, so the order of the calls is the order of
    // preference. Emoji try their own font even before this one.
    auto take = [&](const Font* font) {
        if (!found && font && FT_Get_Char_Index(font->_faces->face, sign))
            found = font;
    };
    if (IsEmoji(sign))
        take(FromSystem(EMOJI));
    take(this);
    std::vector<const Font*> others;
    for (auto& [name, font] : Known | std::views::reverse)  // of two that are as like, the bolder one
        if (name.find('/') == name.npos)
            others.push_back(font.get());
    std::ranges::stable_sort(others, std::greater(),
                             [&](const Font* font) { return Likeness(font->_faces->name, _faces->name); });
    for (const Font* font : others)
        take(font);
    take(ForSouthernScript(sign));
    // Tested before the call, since working out the argument would already read the file.
    for (std::string_view file : SYSTEM_FONTS)
        if (!found)
            take(FromSystem(file));
    // A sign that no font has is remembered too, with this font, so the search is not repeated.
    return *(_faces->others[sign] = found ? found : this);
}

// The reference lasts until the cache is emptied, which happens when a new word finds more than
// 20000 kept. Use or copy it before the next call.
const std::vector<ShapedGlyph>& Font::Shape(std::string_view word) const {
    const size_t MOST_KEPT = 20000;
    auto& kept = _faces->shaped;
    if (auto found = kept.find(std::string(word)); found != kept.end())
        return found->second;
    if (kept.size() > MOST_KEPT)
        kept.clear();
    // Draw leaves the face at its own size, so the size is set back and HarfBuzz told; otherwise
    // lengths would depend on what was drawn last.
    if (!_faces->colored) {
        FT_Set_Char_Size(_faces->face, 0, FT_F26Dot6(SHAPING_SIZE * 64), 72, 72);
        hb_ft_font_changed(_faces->shaper);
    }
    hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_add_utf8(buffer, word.data(), int(word.size()), 0, int(word.size()));
    hb_buffer_guess_segment_properties(buffer);
    // Figures of one height: without them the digits dance.
    hb_feature_t features[] = {{HB_TAG('l', 'n', 'u', 'm'), 1, 0, ~0u}, {HB_TAG('k', 'e', 'r', 'n'), 1, 0, ~0u}};
    hb_shape(_faces->shaper, buffer, features, 2);
    unsigned count = 0;
    hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
    // HarfBuzz counts in 64ths of a pixel here: an advance of 32000 at 1000 pixels is 32000 /
    // 64000 = 0.5 of the font size.
    float unit =
        _faces->colored ? 1 / (64 * float(std::max<int>(_faces->face->size->metrics.y_ppem, 1))) : 1 / (64 * SHAPING_SIZE);
    std::vector<ShapedGlyph> glyphs;
    // After shaping, codepoint holds the glyph's index in the font, which Draw takes as its id.
    for (unsigned i = 0; i < count; i++)
        glyphs.push_back({infos[i].codepoint, float(places[i].x_advance) * unit, float(places[i].x_offset) * unit,
                          float(places[i].y_offset) * unit});
    hb_buffer_destroy(buffer);
    return kept.emplace(word, std::move(glyphs)).first->second;
}

/// Emoji come as pictures of one size: each pixel the mean of those that it covers.
static Font::Raster ShrinkPicture(const FT_Bitmap& bitmap, float pixels) {
    Font::Raster raster;
    // Made 1.1 times the asked height: a picture 110 high at 20 pixels has scale 5 and becomes 22
    // high, with a Top of 18.
    float scale = float(bitmap.rows) / (pixels * 1.1f);
    raster.Width = std::max(1, int(float(bitmap.width) / scale));
    raster.Height = std::max(1, int(float(bitmap.rows) / scale));
    raster.Top = int(float(raster.Height) * 0.82f);
    for (int y = 0; y < raster.Height; y++)
        for (int x = 0; x < raster.Width; x++) {
            // At scale 5, column 3 covers source columns 15 to 19. At least one is covered even
            // when the picture is enlarged, so count is not 0.
            int left = int(float(x) * scale), right = std::max(left + 1, std::min(int(float(x + 1) * scale), int(bitmap.width)));
            int top = int(float(y) * scale), bottom = std::max(top + 1, std::min(int(float(y + 1) * scale), int(bitmap.rows)));
            int sums[4] = {}, count = (right - left) * (bottom - top);
            for (int v = top; v < bottom; v++)
                for (int u = left; u < right; u++)
                    for (int part = 0; part < 4; part++)
                        sums[part] += bitmap.buffer[v * bitmap.pitch + u * 4 + part];
            for (int part : {2, 1, 0, 3})  // comes as blue, green, red
                raster.Pixels.push_back(uint8_t(sums[part] / count));
        }
    return raster;
}

// An empty raster means that there is nothing to draw or that FreeType failed. Pictures have four
// bytes a pixel and ignore outline, shift and slant; other glyphs have one byte of coverage.
Font::Raster Font::Draw(uint32_t id, float pixels, float outline, float shift, bool slanted) const {
    FT_Face face = _faces->face;
    Raster raster;
    if (_faces->colored) {
        if (!FT_Load_Glyph(face, id, FT_LOAD_COLOR) && face->glyph->bitmap.pixel_mode == FT_PIXEL_MODE_BGRA &&
            face->glyph->bitmap.rows > 0)
            raster = ShrinkPicture(face->glyph->bitmap, pixels);
        return raster;
    }
    FT_Set_Char_Size(face, 0, FT_F26Dot6(pixels * 64), 72, 72);
    if (FT_Load_Glyph(face, id, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP))
        return raster;
    if (slanted) {
        // In 16.16 fixed point 0x3800 is 0.21875: a point 32 pixels up moves 7 to the right.
        FT_Matrix slant{0x10000, 0x3800, 0, 0x10000};
        FT_Outline_Transform(&face->glyph->outline, &slant);
    }
    FT_Glyph glyph;
    if (FT_Get_Glyph(face->glyph, &glyph))
        return raster;
    if (outline > 0) {
        FT_Stroker stroker;
        FT_Stroker_New(Library(), &stroker);
        FT_Stroker_Set(stroker, FT_Fixed(outline * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        // Takes the outer border, so the shape grows by the outline's width all round; the old
        // glyph is freed.
        FT_Glyph_StrokeBorder(&glyph, stroker, 0, 1);
        FT_Stroker_Done(stroker);
    }
    FT_Vector origin{FT_Pos(shift * 64), 0};
    // On success glyph is now the bitmap, on failure still the outline; FT_Done_Glyph below frees
    // either.
    if (!FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, &origin, 1)) {
        auto* picture = reinterpret_cast<FT_BitmapGlyph>(glyph);
        raster.Left = picture->left;
        raster.Top = picture->top;
        raster.Width = int(picture->bitmap.width);
        raster.Height = int(picture->bitmap.rows);
        // Row by row, as the pitch may be wider than the picture and Raster holds no padding.
        for (int y = 0; y < raster.Height; y++)
            raster.Pixels.insert(raster.Pixels.end(), picture->bitmap.buffer + y * picture->bitmap.pitch,
                                 picture->bitmap.buffer + y * picture->bitmap.pitch + raster.Width);
    }
    FT_Done_Glyph(glyph);
    return raster;
}
