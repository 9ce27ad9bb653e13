#pragma once
#include "engine/base/Clone.h"

/// A part of the account. It is replaced as a whole while others still read the old one; a new one is there but empty, and none at all
/// means in a reply that nothing changed.
template <class T>
struct Section : Shared<T> {
    Section() : Shared<T>(std::make_shared<T>()) {}
    Section(std::nullptr_t) {}
    Section(Shared<T> value) : Shared<T>(std::move(value)) {}

    /// Puts a copy in its place, to be changed.
    T& Edit() {
        auto copy = std::make_shared<T>();
        if (*this)
            CloneValue(*typeOf<T>, copy.get(), this->get());
        T& changed = *copy;
        *this = Section(std::move(copy));
        return changed;
    }
};
template <class T>
struct TypeOf<Section<T>> : TypeOf<Shared<T>> {};
