#pragma once
#include "engine/base/Fields.h"
#include <stdexcept>

// Every record has two text forms, both made from its field table.
//
// The JSON shared with the server has the classes' names in it, enumerations as numbers and no presentation.
// The content form is for people: `{"UnitData": "ravenna", "_name": "Ravenna", "_abilities": ["mend"]}`.

/// Says what is wrong with a text, and where in it.
struct JsonError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

enum class ClassNames { Written, Left };

std::string WriteJson(const Type& type, const void* value, ClassNames names);
/// For text from outside: bounded in size, depth and number of parts.
void ReadJson(const Type& type, void* value, std::string_view text);
/// For text of our own: as large as it likes, and each "$type" decides the class that is made.
void ReadOwnJson(const Type& type, void* value, std::string_view text);

template <class T> std::string ToJson(const T& value, ClassNames names = ClassNames::Written) {
    if constexpr (requires { value.ClassOf(); })
        return WriteJson({.kind = Kind::Record, .record = &value.ClassOf()}, &value, names);
    else
        return WriteJson(*typeOf<T>, &value, names);
}
template <class T> T FromJson(std::string_view text) {
    T made{};
    ReadJson(*typeOf<T>, &made, text);
    return made;
}

/// A file of content: one record, or a list. Each begins with its class, which derives from `base`, and the text of its first
/// field, the id. All or nothing: the first fault is thrown with file, record and field.
std::vector<std::unique_ptr<VirtualRecord>> ReadRecords(std::string_view file, std::string_view text, const Class& base);
/// What differs from a new record, laid out to be read.
std::string WriteRecord(const VirtualRecord& record);
