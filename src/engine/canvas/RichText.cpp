#include "engine/canvas/RichText.h"
#include "engine/base/Sign.h"
#include "engine/canvas/Font.h"
#include <algorithm>
#include <charconv>
#include <cmath>

static std::string_view Unquoted(std::string_view text) {
    if (text.size() >= 2 && (text.front() == '"' || text.front() == '\'') && text.back() == text.front())
        return text.substr(1, text.size() - 2);
    return text;
}

static bool ReadShare(std::string_view text, float& share) {
    bool percent = !text.empty() && text.back() == '%';
    float number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size() - percent, number);
    if (error != std::errc() || end != text.data() + text.size() - percent || !percent || !std::isfinite(number))
        return false;
    share = std::clamp(number / 100, 0.f, 10.f);
    return true;
}

static bool ReadColor(std::string_view text, const StyleSheet* styles, Ink& ink) {
    static const std::pair<std::string_view, const char*> NAMES[] = {
        {"white", "#FFFFFF"},  {"black", "#000000"},  {"red", "#FF5A48"},    {"green", "#7BD46A"}, {"blue", "#6FB0F2"},
        {"yellow", "#FFD65A"}, {"orange", "#FFA64A"}, {"purple", "#C08AF2"}, {"grey", "#A9A3AE"},  {"gray", "#A9A3AE"}};
    Color color;
    if (!Color::Parse(text, color)) {
        auto known = std::find_if(std::begin(NAMES), std::end(NAMES), [&](auto& name) { return name.first == text; });
        if (known != std::end(NAMES))
            Color::Parse(known->second, color);
        else if (!styles || !styles->FindColor(text, color))
            return false;
    }
    ink = {color, color};
    return true;
}

static const char NO_TAG = '\x1B';  // before a "<" that begins none

std::string Literal(std::string_view text) {
    std::string out;
    for (char sign : text) {
        if (sign == '<')
            out += NO_TAG;
        out += sign;
    }
    return out;
}

std::vector<TextStretch> ReadRichText(std::string_view text, const StyleSheet* styles) {
    const size_t DEEPEST = 64;
    std::vector<TextStretch> out;
    std::vector<float> sizes, indents;
    std::vector<Ink> colors;
    std::vector<std::string> links;
    std::vector<const TextType*> materials;
    int bold = 0, italic = 0, under = 0, struck = 0;
    auto mark = [&] {
        TextMark now;
        now.Size = sizes.empty() ? 1 : sizes.back();
        now.Indent = indents.empty() ? 0 : indents.back();
        if (!colors.empty())
            now.Color = colors.back();
        now.Link = links.empty() ? "" : links.back();
        now.Material = materials.empty() ? nullptr : materials.back();
        now.Bold = bold > 0, now.Italic = italic > 0, now.Underlined = under > 0, now.Struck = struck > 0;
        return now;
    };
    auto add = [&](std::string_view piece) {
        if (piece.empty())
            return;
        TextMark now = mark();
        if (out.empty() || out.back().Mark != now)
            out.push_back({{}, std::move(now)});
        out.back().Text += piece;
    };
    auto push = [&](auto& stack, auto value) {
        if (stack.size() < DEEPEST)
            stack.push_back(std::move(value));
        return true;
    };
    auto pop = [](auto& stack) {
        if (!stack.empty())
            stack.pop_back();
        return true;
    };
    auto count = [&](int& depth, bool closing) {
        depth = std::max(0, depth + (closing ? -1 : 1));
        return true;
    };
    auto apply = [&](std::string_view name, std::string_view value, bool closing) {
        if (name == "b")
            return count(bold, closing);
        if (name == "i")
            return count(italic, closing);
        if (name == "u")
            return count(under, closing);
        if (name == "s")
            return count(struck, closing);
        if (name == "br") {
            add("\n");
            return true;
        }
        if (name == "size") {
            float share = 1;
            return closing ? pop(sizes) : ReadShare(value, share) && push(sizes, share);
        }
        if (name == "indent") {
            float share = 0;
            return closing ? pop(indents) : ReadShare(value, share) && push(indents, share);
        }
        if (name == "color" || name == "style") {  // a text style here is a colour by its name
            Ink ink;
            return closing ? pop(colors) : ReadColor(value, styles, ink) && push(colors, ink);
        }
        if (name == "link")
            return closing ? pop(links) : push(links, std::string(value));
        if (name == "material")
            return closing ? pop(materials) : push(materials, styles ? styles->FindType(value) : nullptr);
        return false;
    };
    while (!text.empty()) {
        size_t open = text.find('<');
        if (open != std::string_view::npos && open > 0 && text[open - 1] == NO_TAG) {
            add(text.substr(0, open - 1));
            add("<");
            text.remove_prefix(open + 1);
            continue;
        }
        add(text.substr(0, open));
        if (open == std::string_view::npos)
            break;
        text.remove_prefix(open);
        size_t close = text.find('>');
        std::string_view tag = close == std::string_view::npos ? std::string_view() : text.substr(1, close - 1);
        bool closing = !tag.empty() && tag[0] == '/';
        if (closing)
            tag.remove_prefix(1);
        size_t equals = tag.find('=');
        if (!tag.empty() &&
            apply(tag.substr(0, equals), equals == std::string_view::npos ? "" : Unquoted(tag.substr(equals + 1)), closing))
            text.remove_prefix(close + 1);
        else {
            add("<");
            text.remove_prefix(1);
        }
    }
    return out;
}

