/*
 * Estimates the hardest single hit a character could land. GetBestDamageForCharacter gathers
 * modifiers from gear, tier buffs, mods and received buffs, turns them into stats and multipliers,
 * and passes each available ability that aims at enemies to an Estimate. The Estimate walks down
 * from ability to payloads to effects, and on through buffs, projectiles, hazards and chained
 * abilities, until it reaches effects on hit points. Each step keeps the largest value found below
 * it and never a sum. The modifier lists must be complete before the first stat is calculated, as
 * they are shared by all the calculations.
 */
#include "model/abilities/BuffData.h"
#include "model/abilities/HazardData.h"
#include "model/abilities/ProjectileData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/ModsUtility.h"
#include "model/data/StaticDataManager.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleResult.h"
#include "model/stats/StatUtility.h"
#include <stdexcept>

namespace {

/// One look through everything that an ability can do.
struct Estimate {
    // Held by reference, as are the globals, so an Estimate must not outlive the arguments that it
    // was built from.
    const StatTypeIntDictionary& stats;
    // Scales the effect's own value only; physMulti and magMulti are added after it.
    float levelMultiplier;
    float physMulti;
    float magMulti;
    float critMultiplier;
    const CombatGlobalsData& globals;
    std::vector<const StaticData*> path;  // a record that leads back to itself adds nothing

    float OfEffect(const EffectData& effect, const std::vector<DamageTags>& tags);
    float OfStat(const EffectData& effect, const std::vector<DamageTags>& tags) const;
    float OfAbility(const AbilityData& ability, const std::vector<DamageTags>& tags);

