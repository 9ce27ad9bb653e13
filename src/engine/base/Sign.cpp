/*
 * Decodes UTF-8 and sorts signs into letters, spaces and hidden ones by the Unicode categories
 * that HarfBuzz reports. Next is the one decoder: HasHidden and Trimmed walk a text with it, and
 * broken bytes reach the other checks as question marks.
 */
#include "engine/base/Sign.h"
#include <algorithm>
#include <cstdint>
#include <harfbuzz/hb.h>
#include <utility>

namespace Sign {

// Needs at to be below the text's size, and moves it by at least one byte, so loops over a text
// end.
char32_t Next(std::string_view text, size_t& at) {
    uint8_t first = uint8_t(text[at++]);
    if (first < 0x80)
        return first;
    int more = first >= 0xF8 ? 0 : first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC0 ? 1 : 0;
    // Keeps the payload bits of the first byte; each further byte adds six. E2 82 AC gives 2, then
    // 0x82, then 0x20AC.
    char32_t sign = first & (0x3F >> more);
    for (int i = 0; i < more; i++) {
        // The byte that doesn't fit isn't consumed and is read as a sign of its own: C3 41 gives a
        // question mark, then A.
        if (at >= text.size() || !Continues(text[at]))
            return '?';
        sign = sign << 6 | (uint8_t(text[at++]) & 0x3F);
    }
    // The first limit lies above every sign, which rejects a first byte that can't begin one. The
    // others reject forms longer than needed, such as C0 80 for zero.
    constexpr char32_t LEAST[] = {0x110000, 0x80, 0x800, 0x10000};
    const bool isSurrogate = sign >= 0xD800 && sign < 0xE000;
    return sign >= LEAST[more] && sign < 0x110000 && !isSurrogate ? sign : U'?';
}

size_t Count(std::string_view text) { return text.size() - size_t(std::ranges::count_if(text, Continues)); }

static hb_unicode_general_category_t Category(char32_t sign) {
    return hb_unicode_general_category(hb_unicode_funcs_get_default(), sign);
}

bool IsLetterOrDigit(char32_t sign) {
    // Must come first, since some signs drawn as nothing, such as 0x3164, have the category of a
    // letter.
    if (IsHidden(sign))
        return false;
    switch (Category(sign)) {
    case HB_UNICODE_GENERAL_CATEGORY_UPPERCASE_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_LOWERCASE_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_TITLECASE_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_MODIFIER_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_OTHER_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_DECIMAL_NUMBER: return true;
    default: return false;
    }
}

bool IsSpace(char32_t sign) {
    switch (Category(sign)) {
    case HB_UNICODE_GENERAL_CATEGORY_SPACE_SEPARATOR:
    case HB_UNICODE_GENERAL_CATEGORY_LINE_SEPARATOR:
    case HB_UNICODE_GENERAL_CATEGORY_PARAGRAPH_SEPARATOR: return true;
    // Tabs and line breaks are controls by category, so they are named here.
    default: return (sign >= '\t' && sign <= '\r') || sign == 0x85;
    }
}

bool IsHidden(char32_t sign) {
    switch (Category(sign)) {
    case HB_UNICODE_GENERAL_CATEGORY_CONTROL:
    case HB_UNICODE_GENERAL_CATEGORY_FORMAT:
    case HB_UNICODE_GENERAL_CATEGORY_LINE_SEPARATOR:
    case HB_UNICODE_GENERAL_CATEGORY_PARAGRAPH_SEPARATOR: return true;
    default: break;
    }
    // Empty ones that Unicode counts as letters, accents or symbols.
    static constexpr std::pair<char32_t, char32_t> EMPTY[] = {
        {0x34F, 0x34F},   {0x115F, 0x1160}, {0x17B4, 0x17B5}, {0x180B, 0x180F}, {0x2065, 0x2065},  {0x2800, 0x2800},
        {0x3164, 0x3164}, {0xFE00, 0xFE0F}, {0xFFA0, 0xFFA0}, {0xFFF0, 0xFFF8}, {0xE0000, 0xE0FFF}};
    return std::ranges::any_of(EMPTY, [&](const auto& range) { return sign >= range.first && sign <= range.second; });
}

bool HasHidden(std::string_view text) {
    const char32_t NON_JOINER = 0x200C, JOINER = 0x200D, AS_EMOJI = 0xFE0F;
    bool isInWord = false;
    for (size_t at = 0; at < text.size();) {
        const char32_t sign = Next(text, at);
        const bool joins = sign == NON_JOINER || sign == JOINER || sign == AS_EMOJI;
        if (joins ? !isInWord : IsHidden(sign))
            return true;
        // A joiner counts as part of the word too, so several may follow one another. After a
        // space or at the start, one is reported.
        isInWord = !IsSpace(sign);
    }
    return false;
}

bool IsBlank(std::string_view text) { return Trimmed(text).empty(); }

std::string_view Trimmed(std::string_view text) {
    // With nothing but spaces both stay at the end, giving an empty result. For "  a b " they
    // become 2 and 5, which leaves "a b".
    size_t from = text.size(), to = text.size();
    for (size_t at = 0; at < text.size();)
        if (size_t begin = at; !IsSpace(Next(text, at))) {
            from = std::min(from, begin);
            to = at;
        }
    return text.substr(from, to - from);
}

}  // namespace Sign
