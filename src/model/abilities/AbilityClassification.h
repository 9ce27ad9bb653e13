#pragma once
#include "model/abilities/AbilityData.h"
#include "model/abilities/IActiveAbility.h"

/// What an ability does, as far as its record tells. The tests of a whole record leave out its precast payloads.
struct AbilityClassification {
    using PayloadDataChecker = bool (*)(const AbilityPayload& payload);
    using EffectDataChecker = bool (*)(const EffectData& effectData);
    using Payloads = std::vector<const AbilityPayload*>;

    /// Precast, start, tick and end payloads, in this order.
    static Payloads AllPayloads(const AbilityData& ability);
    static bool CheckAbility(const AbilityData& ability, PayloadDataChecker action);
    /// The payload's effect, and those of the buffs, projectiles and hazards that it brings.
    static bool CheckAllPayloads(const AbilityPayload& payload, EffectDataChecker action);

    static bool IsGroundTargeting(const AbilityTargeting& targeting);
    static bool RequiresUnitTargets(const AbilityTargeting& targeting);
    static bool CanRenderTell(const AbilityTargeting& targeting);
    /// Nothing for one that takes the cast's targets.
    static const AbilityTargeting* OwnTargeting(const AbilityPayload& payload);

    static bool Heals(const EffectData& effectData);
    static bool Cleanses(const EffectData& effectData);
    static bool Ressurects(const EffectData& effectData);
    static bool PhysicalDamange(const EffectData& effectData);
    static bool MagicalDamange(const EffectData& effectData);
    static bool BestDamage(const EffectData& effectData);
    static bool NeutralDamange(const EffectData& effectData);

    static bool Heals(const AbilityPayload& payload) { return CheckAllPayloads(payload, Heals); }
    static bool Cleanses(const AbilityPayload& payload) { return CheckAllPayloads(payload, Cleanses); }
    static bool Ressurects(const AbilityPayload& payload) { return CheckAllPayloads(payload, Ressurects); }
    static bool IsPhysicalDamage(const AbilityPayload& payload) { return CheckAllPayloads(payload, PhysicalDamange); }
    static bool IsMagicalDamage(const AbilityPayload& payload) { return CheckAllPayloads(payload, MagicalDamange); }
    static bool IsBestDamage(const AbilityPayload& payload) { return CheckAllPayloads(payload, BestDamage); }
    static bool IsNeutralDamage(const AbilityPayload& payload) { return CheckAllPayloads(payload, NeutralDamange); }
    static bool SummonsAdds(const AbilityPayload& payload);
    static bool TargetsSelf(const AbilityPayload& payload);
    static bool TargetsSquad(const AbilityPayload& payload);

    static bool Heals(const AbilityData& ability) { return CheckAbility(ability, Heals); }
    static bool Cleanses(const AbilityData& ability) { return CheckAbility(ability, Cleanses); }
    static bool Resurrects(const AbilityData& ability) { return CheckAbility(ability, Ressurects); }
    /// The flag says what damage by the better of the two powers counts as.
    static bool IsPhysicalDamage(const AbilityData& ability, bool bestIsPhysical);
    static bool IsMagicalDamage(const AbilityData& ability, bool bestIsMagical);
    static bool IsNeutralDamage(const AbilityData& ability) { return CheckAbility(ability, IsNeutralDamage); }
    static bool SummonsAdds(const AbilityData& ability) { return CheckAbility(ability, SummonsAdds); }
    static bool TargetsSelf(const AbilityData& ability) { return CheckAbility(ability, TargetsSelf); }
    static bool TargetsSquad(const AbilityData& ability) { return CheckAbility(ability, TargetsSquad); }

    /// The payloads that cover an area when aimed like this: some of these, or else of their projectile or chained ability.
    static Payloads GetAbilityEffectRadius(float sourceScale, ActiveAbilityAimType aimType, const Payloads& payloads,
                                           const AbilityData* sourceAbility);
    static bool IsAoE(const AbilityData& ability);
    static bool DoesChainIntoAbility(const AbilityData& ability, const std::string& chainAbilityGuid);
};
