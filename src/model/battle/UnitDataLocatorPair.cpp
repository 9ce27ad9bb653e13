/*
 * Lists the record's fields for serialization and names the unit as its one child to preload.
 */
#include "model/battle/UnitDataLocatorPair.h"
#include "model/data/PreloadableUtility.h"

FIELDS(UnitDataLocatorPair, _unit, _level, _mapLocator)

void UnitDataLocatorPair::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    PreloadableUtility::PopulateChild(_unit, list);
}
