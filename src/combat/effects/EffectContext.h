#pragma once
#include "combat/units/TargetRef.h"
#include "engine/base/OrderedMap.h"
#include <optional>

class Ability;
class Buff;
class Locator;
enum class StatType : int;
struct AbilityData;

/// What the effects of one cast have changed so far, for those that go by it.
class EffectContextStatTracker {
public:
    void TrackStat(StatType stat, int amount);
    int AppliedTotalAmount(StatType stat) const;

private:
    OrderedMap<StatType, int> _stats;
};

/// Who acts on whom, from which ability and where. Buffs, hazards and projectiles keep a copy, and go on reading a source that
/// has been destroyed meanwhile.
struct EffectContext {
    Ref<Unit> Source;
    CasterRef Caster;
    std::shared_ptr<Ability> SourceAbility;
    Ref<Unit> Target;  // none for an effect on the ground
    std::vector<TargetRef> AimingTargets;
    std::optional<Vec3> TargetPosition;
    std::string MapLocatorTag;
    std::shared_ptr<EffectContextStatTracker> AppliedStats;
    std::optional<std::vector<Ref<Unit>>> PreviousTargets;
    std::shared_ptr<Buff> BuffSource;
    int RandomSeed = 0;  // the cast's, so that all its effects pick the same locator

    const AbilityData* SourceAbilityData() const;
    /// Empty without one.
    std::string SourceAbilityId() const;
    float SourceAbilityLevelEffectValue() const;
    float SourceAbilityBuffStatModifierOverride() const;
    /// The one of the scene's that its tag and seed pick, or nothing.
    Locator* MapLocator() const;
};
