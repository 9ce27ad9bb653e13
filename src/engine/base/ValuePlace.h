#pragma once
#include <string>
#include <string_view>

/// Where in a record a value stands, as a chain on the stack: it costs next to nothing until somebody asks for its text.
struct ValuePlace {
    const ValuePlace* outer = nullptr;
    std::string_view member;  // or else a place in a list
    size_t index = 0;
    int depth = outer ? outer->depth + 1 : 0;

    /// Like "_payloads[1]._effect".
    std::string Text() const {
        std::string text = outer ? outer->Text() : "";
        if (member.data())
            return text.empty() ? std::string(member) : text + '.' + std::string(member);
        return outer ? text + '[' + std::to_string(index) + ']' : text;
    }
};
