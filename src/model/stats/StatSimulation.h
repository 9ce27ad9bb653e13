#pragma once
#include "model/stats/Stat.h"

struct StatCurveData;
struct UnitData;

/// All stats of one unit in a battle.
class StatSimulation {
public:
    void Init(const UnitData& unit, int level, bool isPlayerControlled);

    /// One that there isn't is made, at 0. Nothing before Init.
    ::Stat* Stat(StatType stat);
    int Current(StatType stat) { return Stat(stat)->Current(); }
    int Max(StatType stat) { return Stat(stat)->Max(); }
    /// Nothing for a unit without a class.
    ::Stat* HitPoints() const { return _hitPoints; }
    const OrderedMap<StatType, std::unique_ptr<::Stat>>& Stats() const { return _stats; }

    /// From a class's curve, if there is one. Throws if the stat is there.
    void PopulateStat(StatType type, const StatCurveData* data, int level, bool isPlayerControlled);
    void PopulateStat(StatType type, int defaultAmount, bool isPlayerControlled);

private:
    OrderedMap<StatType, std::unique_ptr<::Stat>> _stats;
    ::Stat* _hitPoints = nullptr;
};
