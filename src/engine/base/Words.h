#pragma once
#include <string_view>
#include <vector>

/// The first word, which is taken off the text. Empty when there is none left.
std::string_view NextWord(std::string_view& text);
std::vector<std::string_view> Words(std::string_view text);
