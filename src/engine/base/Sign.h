#pragma once
#include <cstddef>
#include <string_view>

/// One letter, digit or other sign of a text, by its Unicode number.
namespace Sign {

/// The next one of a text in UTF-8; what isn't one counts as a question mark.
char32_t Next(std::string_view text, size_t& at);
/// Whether this byte of UTF-8 goes on with a sign that began before it.
inline bool Continues(char byte) { return (byte & 0xC0) == 0x80; }
size_t Count(std::string_view text);
/// Of any script.
bool IsLetterOrDigit(char32_t sign);
bool IsSpace(char32_t sign);
/// Controls, marks of direction, and whatever else is drawn as nothing, not even as a space within a line.
bool IsHidden(char32_t sign);
/// Joiners within a word don't count: emoji and some scripts need them.
bool HasHidden(std::string_view text);
/// Nothing but spaces, if anything.
bool IsBlank(std::string_view text);
/// Without the spaces at its ends.
std::string_view Trimmed(std::string_view text);

}  // namespace Sign
