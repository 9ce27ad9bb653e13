#pragma once
#include "engine/canvas/StyleSheet.h"
#include <optional>

class Font;

/// How a stretch of a text differs from its type.
struct TextMark {
    float Size = 1;  // of the type's size
    std::optional<Ink> Color;
    bool Bold = false, Italic = false, Underlined = false, Struck = false;
    float Indent = 0;                    // of the line's width
    const TextType* Material = nullptr;  // whose size, colours, outline and shadow it takes
    std::string Link;

    bool operator==(const TextMark&) const = default;
};

struct TextStretch {
    std::string Text;
    TextMark Mark;
};

/// For what players wrote, inside a text with tags: every sign is shown as it is.
std::string Literal(std::string_view text);

/// Takes the tags out of a text: b, i, u, s, br, size=120%, color=#RRGGBB, color=yellow, link="...", style, indent, material.
/// Closing tags may cross: each kind has a stack of its own. What isn't a tag is text.
std::vector<TextStretch> ReadRichText(std::string_view text, const StyleSheet* styles);

/// A text broken into lines.
class TextLayout {
public:
    struct Glyph {
        const Font* From;
        uint32_t Id;
        float X, Y;  // pen, from the text's upper left corner; Y is the base line
        float Size;
        const TextMark* Mark;
    };
    struct Line {
        size_t First = 0, Count = 0;  // of the glyphs
        float Width = 0, Top = 0, Height = 0, Base = 0;
    };

    /// `width` 0 doesn't break lines.
    void Set(const std::vector<TextStretch>& stretches, const TextType& type, float width);
    const std::vector<Glyph>& Glyphs() const { return _glyphs; }
    const std::vector<Line>& Lines() const { return _lines; }
    float Width() const { return _width; }
    float Height() const { return _height; }
    float WidestWord() const { return _widestWord; }

private:
    struct Breaker;
    std::vector<Glyph> _glyphs;
    std::vector<Line> _lines;
    float _width = 0, _height = 0, _widestWord = 0;
};
