#pragma once
#include "combat/effects/EffectContext.h"
#include "model/stats/StatModifier.h"

class Effect;
class Object;
struct BuffData;
struct EffectData;
struct MeshFx;
struct StackedEffect;

/// A state that one unit is in, good or bad. Its context's target carries it, and its source gave it.
class Buff : public std::enable_shared_from_this<Buff> {
public:
    /// While it is ending, its end effects run and it is still in its carrier's list.
    enum class Life { Lasting, Ending, Gone };

    Buff(EffectContext context, const BuffData& data);
    Buff(const Buff&) = delete;

    Life Stage = Life::Lasting;

    const BuffData* Data() const { return _data; }
    const EffectContext& Context() const { return _context; }
    /// Its own copies, which the carrier's stats point at.
    const std::vector<StatModifier>& StatModifiers() const { return _statModifiers; }
    int StackCount() const { return _stackCount; }
    /// What is left of the shield that it gave.
    int ShieldPoints() const { return _shieldPoints.value_or(0); }
    /// Nothing if it doesn't end by time.
    std::optional<float> DurationRemaining() const;
    float TickTimeRemaining() const;
    bool HasTag(std::string_view tag) const;
    bool IsStun() const;
    bool IsFreeze() const;
    bool IsCharm() const;
    bool IsGone() const { return Stage == Life::Gone; }

    /// Whether one of its start effects took hold.
    bool Start();
    void Refresh();
    void Tick();
    void End();
    /// False if it is gone, or is in the middle of its own trigger effects: then nothing happens.
    bool Trigger(const Effect* triggerEffect);
    bool ApplyEffects(const std::vector<EffectData>& effects, const EffectContext* overrideContext = nullptr);
    /// Takes its share of a loss of shield points, which is below 0, and answers what is left for the next buff.
    int OnDecreaseShieldPoints(int amount, bool& removeBuff);
    bool TryIncrementStackCount();

    const StackedEffect* GetCurrentStackedEffect() const;
    const MeshFx* GetMaterialOverrideFx() const;
    const MeshFx* GetColorOverrideFx() const;
    void StartFX();
    void DestroyFX();

private:
    EffectContext MakeContext();
    void StrikeBack(const Effect& triggerEffect);

    const BuffData* _data;
    EffectContext _context;
    std::vector<StatModifier> _statModifiers;
    float _startTime = 0, _lastTicktime = 0;
    int _stackCount = 1;
    std::optional<int> _shieldPoints;
    Ref<Object> _fx, _stackedFx;
    bool _isTriggering = false;
};