    /// What `look` finds in the record; 0 if it is being looked through already.
    template <class Look> float Into(const StaticData* record, Look look) {
        // The null test comes before `look` runs, so the lambdas may follow their record without a
        // test of their own.
        if (!record || std::ranges::find(path, record) != path.end())
            return 0;
        path.push_back(record);
        float found = look();
        // Taken off again, so path holds just the chain that is open now. Two branches may both
        // use the same buff, and each gets its full value.
        path.pop_back();
        return found;
    }
    float OfEffects(std::initializer_list<const std::vector<EffectData>*> lists, const std::vector<DamageTags>& tags) {
        float largest = 0;
        for (auto* list : lists)
            for (const EffectData& effect : *list)
                largest = std::max(largest, OfEffect(effect, tags));
        return largest;
    }
};

// Turns one effect on hit points into a number. With a value of 2, a level multiplier of 1.5, a
// physMulti of 0.5, a power of 100, a critMultiplier of 2 and a type multiplier of 1, physical
// damage is (3 + 0.5) * 100 * 2 = 700.
float Estimate::OfStat(const EffectData& effect, const std::vector<DamageTags>& tags) const {
    if (effect._statType != StatType::HitPoints)
        return 0;
    float typeMultiplier = StatUtility::GetDamageTypeMultiplier(tags, globals, stats);
    // The sign is dropped, so only the size of the change counts.
    float value = std::abs(effect._effectValue);
    // Magical damage uses this too. GetBestDamageForCharacter stores the larger of both powers
    // under both stats, so there it makes no difference which is read.
    float power = float(stats.Get(StatType::PhysicalPower));
    switch (effect._calculationType) {
    case CalculationType::PhysicalDamage:
        return typeMultiplier * ((value * levelMultiplier + physMulti) * power * critMultiplier);
    case CalculationType::MagicalDamage: return typeMultiplier * ((value * levelMultiplier + magMulti) * power * critMultiplier);
    case CalculationType::BestDamage:
    case CalculationType::NeutralDamage: return typeMultiplier * (value * levelMultiplier * power * critMultiplier);
    // Fixed amounts ignore level, power, crit and damage tags.
    case CalculationType::FixedAmount: return value;
    case CalculationType::HealPower: return value * levelMultiplier * float(stats.Get(StatType::HealPower)) * critMultiplier;
    default: return 0;
    }
}

// Recursion goes on only through Into, so a loop in the data ends as soon as it comes back to a
// record on the path.
float Estimate::OfEffect(const EffectData& effect, const std::vector<DamageTags>& tags) {
    float largest = 0;
    switch (effect._effectType) {
    case EffectType::Stat: return OfStat(effect, tags);
    case EffectType::Buff:
        // Only tick effects are looked at. A buff's override tags replace the incoming ones for
        // everything below it, while an empty list lets the incoming ones through.
        for (const BuffData* buff : effect._buffs.list)
            largest = std::max(largest, Into(buff, [&] {
                                   return OfEffects({&buff->_tickEffects},
                                                    buff->_overrideDamageTags.empty() ? tags : buff->_overrideDamageTags);
                               }));
        return largest;
    case EffectType::Projectile:
        for (const ProjectileData* projectile : effect._projectiles.list)
            largest = std::max(largest, Into(projectile, [&] {
                                   float ofPayloads = 0;
                                   // Leaves out a payload that points straight back to this
                                   // effect; longer loops are stopped by the projectile's place on
                                   // the path.
                                   for (const AbilityPayload& payload : projectile->_payloads)
                                       if (payload._abilityEffect && payload._abilityEffect.get() != &effect)
                                           ofPayloads = std::max(ofPayloads, OfEffect(*payload._abilityEffect, tags));
                                   return ofPayloads;
                               }));
        return largest;
    case EffectType::Hazard:
        for (const HazardData* hazard : effect._hazards.list)
            largest = std::max(largest, Into(hazard, [&] {
                                   return OfEffects({&hazard->_tickEffects, &hazard->_startEffects, &hazard->_endEffects}, tags);
                               }));
        return largest;
    // The chained ability is rated with the tags passed down to it, not with its own _damageTags.
    case EffectType::UseAbility:
    case EffectType::MoveToLocalOffset:
    case EffectType::MoveToAimingTarget: return effect._chainAbility ? OfAbility(*effect._chainAbility, tags) : 0;
    default: return 0;
    }
}

// Takes the best payload of all four phases. The ability is on the path meanwhile, so a chain that
// returns to it finds 0.
float Estimate::OfAbility(const AbilityData& ability, const std::vector<DamageTags>& tags) {
    return Into(&ability, [&] {
        float largest = 0;
        for (auto* payloads : {&ability._abilityPrecastPayloads, &ability._abilityStartPayloads, &ability._abilityTickPayloads,
                               &ability._abilityEndPayloads})
            for (const AbilityPayload& payload : *payloads)
                if (payload._abilityEffect)
                    largest = std::max(largest, OfEffect(*payload._abilityEffect, tags));
        return largest;
    });
}

}  // namespace

// Adds up how far each matching rating lies from neutral, then divides once. With a neutral value
// and a divider of 100, a melee rating of 120 and an area rating of 110 give 100 + 20 + 10 = 130,
// so 1.3. A tag listed twice counts once.
float StatUtility::GetDamageTypeMultiplier(const std::vector<DamageTags>& damageTags, const CombatGlobalsData& combatGlobals,
                                           const StatTypeIntDictionary& stats) {
    static constexpr std::pair<DamageTags, StatType> RATINGS[] = {
        {DamageTags::AoE, StatType::AoEDamageMultiplierRating},
        {DamageTags::DoT, StatType::BuffDamageMultiplierRating},
        {DamageTags::Casted, StatType::CastDamageMultiplierRating},
        {DamageTags::Melee, StatType::MeleeDamageMultiplierRating},
        {DamageTags::Projectile, StatType::ProjectileDamageMultiplierRating},
        {DamageTags::Summon, StatType::SummonDamageMultiplierRating},
    };
    int neutral = combatGlobals._damageTypeRatingDefaultValue;
    int rating = neutral;
    for (auto [tag, stat] : RATINGS)
        if (std::ranges::find(damageTags, tag) != damageTags.end())
            rating += stats.Get(stat, neutral) - neutral;
    // The cast comes before the division, so that the fraction is kept.
    return float(rating) / combatGlobals._damageTypeRatingDivider;
}

