#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticDataReference.h"

/// A unit that stands in a battle from the start.
struct UnitDataLocatorPair : IPreloadable {
    RECORD(UnitDataLocatorPair)
    UnitDataReference _unit;
    int _level = 1;           // on top of the battle's
    std::string _mapLocator;  // the tag of a Locator

    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};
