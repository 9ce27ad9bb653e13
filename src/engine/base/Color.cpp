/*
 * Reads and writes colours as hexadecimal text and mixes them. Parse fills a local array first and
 * hands it over only when every digit was good. Mix doesn't limit its share, so one outside 0 to 1
 * goes beyond the two colours.
 */
#include "engine/base/Color.h"
#include <algorithm>
#include <cstdio>

static int Digit(char c) {
    if (c >= '0' && c <= '9')
        return c - '0';
    // Makes a capital letter small: 'F', 0x46, becomes 'f', 0x66.
    c = char(c | 0x20);
    return c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
}

bool Color::Parse(std::string_view text, Color& color) {
    if (text.empty() || text[0] != '#')
        return false;
    text.remove_prefix(1);
    bool shortForm = text.size() == 3 || text.size() == 4;
    if (!shortForm && text.size() != 6 && text.size() != 8)
        return false;
    float parts[4] = {0, 0, 0, 1};
    size_t step = shortForm ? 1 : 2;
    for (size_t i = 0; i * step < text.size(); i++) {
        // With a step of 1 both are the same digit: the 8 of #F80 counts as 88, or 136 / 255.
        int high = Digit(text[i * step]), low = Digit(text[i * step + step - 1]);
        if (high < 0 || low < 0)
            return false;
        parts[i] = float(high * 16 + low) / 255;
    }
    color = {parts[0], parts[1], parts[2], parts[3]};
    return true;
}

std::string Color::ToText() const {
    auto byte = [](float part) { return int(std::clamp(part, 0.f, 1.f) * 255 + 0.5f); };
    char text[16];
    // Judged after rounding: an alpha of 0.999 gives 255 and is left out.
    if (byte(a) == 255)
        std::snprintf(text, sizeof text, "#%02X%02X%02X", byte(r), byte(g), byte(b));
    else
        std::snprintf(text, sizeof text, "#%02X%02X%02X%02X", byte(r), byte(g), byte(b), byte(a));
    return text;
}

Color Mix(const Color& from, const Color& to, float share) {
    auto part = [share](float a, float b) { return a + (b - a) * share; };
    return {part(from.r, to.r), part(from.g, to.g), part(from.b, to.b), part(from.a, to.a)};
}
