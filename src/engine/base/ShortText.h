#pragma once
#include <cstdint>
#include <cstring>
#include <string_view>

// Names and ids are short: a call into the library costs more than comparing or hashing them in place, a word at a time.

namespace ShortText {

template <class Word> Word WordAt(const char* at) {
    Word word;
    std::memcpy(&word, at, sizeof word);
    return word;
}

/// The last eight letters, or all of a shorter text.
inline uint64_t LastWord(std::string_view text) {
    const char* end = text.data() + text.size();
    if (text.size() >= 8)
        return WordAt<uint64_t>(end - 8);
    if (text.size() >= 4)
        return uint64_t(WordAt<uint32_t>(text.data())) << 32 | WordAt<uint32_t>(end - 4);
    return text.empty() ? 0 : uint64_t(uint8_t(text.front()) << 16 | uint8_t(text[text.size() / 2]) << 8 | uint8_t(text.back()));
}

[[gnu::always_inline]] inline bool Same(std::string_view a, std::string_view b) {
    if (a.size() != b.size() || LastWord(a) != LastWord(b))
        return false;
    for (size_t at = 0; at + 8 < a.size(); at += 8)
        if (WordAt<uint64_t>(&a[at]) != WordAt<uint64_t>(&b[at]))
            return false;
    return true;
}

/// For tables in memory only: it differs between kinds of processors.
inline uint64_t Hash(std::string_view text) {
    auto mixed = [](uint64_t value) {
        value *= 0x9E3779B97F4A7C15ull;
        return value ^ value >> 32;
    };
    uint64_t hash = text.size();
    for (size_t at = 0; at + 8 < text.size(); at += 8)
        hash = mixed(hash ^ WordAt<uint64_t>(&text[at]));
    return mixed(hash ^ LastWord(text));
}

}  // namespace ShortText
