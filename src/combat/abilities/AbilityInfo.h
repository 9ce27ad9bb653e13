#pragma once
#include "model/abilities/AbilityData.h"

/// An ability's cooldown, and what the AI and the display often ask about its record.
class AbilityInfo {
public:
    AbilityInfo(const AbilityData* abilityData, bool isPlayerControlled);

    bool IsPlayerControlled;
    float CooldownRemaining;
    std::optional<float> OverrideCooldownDuration;  // instead of the record's
    bool SpawnsUnits, TargetsSelf, Heals, Resurrects, TargetsSquad;

    const AbilityData* Data() const { return _data; }
    bool IsAvailable() const { return CooldownRemaining <= 0; }
    bool IsInstantCast() const { return _data->_castTime <= 0; }
    AbilityAnimationType AnimationType() const { return _data->_animationType; }

    void TriggerCooldown() { CooldownRemaining = OverrideCooldownDuration.value_or(_data->_cooldown); }
    /// A negative time lengthens it.
    void UpdateCooldown(float deltaTime) { SetCooldown(CooldownRemaining - deltaTime); }
    void SetCooldown(float newValue) { CooldownRemaining = newValue <= 0 ? 0 : newValue; }

private:
    const AbilityData* _data;
};
