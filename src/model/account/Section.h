#pragma once
#include "engine/base/Clone.h"

/// A part of the account. It is replaced as a whole while others still read the old one; a new one is there but empty, and none
/// at all means in a reply that nothing changed.
template <class T> struct Section : Shared<T> {
    Section()
        : Shared<T>(new T) {}
    Section(std::nullptr_t) {}
    Section(Shared<T> value)
        : Shared<T>(std::move(value)) {}

    /// Puts a copy in its place, to be changed.
    T& Edit() {
        auto copy = new T;
        Section replacement{Shared<T>(copy)};
        if (*this)
            CloneValue(*typeOf<T>, copy, this->get());
        this->swap(replacement);
        return *copy;
    }
};
template <class T> struct TypeOf<Section<T>> : TypeOf<Shared<T>> {};
