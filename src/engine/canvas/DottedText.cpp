/*
 * Draws its text as one line: whole where it fits, otherwise the longest beginning that fits
 * together with its dots, found by halving the range of sign counts.
 */
#include "engine/canvas/DottedText.h"
#include "engine/base/Sign.h"
#include "engine/canvas/Painter.h"

FIELDS(DottedText)

std::vector<TextStretch> DottedText::Kept(size_t signs) const {
    std::vector<TextStretch> kept;
    for (const TextStretch& stretch : _stretches) {
        size_t end = 0;
        for (; signs > 0 && end < stretch.Text.size(); signs--)
            Sign::Next(stretch.Text, end);
        kept.push_back({stretch.Text.substr(0, end), stretch.Mark});
    }
    // The dots go to the last stretch, even an emptied one, and take its mark.
    kept.back().Text += "…";
    return kept;
}

void DottedText::PaintContent(Painter& painter) {
    const float ROUNDING = 0.5f;
    const Rect inner = Inner(Place());
    if (_text.empty() || Broken(0).Width() <= inner.Width + ROUNDING)
        return Text::PaintContent(painter);
    size_t least = 0, most = Sign::Count(_text);
    TextLayout line;
    while (least < most) {
        // Rounded up, or the search would never end: between 3 and 4 it must try 4, as a fitting 3
        // leaves the range as it was.
        const size_t middle = (least + most + 1) / 2;
        const std::vector<TextStretch> kept = Kept(middle);
        line.Set(kept, _type, 0);
        line.Width() <= inner.Width ? least = middle : most = middle - 1;
    }
    const std::vector<TextStretch> kept = Kept(least);
    line.Set(kept, _type, 0);
    painter.Text({inner.X, inner.Y + (inner.Height - line.Height()) / 2}, line, _type, Inks(), inner.Width, _align);
}
