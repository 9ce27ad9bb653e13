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

static constexpr float ROUNDING = 0.5f;

/// Breaks the lines earlier if the last one is a word or two by themselves, and if that costs no further line.
static void EvenOut(TextLayout& broken, const std::vector<TextStretch>& stretches, const TextType& type, float width) {
    const float LEAST_SHARE = 0.3f;
    auto endsInScraps = [&] { return broken.Lines().size() > 1 && broken.Lines().back().Width < broken.Width() * LEAST_SHARE; };
    auto isIndented = [](const TextStretch& stretch) { return stretch.Mark.Indent > 0; };
    if (!endsInScraps() || std::ranges::any_of(stretches, isIndented))
        return;
    const size_t lines = broken.Lines().size();
    for (float share : {0.92f, 0.84f, 0.76f}) {
        if (broken.WidestWord() > width * share)
            break;
        broken.Set(stretches, type, width * share);
        if (broken.Lines().size() == lines && !endsInScraps())
            return;
    }
    broken.Set(stretches, type, width);
}

const TextLayout& Text::Broken(float width) {
    if (!_wraps && _brokenFor == 0 && _broken.Width() <= width + ROUNDING)
        return _broken;
    if (_brokenFor != width) {
        if (const TextType* type = Look().Type)
            _type = *type;
        _type.Size *= _share;
        _broken.Set(_stretches, _type, _wraps ? width : 0);
        const float widest = _wraps ? _broken.WidestWord() : _broken.Width();
        const bool fits = widest <= width + ROUNDING;
        if (width > 0 && !fits && Shrinks())
            Squeeze(width, width / widest);
        if (width > 0 && _wraps && Shrinks())
            EvenOut(_broken, _stretches, _type, width);
        _brokenFor = !_wraps && fits ? 0 : width;
    }
    return _broken;
}

/// Such a text would say something else without its last digits.
static bool IsNumber(const std::vector<TextStretch>& stretches) {
    size_t digits = 0, signs = 0;
    for (const TextStretch& stretch : stretches) {
        digits += size_t(std::ranges::count_if(stretch.Text, [](char sign) { return sign >= '0' && sign <= '9'; }));
        signs += stretch.Text.size();
    }
    return digits * 2 > signs;
}

void Text::Squeeze(float width, float share) {
    const float least = !_wraps && IsNumber(_stretches) ? 0 : std::min(Canvas::LEAST_TEXT, _type.Size);
    _type.Size = std::max(_type.Size * share, least);
    _broken.Set(_stretches, _type, _wraps ? width : 0);
    if (!_wraps && _broken.Width() > width + ROUNDING && _broken.Lines().size() == 1)
        EndInDots(width);
}

static std::vector<TextStretch> BeginningOf(const std::vector<TextStretch>& stretches, size_t signs) {
    std::vector<TextStretch> kept;
    for (const TextStretch& stretch : stretches) {
        size_t end = 0;
        for (; signs > 0 && end < stretch.Text.size(); signs--)
            Sign::Next(stretch.Text, end);
        kept.push_back({stretch.Text.substr(0, end), stretch.Mark});
    }
    std::string& last = kept.back().Text;
    last.erase(last.find_last_not_of(" .") + 1);
    last += "…";
    return kept;
}

void Text::EndInDots(float width) {
    auto keep = [&](size_t signs) {
        _kept = BeginningOf(_stretches, signs);
        _broken.Set(_kept, _type, 0);
    };
    size_t least = 0, most = Sign::Count(_text);
    while (least < most) {
        const size_t middle = (least + most + 1) / 2;
        keep(middle);
        _broken.Width() <= width ? least = middle : most = middle - 1;
    }
    keep(least);
}

Vec2 Text::MeasureContent(float width) {
    if (_text.empty())
        return {0, 0};
    // A name may be wider than the little picture that it belongs to, but no number than its frame.
    const TextLayout& broken = Broken(_wraps || IsNumber(_stretches) ? width : 0);
    return {broken.Width(), broken.Height()};
}

void Text::PaintContent(Painter& painter) {
    if (_text.empty())
        return;
    Rect inner = Inner(Place());
    const TextLayout& broken = Broken(inner.Width);
    if (const TextType* now = Look().Type) {  // a state may change the outline, not the letters
        _type.Outline = now->Outline;
        _type.Shadow = now->Shadow;
    }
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
