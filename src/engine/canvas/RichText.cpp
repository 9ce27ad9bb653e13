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

/// Puts stretches together while tags open and close.
class TagReader {
public:
    explicit TagReader(const StyleSheet* styles)
        : _styles(styles) {}

    std::vector<TextStretch> Stretches;

    void Add(std::string_view piece) {
        if (piece.empty())
            return;
        TextMark now = Mark();
        if (Stretches.empty() || Stretches.back().Mark != now)
            Stretches.push_back({{}, std::move(now)});
        Stretches.back().Text += piece;
    }

    /// `tag` is what stands between the brackets. False if that is no tag.
    bool Apply(std::string_view tag) {
        const bool closes = tag.starts_with('/');
        tag.remove_prefix(closes);
        const size_t equals = tag.find('=');
        const std::string_view name = tag.substr(0, equals),
                               value = equals == tag.npos ? std::string_view() : Unquoted(tag.substr(equals + 1));
        if (name == "br") {
            Add("\n");
            return true;
        }
        const std::pair<std::string_view, int*> SWITCHES[] = {{"b", &_bold}, {"i", &_italic}, {"u", &_under}, {"s", &_struck}};
        for (auto& [known, depth] : SWITCHES)
            if (name == known) {
                *depth = std::max(0, *depth + (closes ? -1 : 1));
                return true;
            }
        float share = 0;
        Ink ink;
        if (name == "size")
            return closes ? Pop(_sizes) : ReadShare(value, share) && Push(_sizes, share);
        if (name == "indent")
            return closes ? Pop(_indents) : ReadShare(value, share) && Push(_indents, share);
        if (name == "color" || name == "style")  // a text style here is a colour by its name
            return closes ? Pop(_colors) : ReadColor(value, _styles, ink) && Push(_colors, ink);
        if (name == "link")
            return closes ? Pop(_links) : Push(_links, std::string(value));
        if (name == "material")
            return closes ? Pop(_materials) : Push(_materials, _styles ? _styles->FindType(value) : nullptr);
        return false;
    }

private:
    template <class T> static bool Push(std::vector<T>& stack, T value) {
        const size_t DEEPEST = 64;
        if (stack.size() < DEEPEST)
            stack.push_back(std::move(value));
        return true;
    }
    template <class T> static bool Pop(std::vector<T>& stack) {
        if (!stack.empty())
            stack.pop_back();
        return true;
    }
    TextMark Mark() const {
        TextMark mark;
        if (!_sizes.empty())
            mark.Size = _sizes.back();
        if (!_indents.empty())
            mark.Indent = _indents.back();
        if (!_colors.empty())
            mark.Color = _colors.back();
        if (!_links.empty())
            mark.Link = _links.back();
        if (!_materials.empty())
            mark.Material = _materials.back();
        mark.Bold = _bold > 0, mark.Italic = _italic > 0, mark.Underlined = _under > 0, mark.Struck = _struck > 0;
        return mark;
    }

    const StyleSheet* _styles;
    std::vector<float> _sizes, _indents;
    std::vector<Ink> _colors;
    std::vector<std::string> _links;
    std::vector<const TextType*> _materials;
    int _bold = 0, _italic = 0, _under = 0, _struck = 0;
};

std::vector<TextStretch> ReadRichText(std::string_view text, const StyleSheet* styles) {
    TagReader reader(styles);
    while (!text.empty()) {
        const size_t open = text.find('<');
        if (open != text.npos && open > 0 && text[open - 1] == NO_TAG) {
            reader.Add(text.substr(0, open - 1));
            reader.Add("<");
            text.remove_prefix(open + 1);
            continue;
        }
        reader.Add(text.substr(0, open));
        if (open == text.npos)
            break;
        text.remove_prefix(open);
        const size_t close = text.find('>');
        if (close != text.npos && reader.Apply(text.substr(1, close - 1)))
            text.remove_prefix(close + 1);
        else {
            reader.Add("<");
            text.remove_prefix(1);
        }
    }
    return std::move(reader.Stretches);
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
    bool wordGoesLeft = false;

    struct Placed {
        size_t First;  // of the glyphs
        float Start, Width;
        bool GoesLeft;
    };
    std::vector<Placed> placed;  // the words of the line

    /// Words that are read from right to left follow one another so, too.
    void TurnRound() {
        for (size_t from = 0, to = 0; from < placed.size(); from = std::max(to, from + 1)) {
            for (to = from; to < placed.size() && placed[to].GoesLeft;)
                to++;
            for (size_t i = from; i < to; i++) {
                const float mirrored = placed[from].Start + placed[to - 1].Start + placed[to - 1].Width - placed[i].Width;
                const size_t end = i + 1 < placed.size() ? placed[i + 1].First : out._glyphs.size();
                for (size_t glyph = placed[i].First; glyph < end; glyph++)
                    out._glyphs[glyph].X += mirrored - 2 * placed[i].Start;
            }
        }
        placed.clear();
    }
    void EndLine() {
        TurnRound();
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
        placed.push_back({out._glyphs.size(), start, wordWidth, wordGoesLeft && (limit <= 0 || wordWidth <= limit)});
        for (size_t i = 0; i < word.size(); i++) {
            const float from = word[i].X, to = i + 1 < word.size() ? word[i + 1].X : wordWidth;
            if (limit > 0 && start + to > limit + 0.5f && wordWidth > limit && x > indent) {  // a word wider than the line
                NewLine();
                start = indent - from;
            }
            word[i].X += start;
            out._glyphs.push_back(word[i]);
            x = start + to;
        }
        out._widestWord = std::max(out._widestWord, indent + wordWidth);
        lineSize = std::max(lineSize, wordSize);
        spaceBefore = wordWidth = wordSize = 0;
        wordGoesLeft = false;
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

/// Hebrew, Arabic and their neighbours.
static bool GoesLeft(char32_t sign) {
    return (sign >= 0x590 && sign < 0x900) || (sign >= 0xFB1D && sign < 0xFE00) || (sign >= 0xFE70 && sign < 0xFEFD);
}

/// Chinese and Japanese have no spaces, and may break anywhere.
static bool IsWordOfItsOwn(char32_t sign) { return (sign >= 0x3041 && sign < 0xA000) || (sign >= 0x20000 && sign < 0x40000); }

/// Accents of their own, and what makes one emoji of several or keeps letters apart: they stay with the sign before them.
static bool JoinsLetters(char32_t sign) {
    return (sign >= 0x300 && sign < 0x370) || (sign >= 0xFE00 && sign < 0xFE10) || sign == 0x200C || sign == 0x200D;
}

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
        const Font* drawing = font;
        auto flush = [&](size_t to) {
            if (to > from)
                breaker.AddPiece(drawing, text.substr(from, to - from), stretch.Mark);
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
            } else if (IsWordOfItsOwn(sign)) {
                flush(start);
                breaker.EndWord();
                drawing = font ? &font->For(sign) : nullptr;
            } else if (font && !JoinsLetters(sign) && &font->For(sign) != drawing) {
                flush(start);
                drawing = &font->For(sign);
            }
            breaker.wordGoesLeft |= GoesLeft(sign);
        }
        flush(text.size());
    }
    breaker.EndWord();
    breaker.EndLine();
}
