#pragma once
#include <vector>

struct AbilityData;
struct AbilityPayload;
struct BuffData;

/// Finds the buffs that an ability can bring: by itself, or by its projectiles, hazards, chained abilities and summoned units.
struct AbilityUtility {
    /// Both append, a buff as often as it is met.
    static void ExtractBuffs(const AbilityData& ability, std::vector<const BuffData*>& buffs);
    static void ExtractBuffs(const AbilityPayload& payload, const AbilityData& ability, std::vector<const BuffData*>& buffs);
};
