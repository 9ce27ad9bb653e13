#pragma once
#include "engine/base/Fields.h"
#include "model/time/DateTime.h"

/// A date that is stored as a text like "2024-03-05T14:30:00Z".
class StoredDate {
public:
    StoredDate()
        : StoredDate(DateTime()) {}
    StoredDate(DateTime date);
    operator DateTime() const;

private:
    std::string _text;
};
template <> struct TypeOf<StoredDate> : TypeOf<std::string> {};
