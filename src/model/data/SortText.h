#pragma once
#include <string>

/// What a name is sorted by: capitals stand among the small letters, as in a dictionary.
inline std::string SortText(std::string text) {
    for (char& letter : text)
        if (letter >= 'A' && letter <= 'Z')
            letter = char(letter - 'A' + 'a');
    return text;
}
