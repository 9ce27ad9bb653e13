/*
 * Copies values by walking their type descriptions. Plain kinds are assigned in the switch;
 * containers leave it and are rebuilt by the code below, element by element, through CloneValue
 * again or CloneFields. The link copier is handed down through the recursion, so that a link deep
 * in a list of records reaches it too.
 */
#include "engine/base/Clone.h"
#include "engine/base/Ref.h"

template <class T> static void Copy(void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); }

void CloneValue(const Type& type, void* to, const void* from, LinkCopier links) {
    switch (type.kind) {
    case Kind::Bool: return Copy<bool>(to, from);
    case Kind::Int:
    case Kind::Enum: return Copy<int>(to, from);
    case Kind::Long: return Copy<int64_t>(to, from);
    case Kind::Float: return Copy<float>(to, from);
    case Kind::Double: return Copy<double>(to, from);
    case Kind::String: return Copy<std::string>(to, from);
    case Kind::Vector: std::copy_n(static_cast<const float*>(from), type.parts, static_cast<float*>(to)); return;
    case Kind::Color: return Copy<Color>(to, from);
    case Kind::Curve: return Copy<Curve>(to, from);
    case Kind::Gradient: return Copy<Gradient>(to, from);
    case Kind::Asset: return Copy<AssetReference>(to, from);
    case Kind::Record: return CloneFields(*type.record, to, from, links);
    case Kind::Link: return links ? links(to, from) : Copy<RefBase>(to, from);
    case Kind::Reference:
    case Kind::Pattern: return type.assign(to, from);
    case Kind::Pointer:
        if (type.constant)
            return type.assign(to, from);
        [[fallthrough]];
    case Kind::Optional:
    case Kind::List:
    case Kind::Set:
    case Kind::Map: break;
    }
    // The callback has no captures, so what it needs travels through the data pointer.
    struct Context {
        const Type& type;
        void* to;
        LinkCopier links;
    } context{type, to, links};
    type.clear(to);
    type.each(from, &context, [](void* data, const void* key, void* element) {
        auto& [type, to, links] = *static_cast<Context*>(data);
        // An element of a set goes in whole, without CloneValue, so `links` isn't asked for it.
        if (type.kind == Kind::Set) {
            type.emplace(to, element);
            return;
        }
        // The class is asked of the element itself, and decides both what is made and which fields
        // are copied.
        if (type.classOf) {
            const Class& made = type.classOf(element);
            CloneFields(made, type.emplaceAs(to, made), element, links);
            return;
        }
        CloneValue(*type.element, type.emplace(to, key), element, links);
    });
}

void CloneFields(const Class& record, void* to, const void* from, LinkCopier links) {
    // The same offset serves both sides, so `to` and `from` must both have the layout of this
    // class.
    for (const Field& field : AllFields(record).Fields)
        CloneValue(*field.type, static_cast<char*>(to) + field.offset, static_cast<const char*>(from) + field.offset, links);
}

void CopyFields(const Class& record, void* to, const void* from) { CloneFields(record, to, from); }