float StatUtility::GetTheoreticalDamageForPayload(const AbilityData& ability, const EffectData& payload, float levelMultVal,
                                                  const StatTypeIntDictionary& stats, float physMulti, float magMulti,
                                                  float critMultiplier, const std::vector<DamageTags>& damageTags,
                                                  const CombatGlobalsData& combatGlobals) {
    // The path starts with the ability that owns the payload, so an effect that chains back to it
    // adds nothing.
    Estimate estimate{stats, levelMultVal, physMulti, magMulti, critMultiplier, combatGlobals, {&ability}};
    return estimate.OfEffect(payload, damageTags);
}

float StatUtility::GetTheoreticalDamageForAbility(const AbilityData& ability, float levelAddVal,
                                                  const StatTypeIntDictionary& stats, float physMulti, float magMulti,
                                                  float critMultiplier, const std::vector<DamageTags>& damageTags,
                                                  const CombatGlobalsData& combatGlobals) {
    // The path must start empty here: OfAbility puts the ability on it by itself, and would return
    // 0 if it found it there already.
    return Estimate{stats, levelAddVal, physMulti, magMulti, critMultiplier, combatGlobals, {}}.OfAbility(ability, damageTags);
}

// Stores addresses, not copies: `more` must outlive `modifiers` and must not grow afterwards.
static void Append(StatModifiers& modifiers, const std::vector<StatModifier>& more) {
    for (const StatModifier& modifier : more)
        modifiers.push_back(&modifier);
}

static bool Helps(const StatModifier& modifier) {
    return modifier.Value > (modifier.ModifierType == StatModifierType::Multiplicative ? 1.0f : 0.0f);
}

// The first affiliation filter decides, whatever follows it. An ability without one is not taken
// to aim at enemies.
static bool AimsAtEnemies(const AbilityData& ability) {
    for (const TargetingFilter& filter : ability._targetRequirements)
        if (filter._type == TargetFilter::MatchesAfiiliation)
            return filter._targetAffiliation == TargetAffiliation::Enemy;
    return false;
}

// The active ability is listed at every tier; the others need their _minTier. The pointers lead
// into classData, which must outlive the list.
static std::vector<const IUnlockableAbility*> AvailableAbilities(const CharacterClassData& classData, int tier) {
    std::vector<const IUnlockableAbility*> abilities{&classData._activeAbility};
    if (classData._epicAbility._ability && tier >= classData._epicAbility._minTier)
        abilities.push_back(&classData._epicAbility);
    for (const UnlockableAbilityWrapper& ability : classData._unlockableAbilities)
        if (ability._minTier <= tier)
            abilities.push_back(&ability);
    return abilities;
}

