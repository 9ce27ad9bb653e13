/*
 * Splits text at blanks into views of the caller's characters, which must outlive them.
 */
#include "engine/base/Words.h"
#include <algorithm>

static const char* const BLANKS = " \t\r\n";

std::string_view NextWord(std::string_view& text) {
    // With only blanks left the search gives npos, which min cuts to the size.
    text.remove_prefix(std::min(text.find_first_not_of(BLANKS), text.size()));
    const std::string_view word = text.substr(0, text.find_first_of(BLANKS));
    text.remove_prefix(word.size());
    return word;
}

std::vector<std::string_view> Words(std::string_view text) {
    std::vector<std::string_view> words;
    for (std::string_view word; !(word = NextWord(text)).empty();)
        words.push_back(word);
    return words;
}
