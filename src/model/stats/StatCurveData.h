#pragma once
#include "model/data/Dictionaries.h"
#include "model/data/StaticData.h"

/// Whole numbers by level: a class's stats, experience per level, shards per tier.
struct StatCurveData : StaticData {
    RECORD(StatCurveData, StaticData)
    IntIntDictionary _values;

    int Evaluate(int level) const { return _values.Evaluate(level); }
};
