#pragma once
#include "model/abilities/AbilityData.h"
#include "model/stats/StatModifier.h"

struct BuffUsageInfo;
struct Character;
struct CharacterClassData;
struct ClassData;
struct CombatGlobalsData;
struct GlobalsData;
struct Mod;
struct StatCurveData;
class StaticDataManager;

using StatModifiers = std::vector<const StatModifier*>;

/// What a class, a level and modifiers make of a stat; and how hard a character could hit.
struct StatUtility {
    /// By level; nothing for a stat that doesn't come from the class.
    static StatCurveData* GetStatCurve(const ClassData& classData, StatType stat);
    /// Gear, tier and buffs act one after the other: each rounds down what the last one left.
    static int CalculateStat(StatType stat, const CharacterClassData* classData, int level, const StatModifiers& equipMod,
                             const StatModifiers& tierMods, const StatModifiers& buffMods, int defaultValue);
    static void GetStatModifiers(StatType stat, const CharacterClassData* classData, const StatModifiers& allMods,
                                 StatModifiers& multiplier, StatModifiers& add);
    static int CalculateMaxWithModifiers(int baseValue, const StatModifiers& multiplicativeModifiers,
                                         const StatModifiers& additiveModifiers);
    /// The same before it is cut to a whole number.
    static float ApplyModifiers(int baseValue, const StatModifiers& multiplicativeModifiers,
                                const StatModifiers& additiveModifiers);

    static float CalculateCritMultiplier(int critPower, const GlobalsData& globals);
    static float CalculatePhysicalStatMultiplier(int physStat, const GlobalsData& globals);
    static float CalculateMagicStatMultiplier(int magStat, const GlobalsData& globals);
    static float CalculateLeechMultiplier(int leechRating, const GlobalsData& globals);

    /// The best single hit of the abilities that the character has and that aim at enemies.
    static float GetBestDamageForCharacter(const Character& character, const CharacterClassData& classData,
                                           const std::vector<std::shared_ptr<const Mod>>* mods,
                                           const std::vector<BuffUsageInfo>* buffsRecieved, StaticDataManager& dataManager);
    static float GetTheoreticalDamageForAbility(const AbilityData& ability, float levelAddVal, const StatTypeIntDictionary& stats,
                                                float physMulti, float magMulti, float critMultiplier,
                                                const std::vector<DamageTags>& damageTags,
                                                const CombatGlobalsData& combatGlobals);
    static float GetTheoreticalDamageForPayload(const AbilityData& ability, const EffectData& payload, float levelMultVal,
                                                const StatTypeIntDictionary& stats, float physMulti, float magMulti,
                                                float critMultiplier, const std::vector<DamageTags>& damageTags,
                                                const CombatGlobalsData& combatGlobals);
    static float GetDamageTypeMultiplier(const std::vector<DamageTags>& damageTags, const CombatGlobalsData& combatGlobals,
                                         const StatTypeIntDictionary& stats);
};
