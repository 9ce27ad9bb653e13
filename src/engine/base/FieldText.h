#pragma once
#include "engine/base/Fields.h"

/// Sets a value from an attribute's text: numbers apart by blanks, enumerations by name, a list one entry a word,
/// a map from numbers or words "1:9 2:1.8".
/// Answers what is wrong with the text, or nothing.
std::string ReadFieldText(const Type& type, void* value, std::string_view text);