float StatUtility::GetBestDamageForCharacter(const Character& character, const CharacterClassData& classData,
                                             const std::vector<std::shared_ptr<const Mod>>* mods,
                                             const std::vector<BuffUsageInfo>* buffsRecieved, StaticDataManager& dataManager) {
    const GlobalsData& globals = *dataManager.Globals();
    const CombatGlobalsData& combatGlobals = *globals._combatGlobals;

    StatModifiers equipment, tier, buffs;
    // Owns the modifiers that are built here, since the lists above hold only pointers. When the
    // outer vector grows, the inner ones are moved and their elements stay where they are, so
    // those pointers remain valid.
    std::vector<std::vector<StatModifier>> made;
    for (auto& [slot, id] : character.Equipment)
        if (const EquipmentData* item = dataManager.Get<EquipmentData>(id))
            Append(equipment, item->_statModifiers);
    // Tiers count from 1, so tier 1 reads index 0. A tier of 0 would wrap round to a huge index.
    for (const BuffDataReference& buff : globals._characterTierBuffs.at(size_t(character.CurrentTier - 1)).list)
        Append(tier, buff->_statModifiers);
    // Mods join the tier group, so they are applied and rounded together with the tier buffs,
    // after gear and before received buffs.
    if (mods)
        for (auto& mod : *mods)
            Append(tier, made.emplace_back(ModsUtility::GetStatModifiers(mod.get(), dataManager)));
    if (buffsRecieved)
        for (const BuffUsageInfo& received : *buffsRecieved)
            if (const BuffData* buff = dataManager.Get<BuffData>(received.BuffId)) {
                // Filled completely before Append takes addresses, because growing it later would
                // leave them dangling. A positive OverrideVal replaces the value of each modifier
                // and skips the Helps test; otherwise only helpful modifiers are taken.
                auto& overrides = made.emplace_back();
                for (const StatModifier& modifier : buff->_statModifiers)
                    if (received.OverrideVal > 0)
                        overrides.emplace_back(modifier.StatType, modifier.ModifierType, received.OverrideVal);
                    else if (Helps(modifier))
                        buffs.push_back(&modifier);
                Append(buffs, overrides);
            }

    // Captures the lists by reference, so it must be called only after they are filled.
    auto calculate = [&](StatType stat, int defaultValue) {
        return CalculateStat(stat, &classData, character.CurrentLevel, equipment, tier, buffs, defaultValue);
    };
    // The better power serves both kinds of damage: 120 physical and 300 magical give 300 for
    // each.
    int power = std::max(calculate(StatType::PhysicalPower, 0), calculate(StatType::MagicalPower, 0));
    // Applied in full to each hit that scales with power, with no crit chance, because the
    // estimate is of the best case.
    float critMultiplier = CalculateCritMultiplier(calculate(StatType::CritDamageRating, 0), globals);
    float physMulti = CalculatePhysicalStatMultiplier(calculate(StatType::PhysicalAttackMultiplier, 0), globals);
    float magMulti = CalculateMagicStatMultiplier(calculate(StatType::MagicalAttackMultiplier, 0), globals);
    StatTypeIntDictionary stats;
    stats[StatType::PhysicalPower] = power;
    stats[StatType::MagicalPower] = power;
    for (StatType stat : {StatType::HealPower, StatType::CastDamageMultiplierRating, StatType::AoEDamageMultiplierRating,
                          StatType::BuffDamageMultiplierRating, StatType::MeleeDamageMultiplierRating,
                          StatType::ProjectileDamageMultiplierRating, StatType::SummonDamageMultiplierRating})
        stats[stat] = calculate(stat, combatGlobals._damageTypeRatingDefaultValue);

    float best = 0;
    for (const IUnlockableAbility* candidate : AvailableAbilities(classData, character.CurrentTier)) {
        // One entry without an ability ends the whole calculation, instead of being passed over.
        if (!candidate->Ability())
            throw std::invalid_argument(classData._guid + " lacks an ability");
        int level = CharacterUtils::AbilityUpgradeLevel(&character, candidate->Ability()->_guid);
        // The targeting, payloads and tags below come from the record for this level, which is
        // looked up through the base ability's _guid.
        const AbilityData& ability = *CharacterUtils::GetAbilityAtLevel(candidate, level);
        if (!AimsAtEnemies(ability))
            continue;
        auto& levels = candidate->LevelData();
        // Levels count from 1: level 2 reads levels[1]. Level 0, or level 3 with only two entries,
        // falls back to a factor of 1. Testing level first keeps level - 1 from going negative.
        float levelMultiplier = level >= 1 && levels.size() >= size_t(level) ? levels[size_t(level - 1)]._statValueDelta : 1;
        best = std::max(best, GetTheoreticalDamageForAbility(ability, levelMultiplier, stats, physMulti, magMulti, critMultiplier,
                                                             ability._damageTags, combatGlobals));
    }
    // Stays 0 if no available ability aims at enemies.
    return best;
}
