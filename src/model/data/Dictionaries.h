#pragma once
#include "engine/base/Fields.h"

// The maps that records share. One whose values are records stands beside that record.

DICTIONARY(StringIntDictionary, std::string, int)
DICTIONARY(StringDoubleDictionary, std::string, double)
DICTIONARY(StringBoolDictionary, std::string, bool)
DICTIONARY(StringStringListDictionary, std::string, std::vector<std::string>)
DICTIONARY(StringStringArrayDictionary, std::string, Array<std::string>)
DICTIONARY(StringIntListDictionary, std::string, std::vector<int>)
DICTIONARY(IntIntListDictionary, int, std::vector<int>)

/// Tables by level: a level without an entry has the value of the next lower one.
struct IntIntDictionary : OrderedMap<int, int> {
    using Map = OrderedMap<int, int>;
    using Map::Map;
    int Evaluate(int level) const;
};
struct IntFloatDictionary : OrderedMap<int, float> {
    using Map = OrderedMap<int, float>;
    using Map::Map;
    float Evaluate(int level) const;
};

/// So that such a map can stand in a list.
struct InIntDictWrapper {
    RECORD(InIntDictWrapper)
    IntIntDictionary Dict;
};
