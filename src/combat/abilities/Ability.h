#pragma once
#include "combat/abilities/AbilityInfo.h"

struct ActiveAbilityDataEntry;
struct IActiveAbility;
struct IUnlockableAbility;
struct UnlockableAbilityWrapper;

/// An ability's record in the hands of one unit: at its level, with its reach and its cooldown.
class Ability {
public:
    /// A character's active or epic ability. A level beyond the entry's list throws a std::out_of_range, here and below.
    Ability(const ActiveAbilityDataEntry& entry, bool isPlayerControlled, float scale, int level);
    Ability(const UnlockableAbilityWrapper& unlockable, bool isPlayerControlled, float scale, bool isInKit, int level);
    Ability(const AbilityData* data, bool isPlayerControlled, float scale, bool isInKit,
            const IActiveAbility* activeAbility = nullptr);

    bool Enabled = true;
    ::AbilityInfo AbilityInfo;
    const IActiveAbility* ActiveAbilityData = nullptr;  // of one that the player triggers
    float AimTargetRange = 0;
    bool TargetsAllies = false, TargetsEnemies = false, TargetsSquad = false;
    bool IsBasicSkill = false;
    bool IsInKit = true;  // or an effect made the unit use it
    int AbilityLevel = 0;
    float AbilityLevelEffectValueDelta = 1;  // times its effects' values
    float AbilityPercentChanceDelta = 0;     // added to their chances
    float BuffStatModifierOverride = 0;      // unless 0, the value of whatever its buffs modify
    int SquadManaCost = 0;

    const AbilityData* Data() const { return AbilityInfo.Data(); }
    bool RequiresTargets() const { return Data()->_aimTargetCount > 0; }
    const std::vector<AbilityUsageCondition>& Conditions() const { return Data()->_conditions.list; }
    bool IsAvailable() const { return AbilityInfo.IsAvailable() && Enabled; }

    void SetScale(float scale);
    void OverrideEffectValueDelta(float delta) { AbilityLevelEffectValueDelta = delta; }
    void OverridePercentChanceDelta(float delta) { AbilityPercentChanceDelta = delta; }
    void SetSquadManaCost(int cost) { SquadManaCost = cost; }

private:
    void SetLevel(const IUnlockableAbility& unlockable, int level);
    void SetSides();
};
