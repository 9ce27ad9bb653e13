#include "engine/render/Numbers.h"
#include <charconv>

bool Numbers::Parse(std::string_view text, Numbers& numbers) {
    Numbers read;
    const char *at = text.data(), *end = at + text.size();
    while (true) {
        while (at < end && (*at == ' ' || *at == '\n' || *at == '\t'))
            at++;
        if (at == end)
            break;
        if (read.Count == MOST)
            return false;
        auto [next, error] = std::from_chars(at, end, read.Values[size_t(read.Count)]);
        if (error != std::errc() || (next < end && *next != ' ' && *next != '\n' && *next != '\t') ||
            !IsTemplateNumber(read.Values[size_t(read.Count)]))
            return false;
        read.Count++;
        at = next;
    }
    numbers = read;
    return true;
}

Numbers ReadNumbers(const Element& element, std::string_view attribute, int least, int most) {
    Numbers numbers;
    const std::string* text = element.Find(attribute);
    if (text && (!Numbers::Parse(*text, numbers) || numbers.Count < least || numbers.Count > most)) {
        std::string count = least == most ? std::to_string(least) : std::to_string(least) + " to " + std::to_string(most);
        element.Fail(std::string(attribute) + "=\"" + *text + "\" should be " + count + (most == 1 ? " number" : " numbers"));
    }
    return numbers;
}

float ReadNumber(const Element& element, std::string_view attribute, float otherwise) {
    Numbers numbers = ReadNumbers(element, attribute);
    return numbers.Count ? numbers[0] : otherwise;
}

bool ReadYes(const Element& element, std::string_view attribute) {
    std::string_view text = element.Get(attribute, "no");
    if (text != "yes" && text != "no")
        element.Fail(std::string(attribute) + "=\"" + std::string(text) + "\" should be yes or no");
    return text == "yes";
}
