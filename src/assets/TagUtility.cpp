#include "assets/TagUtility.h"

static char Upper(char letter) { return letter >= 'a' && letter <= 'z' ? char(letter - 'a' + 'A') : letter; }

bool TagUtility::MatchTag(std::string_view tag1, std::string_view tag2) {
    return std::equal(tag1.begin(), tag1.end(), tag2.begin(), tag2.end(), [](char a, char b) { return Upper(a) == Upper(b); });
}
