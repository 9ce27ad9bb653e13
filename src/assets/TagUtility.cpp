/*
 * Compares and lowers tags byte by byte; just A to Z change, so the locale plays no part and other
 * bytes must match exactly.
 */
#include "assets/TagUtility.h"

static char Lower(char letter) { return letter >= 'A' && letter <= 'Z' ? char(letter - 'A' + 'a') : letter; }

bool TagUtility::MatchTag(std::string_view tag1, std::string_view tag2) {
    return std::ranges::equal(tag1, tag2, {}, Lower, Lower);
}

std::string TagUtility::Lowered(std::string_view tag) {
    std::string lowered(tag);
    std::ranges::transform(lowered, lowered.begin(), Lower);
    return lowered;
}
