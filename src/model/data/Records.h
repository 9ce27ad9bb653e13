#pragma once
#include "model/data/StaticDataManager.h"
#include <algorithm>

/// The static data, for rules that aren't handed it. Throws before there is any.
StaticDataManager& Records();

/// Every record of exactly this class, in the order of the content.
template <class T> std::vector<T*> AllRecords(const StaticDataManager& records = Records()) {
    std::vector<T*> all;
    records.Get(all);
    return all;
}

/// Does one of them point at the record? Looks none up.
template <class Reference> bool Holds(const std::vector<Reference>& references, const StaticData* record) {
    return std::ranges::any_of(references, [&](const Reference& reference) { return reference._guid == record->_guid; });
}
