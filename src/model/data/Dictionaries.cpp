#include "model/data/Dictionaries.h"

FIELDS(InIntDictWrapper, Dict)

/// Keys below 0 only count when asked for, or as the first entry of a table that has nothing else to offer.
template <class Map> static typename Map::mapped_type ValueAt(const Map& map, int level) {
    if (auto* exact = map.Find(level))
        return *exact;
    const typename Map::Entry* best = nullptr;
    for (auto& entry : map)
        if (entry.first >= 0 && entry.first <= level && (!best || entry.first > best->first))
            best = &entry;
    return best ? best->second : map.empty() ? 0 : map.begin()->second;
}

int IntIntDictionary::Evaluate(int level) const { return ValueAt<Map>(*this, level); }
float IntFloatDictionary::Evaluate(int level) const { return ValueAt<Map>(*this, level); }
