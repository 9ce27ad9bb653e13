#pragma once
#include "combat/effects/Effect.h"

class RandomManager;
enum class DamageTags : int;
struct CombatGlobalsData;
struct GlobalsData;

/// Damage, healing, or any other change of one stat: rolls for it, works out the amount, and hands that to the unit.
class StatEffect final : public Effect {
public:
    enum class Effectiveness { Default, VeryEffective, LessEffective, Immune };

    StatEffect(EffectContext context, const ::EffectData& effectData);

    bool IsCrit = false;
    bool IsBlocked = false;  // and not pierced
    bool IsHit = false;
    int DeltaApplied = 0;
    float PercentDamageReducedByDefense = 0;
    std::vector<StatType> DamageTypesApplied;  // the attacker's stats that shaped the amount
    Effectiveness IsEffective = Effectiveness::Default;

    bool Apply() override;
    /// Unless 0, the threat that it makes whatever its amount.
    int ThreatOverride() const;

    int CalculateAbilityEffectAmount(const Unit& appliedUnit);
    bool RollForAccuracyHit() const;
    bool RollForCrit() const;
    bool RollForBlock() const;
    int CalculatePhysicalDamage();
    int CaclulateMagicalDamage();
    int CalculateNeutralDamage(float elementAttackMultiplier, float elementDefenseMultiplier);
    int CaculateHealPower();
    int GetPower() const;
    int GetDefense() const;
    int ModifyPowerForCrit(int power);
    float CalculateCritMultiplier() const;
    float GetDamageTypeMultiplier();
    float GetDamageRecievedMultiplier() const;
    float CalculateBlockMultiplier();
    int CalculateLeechAmount(const Unit* source, int effectAmount) const;
    /// The ability of the source's kit that leads to this effect's, if that is none of the kit itself.
    const Ability* GetRootAbility() const;
    static std::optional<DamageTags> GetDamageTagFromStat(StatType stat);

private:
    /// The context's source and target, the other way round for an effect on the source. Perhaps remains, perhaps nobody.
    Unit* Acting() const;
    Unit* Receiving() const;
    float Value() const;
    bool Roll(float chance) const;
    int CalculateElementDamage(StatType attackStat, StatType defenseStat);
    const std::vector<DamageTags>& FindDamageTags() const;

    RandomManager& _random;
    const GlobalsData& _globals;
    const CombatGlobalsData& _combat;
};
