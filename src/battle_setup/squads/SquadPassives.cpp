/*
 * Sums the stat bonuses of a squad's passive abilities and writes them as one line of text.
 * Describe collects each hero's unlocked passive into a single map keyed by stat, so bonuses to
 * the same stat merge and the text follows the map's order. Null slots and locked passives add
 * nothing.
 */
#include "battle_setup/squads/SquadPassives.h"
#include "model/abilities/AbilityData.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/UnlockableAbility.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/stats/StatTypeUtility.h"

static constexpr int PASSIVE_TIER = 3;

using Percentages = OrderedMap<StatType, int>;

/// `levelValue`, unless it is 0, takes the place of every modifier's own.
static void AddBuffs(const EffectData& effect, float levelValue, Percentages& totals) {
    for (const BuffData* buff : effect._buffs.list) {
        if (!buff)
            continue;
        // Modifiers are factors: 1.2 becomes 20. Percentages are added, not multiplied, so 1.2 and
        // 1.05 on one stat give 25.
        for (const StatModifier& modifier : buff->_statModifiers)
            totals[modifier.StatType] += RoundToInt(((levelValue != 0 ? levelValue : modifier.Value) - 1) * 100);
    }
}

static void AddPassive(const Character* hero, Percentages& totals) {
    const IUnlockableAbility* passive = CharacterUtils::GetAbilityForTier(hero, PASSIVE_TIER);
    if (!passive || !passive->Ability() || !ClientCharacterUtility::IsAbilityUnlocked(hero, passive))
        return;
    const int level = CharacterUtils::AbilityUpgradeLevel(hero, passive->Ability()->_guid);
    const std::vector<AbilityLevelData>& levels = passive->LevelData();
    // Levels count from 1 and the list from 0, so level 2 reads entry 1. A level outside the list
    // yields 0, which leaves the modifiers' own values in force.
    const float levelValue = level > 0 && level <= int(levels.size()) ? levels[size_t(level - 1)]._buffStatModifierOverride : 0;
    for (const AbilityPayload& payload : CharacterUtils::GetAbilityAtLevel(passive, level)->_abilityStartPayloads)
        if (payload._abilityEffect && payload._abilityEffect->_effectType == EffectType::Buff)
            AddBuffs(*payload._abilityEffect, levelValue, totals);
}

std::string SquadPassives::Describe(const SquadMembers& squad) {
    Percentages totals;
    for (const Shared<Character>& hero : squad)
        if (hero)
            AddPassive(hero.get(), totals);
    std::string text;
    for (const auto& [stat, total] : totals)
        text += Format(" {0} + {1}% ", StatTypeUtility::GetStatShorthand(stat, true), total);
    return text;
}
