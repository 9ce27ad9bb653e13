#include "combat/units/TargetRef.h"
#include "combat/units/Unit.h"

template <class Interface>
UnitOr<Interface>::UnitOr(Unit* unit)
    : _it(unit)
    , _unit(unit) {}

template <class Interface>
UnitOr<Interface>::UnitOr(const Ref<Unit>& unit)
    : UnitOr(UnitOrRemains(unit)) {}

template <class Interface> Unit* UnitOr<Interface>::AsUnit() const { return static_cast<Unit*>(_unit.Readable()); }

template class UnitOr<ITargetable>;
template class UnitOr<ICaster>;

bool ITargetable::InRange(const Unit& target) const { return InRange(target.Position(), target.Radius()); }
