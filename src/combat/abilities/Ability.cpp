/*
 * Builds one unit's ability from its record: the values of its level, its aiming range and the
 * sides it targets. Two constructors pick the record for the level and delegate to the third,
 * which sets range and sides; only afterwards do they apply the level's values. SetScale can be
 * called again later, whereas the sides are settled at construction.
 */
#include "combat/abilities/Ability.h"
#include "model/abilities/UnlockableAbility.h"
#include "model/characters/CharacterUtils.h"

Ability::Ability(const AbilityData* data, bool isPlayerControlled, float scale, bool isInKit, const IActiveAbility* activeAbility)
    : AbilityInfo(data, isPlayerControlled)
    , ActiveAbilityData(activeAbility)
    , IsBasicSkill(data->_aiAbilityPriority == AIAbilityPriority::Low)
    , IsInKit(isInKit)
    , SquadManaCost(activeAbility ? activeAbility->SquadManaPoolCost() : 0) {
    SetScale(scale);
    SetSides();
}

Ability::Ability(const ActiveAbilityDataEntry& entry, bool isPlayerControlled, float scale, int level)
    : Ability(CharacterUtils::GetAbilityAtLevel(&entry, level), isPlayerControlled, scale, true, &entry) {
    // Overrides what the shared constructor concluded from the priority: an active ability is
    // never a basic skill here.
    IsBasicSkill = false;
    SetLevel(entry, level);
}

Ability::Ability(const UnlockableAbilityWrapper& unlockable, bool isPlayerControlled, float scale, bool isInKit, int level)
    : Ability(CharacterUtils::GetAbilityAtLevel(&unlockable, level), isPlayerControlled, scale, isInKit) {
    // Read from the unlockable's own ability rather than from the record picked for the level.
    IsBasicSkill = unlockable._ability->_aiAbilityPriority == AIAbilityPriority::Low;
    SetLevel(unlockable, level);
}

void Ability::SetLevel(const IUnlockableAbility& unlockable, int level) {
    AbilityLevel = level;
    // Level 0 or below keeps the neutral defaults, such as a value multiplier of 1.
    if (level <= 0)
        return;
    // Levels count from 1 and the list from 0, so level 3 reads entry 2.
    const AbilityLevelData& values = unlockable.LevelData().at(size_t(level - 1));
    AbilityLevelEffectValueDelta = values._statValueDelta;
    AbilityPercentChanceDelta = values._percentChanceDelta;
    BuffStatModifierOverride = values._buffStatModifierOverride;
}

void Ability::SetScale(float scale) {
    AimTargetRange = Data()->_infiniteRange ? std::numeric_limits<float>::infinity() : Data()->_aimTargetRange * scale;
}

void Ability::SetSides() {
    const std::vector<TargetingFilter>& filters = Data()->_targetRequirements;
    auto filter = std::ranges::find(filters, TargetFilter::MatchesAfiiliation, &TargetingFilter::_type);
    // Without an affiliation filter all three flags stay false.
    if (filter == filters.end())
        return;
    using enum TargetAffiliation;
    const TargetAffiliation side = filter->_targetAffiliation;
    const bool inverted = filter->_invertSelection, isPlayers = AbilityInfo.IsPlayerControlled;
    // PlayerControlled names a fixed side, so for a unit the player doesn't control it means
    // enemies. Inverting swaps Enemy and Ally.
    TargetsAllies = (side == PlayerControlled && isPlayers) || side == Ally || side == SquadmateAlly || side == AllyNotSelf ||
                    (inverted && side == Enemy);
    TargetsEnemies = (side == Enemy && !inverted) || (side == Ally && inverted) || (side == PlayerControlled && !isPlayers);
    TargetsSquad = side == SquadmateAlly;
}
