#pragma once
#include "engine/base/Words.h"
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// A template that can't be used. The message begins with file and line.
struct TemplateError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

using Attributes = std::vector<std::pair<std::string, std::string>>;
/// The text of the one with this name, or nothing.
const std::string* FindIn(const Attributes& attributes, std::string_view name);
void SetIn(Attributes& attributes, std::string_view name, std::string value);

/// One element of a template, with all its places filled and every other template that it uses put in.
struct Element {
    std::string Tag;                 // the engine's: Box, Text, Node, Shape
    std::vector<std::string> Names;  // Tag, then the templates whose root it is, innermost first
    ::Attributes Attributes;
    std::vector<Element> Children;
    /// Where a style sheet knows states, such as pressed: the attributes in each of them.
    std::vector<std::pair<std::string, ::Attributes>> States;
    std::string File;
    int Line = 0;

    const std::string* Find(std::string_view attribute) const { return FindIn(Attributes, attribute); }
    /// The attribute's text, or `otherwise`.
    std::string_view Get(std::string_view attribute, std::string_view otherwise = {}) const;
    void Set(std::string_view attribute, std::string value) { SetIn(Attributes, attribute, std::move(value)); }
    [[noreturn]] void Fail(const std::string& message) const;
};

float NumberOf(std::string_view text, const Element& where);
/// No size, place or time in a template needs more, and sums and products of such numbers stay finite.
inline bool IsTemplateNumber(float number) { return number >= -1e6f && number <= 1e6f; }

/// The templates that are known, by file name. Their rules:
/// an element is the engine's or another template; `{name|default}` is filled by the attribute where the template is used, and an
/// element with an unfilled place is left out; `<slot/>` takes the children; other attributes override those of the template's
/// root.
namespace Templates {

/// `path` ends in the template's name and .xml. Adding it again replaces it.
void Add(std::string_view path, std::string text);
bool Contains(std::string_view name);
std::vector<std::string> Names();
void Clear();

Element Expand(std::string_view name, const Attributes& attributes = {});

}  // namespace Templates
