#pragma once
#include "engine/base/Fields.h"
#include <stdexcept>

/// A value as its enumeration calls it. One that has no name, as a server may send it, is its number.
template <class Enum> std::string MemberName(Enum value) {
    const std::string* name = NamesOf(value).NameOf(int(value));
    return name ? *name : std::to_string(int(value));
}

/// For a value that a rule has no case for.
struct NotImplemented : std::logic_error {
    using std::logic_error::logic_error;
    template <class Enum>
        requires std::is_enum_v<Enum>
    explicit NotImplemented(Enum value)
        : std::logic_error(MemberName(value)) {}
};
