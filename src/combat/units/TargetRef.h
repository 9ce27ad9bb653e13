#pragma once
#include "combat/units/ICaster.h"
#include "combat/units/ITargetable.h"
#include <memory>

/// Holds a unit, which the scene owns, or something else of that kind, which goes with its last holder. A destroyed unit is still
/// held and read, by its remains.
template <class Interface> class UnitOr {
public:
    UnitOr() = default;
    UnitOr(std::nullptr_t) {}
    UnitOr(Unit* unit);
    UnitOr(const Ref<Unit>& unit);
    template <std::derived_from<Interface> Other>
    UnitOr(std::shared_ptr<Other> other)
        : _it(other.get())
        , _other(std::move(other)) {}

    /// Nothing if it is empty, or if even the remains have gone.
    Interface* Get() const { return _other || _unit.Readable() ? _it : nullptr; }
    explicit operator bool() const { return Get(); }
    Interface* operator->() const { return &**this; }
    Interface& operator*() const {
        if (!Get())
            throw MissingObject(ClassName<Interface>());
        return *_it;
    }
    bool operator==(const UnitOr& other) const { return _unit == other._unit && _other == other._other; }

    /// Nothing if it is of another kind.
    Unit* AsUnit() const;
    template <class Other> std::shared_ptr<Other> As() const { return std::dynamic_pointer_cast<Other>(_other); }

private:
    Interface* _it = nullptr;
    Ref<Referable> _unit;
    std::shared_ptr<Interface> _other;
};

using TargetRef = UnitOr<ITargetable>;
using CasterRef = UnitOr<ICaster>;
extern template class UnitOr<ITargetable>;
extern template class UnitOr<ICaster>;
