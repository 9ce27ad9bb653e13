#pragma once
#include "engine/base/Fields.h"

/// A list or map that the shared JSON may carry as null. Whoever reads it needn't ask: none is empty.
template <class C> class Nullable : public C {
public:
    using C::C;
    Nullable(C content)
        : C(std::move(content)) {}

    /// Until something is added.
    void SetNull() {
        C::clear();
        _null = true;
    }
    bool IsNull() const { return _null && C::empty(); }

private:
    bool _null = false;
};

template <class C> struct TypeOf<Nullable<C>> {
    using N = Nullable<C>;
    static constexpr Type value{
        .kind = Kind::Optional,
        .element = typeOf<C>,
        .emplace = [](void* v, const void*) -> void* { return static_cast<C*>(&(*static_cast<N*>(v) = N())); },
        .clear = [](void* v) { static_cast<N*>(v)->SetNull(); },
        .size = [](const void* v) { return size_t(!static_cast<const N*>(v)->IsNull()); },
        .each =
            [](const void* v, void* context, void (*visit)(void*, const void*, void*)) {
                if (auto* held = static_cast<const N*>(v); !held->IsNull())
                    visit(context, nullptr, const_cast<C*>(static_cast<const C*>(held)));
            }};
};
