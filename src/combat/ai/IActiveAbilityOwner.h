#pragma once
#include "combat/ai/ICombatInteractable.h"
#include "combat/units/TargetRef.h"

/// Whom the player tells to use a leader's ability: a squad, or the battle's unseen director.
class IActiveAbilityOwner {
public:
    virtual ~IActiveAbilityOwner() = default;
    virtual Unit* ActiveAbilityUnit() const = 0;
    virtual void EnableGroundTargetFx(bool enable) = 0;
    virtual FocusRef CurrentFocus() const = 0;
    /// Without targets the unit chooses its own.
    virtual bool OrderUseLeaderAbility(const std::vector<TargetRef>& targets, bool allowCastInPlace) = 0;
};
