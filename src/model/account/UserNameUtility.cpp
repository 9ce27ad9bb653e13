/*
 * Decides whether a player's name is allowed, and returns the first objection or nothing. Both the
 * name and the allowed symbols are split into whole signs first, so that length and membership are
 * judged by sign and not by byte.
 */
#include "model/account/UserNameUtility.h"
#include "engine/base/Format.h"
#include "engine/base/Sign.h"
#include "model/globals/GlobalsData.h"
#include <algorithm>

static std::u32string SignsOf(const std::string& text) {
    std::u32string signs;
    // Sign::Next moves the position on by itself, so the loop has no step of its own.
    for (size_t at = 0; at < text.size();)
        signs += Sign::Next(text, at);
    return signs;
}

std::optional<UserNameUtility::Objection> UserNameUtility::Check(const std::string& username, const GlobalsData& globals) {
    std::u32string name = SignsOf(username), symbols = SignsOf(globals._usernameAllowedSymbols);
    // Both limits are allowed lengths: with 3 and 16, names of 3 and 16 signs pass.
    if (int length = int(name.size()); length < globals._usernameMinLength || length > globals._usernameMaxLength)
        return Objection{"Username Length", Format("Username length must be between {0} and {1}", globals._usernameMinLength,
                                                   globals._usernameMaxLength)};
    if (Sign::IsBlank(username))
        return Objection{"Username Invalid", "Username must contain more than just spaces."};
    if (!std::ranges::all_of(name,
                             [&](char32_t sign) { return Sign::IsLetterOrDigit(sign) || symbols.find(sign) != symbols.npos; }))
        return Objection{"Username Invalid",
                         "Username can only contain letters, numbers, or (" + globals._usernameAllowedSymbols + ")."};
    return {};
}