static const Font* FontOf(const TextType& type, bool bold) {
    const Font* font = Font::Find(type.Font);
    if (!bold)
        return font;
    std::string heavy = type.Font;
    if (size_t at = heavy.find("-500-"); at != std::string::npos)
        heavy.replace(at, 5, "-800-");
    const Font* found = Font::Find(heavy);
    return found ? found : font;
}

/// Puts words on lines.
struct TextLayout::Breaker {
    TextLayout& out;
    const TextType& type;
    float limit;
    float x = 0, indent = 0, spaceBefore = 0;
    float lineSize = 0;  // the largest letters on the line
    std::vector<Glyph> word;
    float wordWidth = 0, wordSize = 0;

    void EndLine() {
        Line& line = out._lines.back();
        line.Count = out._glyphs.size() - line.First;
        line.Width = x;
        float size = lineSize > 0 ? lineSize : type.Size;
        const Font* font = Font::Find(type.Font);
        line.Height = size * type.Line;
        line.Base = out._height + line.Height / 2 + (font ? size * (font->Ascent() - font->Descent()) / 2 * 0.96f : 0);
        line.Top = out._height;
        out._height += line.Height;
        out._width = std::max(out._width, x);
        for (size_t i = line.First; i < out._glyphs.size(); i++)
            out._glyphs[i].Y += line.Base;
    }
    void NewLine() {
        EndLine();
        out._lines.push_back({out._glyphs.size()});
        x = indent;
        spaceBefore = lineSize = 0;
    }
    void EndWord() {
        if (word.empty())
            return;
        if (limit > 0 && x > indent && x + spaceBefore + wordWidth > limit + 0.5f)
            NewLine();
        float start = x + (out._glyphs.size() > out._lines.back().First ? spaceBefore : 0);
        for (Glyph& glyph : word) {
            if (limit > 0 && start + glyph.X > limit && wordWidth > limit && x > indent) {  // a word wider than the line
                float done = glyph.X;
                NewLine();
                start = indent - done;
            }
            glyph.X += start;
            out._glyphs.push_back(glyph);
            x = std::max(x, glyph.X);
        }
        x = start + wordWidth;
        out._widestWord = std::max(out._widestWord, indent + wordWidth);
        lineSize = std::max(lineSize, wordSize);
        spaceBefore = wordWidth = wordSize = 0;
        word.clear();
    }
    /// A deeper one also counts in the middle of a line, as a column does.
    void Indent(float depth) {
        if (depth > indent)
            EndWord();
        if (depth > x) {
            x = depth;
            spaceBefore = 0;
        }
        indent = depth;
    }
    void AddPiece(const Font* font, std::string_view piece, const TextMark& mark) {
        if (!font)
            return;
        float size = type.Size * mark.Size;
        for (const ShapedGlyph& glyph : font->Shape(piece)) {
            word.push_back({font, glyph.Id, wordWidth + glyph.X * size, -glyph.Y * size, size, &mark});
            wordWidth += glyph.Advance * size;
        }
        wordSize = std::max(wordSize, size);
    }
    void AddSpace(const Font* font, const TextMark& mark) {
        EndWord();
        if (font)
            for (const ShapedGlyph& glyph : font->Shape(" "))
                spaceBefore += glyph.Advance * type.Size * mark.Size;
    }
};

void TextLayout::Set(const std::vector<TextStretch>& stretches, const TextType& type, float width) {
    _glyphs.clear();
    _lines.assign(1, {});
    _width = _height = _widestWord = 0;
    Breaker breaker{*this, type, width};
    for (const TextStretch& stretch : stretches) {
        const Font* font = FontOf(type, stretch.Mark.Bold);
        breaker.Indent(stretch.Mark.Indent * width);
        std::string_view text = stretch.Text;
        size_t from = 0;
        bool emoji = false;
        auto flush = [&](size_t to) {
            if (to > from)
                breaker.AddPiece(emoji ? Font::Emoji() : font, text.substr(from, to - from), stretch.Mark);
            from = to;
        };
        for (size_t at = 0; at < text.size();) {
            size_t start = at;
            char32_t sign = Sign::Next(text, at);
            if (sign == ' ' || sign == '\n' || sign == '\t') {
                flush(start);
                from = at;
                if (sign != '\n')
                    breaker.AddSpace(font, stretch.Mark);
                else {
                    breaker.EndWord();
                    breaker.NewLine();
                }
            } else if (sign == '_') {  // names have them in place of spaces
                flush(at);
                breaker.EndWord();
            } else if (bool now = Font::IsEmoji(sign) || (emoji && (sign == 0xFE0F || sign == 0x200D)); now != emoji) {
                flush(start);
                emoji = now;
            }
        }
        flush(text.size());
    }
    breaker.EndWord();
    breaker.EndLine();
}
