#pragma once
#include "engine/base/Signal.h"
#include <memory>

class Buff;
class Effect;
class Unit;
enum class UnitCapability : int;
struct BuffData;
struct StatModifier;

/// The buffs of one unit: adds, stacks, ticks and ends them, and knows what they forbid it and what they protect it from.
class BuffSimulation : public Referable {
public:
    using BuffList = std::vector<std::shared_ptr<Buff>>;

    Signal<std::shared_ptr<Buff>> OnBuffAdded, OnBuffRemoved, OnBuffRefreshed;
    std::vector<UnitCapability> PreventedCapabilities;
    std::vector<std::string> PreventedAbilityTags;

    /// Drops the buffs that there are, without ending them.
    void Init(Unit* unit);
    void Update();
    /// For a unit that is destroyed: gives back what its buffs show. They stay readable.
    void DestroyFX();

    /// In the order in which they came.
    const BuffList& Buffs() const { return _buffs; }
    /// Also true if it only added to the stack of one that is there.
    bool TryAddBuff(std::shared_ptr<Buff> buff);
    /// Even one that is marked as not removable.
    void RemoveBuff(std::shared_ptr<Buff> buff);
    void RemoveBuffs();
    bool RemoveBuffsOfType(const BuffData* data);
    void OnSourceDeath(Unit* source);

    /// True if it is refused. The buff that protects may be triggered and used up.
    bool CheckAndTriggerImmunity(const BuffData& incommingBuff);
    bool CheckAndTriggerImmunity(const Effect& effect);
    /// The first buff that protects from it, or nothing.
    std::shared_ptr<Buff> HasImmunity(const BuffData* incommingBuff) const;
    std::shared_ptr<Buff> HasImmunity(const Effect& effect) const;
    bool CanDisplayImmunityText(const Effect& effect) const;

    BuffList GetBuffByData(const BuffData* data) const;
    /// Without a source, from anybody.
    bool HasBuff(const BuffData* data, const Unit* source = nullptr) const;
    void GetBufsfByTag(BuffList& buffs, std::string_view tag) const;
    bool HasBuffWithTag(std::string_view tag) const;
    bool Prevents(UnitCapability capability) const {
        return std::find(PreventedCapabilities.begin(), PreventedCapabilities.end(), capability) != PreventedCapabilities.end();
    }
    bool IsStunned() const;
    bool IsFrozen() const;
    bool IsCharmed() const { return _isCharmedCached; }
    bool IsTaunted() const { return _isTauntedCached; }
    /// The living units that taunt it.
    void GetTauntedTargetsList(std::vector<Unit*>& list) const;

    void RecaculateCapabilities();
    void ApplyNewModifier(const StatModifier& statModifier);
    void RemoveModifier(const StatModifier& statModifier);

private:
    bool TryStack(std::shared_ptr<Buff> buff);
    void Add(const std::shared_ptr<Buff>& buff);
    void EndBuff(Buff& buff);
    void Prevent(const BuffData& data);
    void UpdateFlags();
    void RemoveModifiers(const Buff& buff);
    void ActivateImmunity(const std::shared_ptr<Buff>& buff, const Effect* effect);

    BuffList _buffs, _scratch;
    Unit* _unit = nullptr;
    bool _isCharmedCached = false, _isTauntedCached = false;
};
