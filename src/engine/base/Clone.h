#pragma once
#include "engine/base/Fields.h"

/// Copies every field that the table names. Lists and records by value are copied in depth; a pointer to what never changes is
/// shared. `links` is asked for each link to an object or component, so that those inside a copied tree can point into the copy.
using LinkCopier = void (*)(void* to, const void* from);
void CloneFields(const Class& record, void* to, const void* from, LinkCopier links = nullptr);
void CloneValue(const Type& type, void* to, const void* from, LinkCopier links = nullptr);

template <class T> T Cloned(const T& record) {
    T copy;
    CloneFields(T::_classTable, &copy, &record);
    return copy;
}
