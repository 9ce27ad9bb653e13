#pragma once
#include <string>

class Fight;

/// What a month brings to whoever plays little, much, or pays a little, in Markdown.
struct MonthTable {
    static std::string Write(Fight& fight, int days);
};
