#pragma once
#include "engine/base/Fields.h"

/// A value as its enumeration calls it. One that has no name, as a server may send it, is its number.
template <class Enum> std::string MemberName(Enum value) {
    const std::string* name = NamesOf(value).NameOf(int(value));
    return name ? *name : std::to_string(int(value));
}
