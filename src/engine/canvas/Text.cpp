#include "engine/canvas/Text.h"
#include "engine/base/Sign.h"
#include "engine/canvas/Canvas.h"

FIELDS(Text)

void Text::Set(std::string text, bool rich) {
    if (text == _text && rich == _rich)
        return;
    _text = std::move(text);
    _rich = rich;
    ReadStretches();
}

static void LeaveOut(std::string& text, std::string_view signs) {
    for (size_t from = 0, to = 0; from < signs.size(); from = to) {
        Sign::Next(signs, to);
        for (size_t at; (at = text.find(signs.substr(from, to - from))) != std::string::npos;)
            text.erase(at, to - from);
    }
}

void Text::ReadStretches() {
    _stretches = _rich ? ReadRichText(_text, Canvas::Styles()) : std::vector<TextStretch>{{_text, {}}};
    const TextType& own = Look().Type ? *Look().Type : _type;
    for (TextStretch& stretch : _stretches) {
        const TextType& type = stretch.Mark.Material ? *stretch.Mark.Material : own;
        stretch.Mark.Bold |= _bold;
        stretch.Mark.Size *= type.Size / std::max(own.Size, 1.f);
        LeaveOut(stretch.Text, type.Unseen);
    }
    _brokenFor = -1;
    LayoutChanged();
}

void Text::OnCloned(const Component& original) {
    Widget::OnCloned(original);
    auto& from = static_cast<const Text&>(original);
    _text = from._text;
    _stretches = from._stretches;
    _type = from._type;
    _align = from._align;
    _share = from._share;
    _gradient = from._gradient;
    _bold = from._bold;
    _rich = from._rich;
    _wraps = from._wraps;
}

void Text::SetSizeShare(float share) {
    _share = share;
    _brokenFor = -1;
    LayoutChanged();
}

void Text::SetBold(bool bold) {
    if (std::exchange(_bold, bold) != bold)
        ReadStretches();
}

void Text::SetGradient(const std::optional<CornerInks>& gradient) {
    if (std::exchange(_gradient, gradient) != gradient)
        PaintChanged();
}

const TextLayout& Text::Broken(float width) {
    if (!_wraps)
        width = 0;
    if (_brokenFor != width) {
        if (const TextType* type = Look().Type)
            _type = *type;
        _type.Size *= _share;
        _broken.Set(_stretches, _type, width);
        if (float word = _broken.WidestWord(); width > 0 && word > width + 0.5f && Shrinks())
            if (float size = _type.Size * width / word; size >= Canvas::LEAST_TEXT) {
                _type.Size = size;
                _broken.Set(_stretches, _type, width);
            }
        _brokenFor = width;
    }
    return _broken;
}

Vec2 Text::MeasureContent(float width) {
    if (_text.empty())
        return {0, 0};
    const TextLayout& broken = Broken(width);
    return {broken.Width(), broken.Height()};
}

void Text::PaintContent(Painter& painter) {
    if (_text.empty())
        return;
    Rect inner = Inner(Place());
    const TextLayout& broken = Broken(inner.Width);
    painter.Text({inner.X, inner.Y + (inner.Height - broken.Height()) / 2}, broken, _type, Inks(), inner.Width, _align);
}

std::string Text::LinkAt(Vec2 pixel) {
    Rect inner = Inner(Place());
    Broken(inner.Width);
    Vec2 at = Canvas::Screen().ToUnits(pixel) - Vec2(inner.X, inner.Y + (inner.Height - _broken.Height()) / 2);
    for (const TextLayout::Line& line : _broken.Lines()) {
        if (at.y < line.Top || at.y >= line.Top + line.Height)
            continue;
        float x = at.x - (inner.Width - line.Width) * _align;
        for (size_t i = line.First + line.Count; i-- > line.First;)
            if (x >= _broken.Glyphs()[i].X)
                return x <= line.Width ? _broken.Glyphs()[i].Mark->Link : "";
    }
    return {};
}

std::string Text::Description() const { return " \"" + _text + "\""; }
