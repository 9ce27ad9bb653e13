/*
 * Computes a character's stats from class, level, gear, buffs, tier and mods, and the power
 * ratings of both teams in a battle result. A stat starts from a base value, which is a global
 * default or the class's curve at the given level, and a `Stat` then takes the modifiers. Gear and
 * buffs lead to a full value, while tier and mods are answered as the gain over a value that the
 * caller supplies. The ratings add up the power level that `CharacterUtils` gives for each known
 * member.
 */
#include "model/characters/CharacterStats.h"
#include "model/abilities/BuffData.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/ModsUtility.h"
#include "model/data/Records.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleResult.h"
#include "model/stats/Stat.h"
#include "model/stats/StatCurveData.h"
#include "model/units/UnitData.h"
#include <stdexcept>

// Throws where the class is missing, so callers can use the reference without a test.
static const CharacterClassData& ClassOf(const Character* character) {
    if (const CharacterClassData* characterClass = CharacterUtils::GetCharacterClass(character))
        return *characterClass;
    throw std::invalid_argument(character->UnitDataID + " has no character class");
}

// Shield points are kept away from the curve lookup, which makes their base value 0.
static StatCurveData* CurveOf(const CharacterClassData& characterClass, StatType stat) {
    return stat == StatType::ShieldPoints ? nullptr : StatUtility::GetStatCurve(characterClass, stat);
}

// Stats named in the switch have the same default for every class and level. The others follow the
// class's curve, and a stat without a curve starts at 0.
static int BaseValue(const CharacterClassData& characterClass, StatType stat, int level) {
    const CombatGlobalsData& globals = *Records().Globals()->_combatGlobals;
    switch (stat) {
    case StatType::CooldownSpeed: return globals._defaultCooldownSpeed;
    case StatType::CastSpeed: return globals._defaultCastSpeed;
    case StatType::AccuracyRating: return globals._defaultAccuracyRating;
    case StatType::HealRecieveRating: return globals._defaultHealReceiveRating;
    case StatType::SkillSpeed: return globals._defaultSkillSpeed;
    case StatType::ActiveAbilityCooldownSpeed: return globals._defaultActiveAbilityCooldownSpeed;
    case StatType::LeechRating: return globals._defaultLeechRating;
    case StatType::GlobalCoolDown: return globals._defaultGlobalCooldownRating;
    case StatType::StartingCooldownSpeed: return globals._defaultStartingCooldownSpeedMultiplier;
    // These multiplier ratings share a single default.
    case StatType::CastDamageMultiplierRating:
    case StatType::BuffDamageMultiplierRating:
    case StatType::SummonDamageMultiplierRating:
    case StatType::ProjectileDamageMultiplierRating:
    case StatType::HazardDamageMultiplierRating:
    case StatType::MeleeDamageMultiplierRating:
    case StatType::AoEDamageMultiplierRating:
    case StatType::CastDamageRecieveMultiplierRating:
    case StatType::BuffDamageRecieveMultiplierRating:
    case StatType::SummonDamageRecieveMultiplierRating:
    case StatType::ProjectileDamageRecieveMultiplierRating:
    case StatType::MeleeDamageRecieveMultiplierRating:
    case StatType::AoEDamageRecieveMultiplierRating: return globals._damageTypeRatingDefaultValue;
    default: break;
    }
    const StatCurveData* curve = CurveOf(characterClass, stat);
    return curve ? curve->Evaluate(level) : 0;
}

StatCurveData* CharacterStats::GetStatCurveForStatType(const Character* character, StatType stat) {
    return CurveOf(ClassOf(character), stat);
}

// `ClassSpecial` is replaced by the stat that it stands for in this class before the lookup,
// because `BaseValue` has no case for it.
int CharacterStats::GetBaseValueForStat(const Character* character, StatType stat, int level) {
    const CharacterClassData& characterClass = ClassOf(character);
    return BaseValue(characterClass, stat == StatType::ClassSpecial ? characterClass._classSpecialStat : stat, level);
}

int CharacterStats::GetStatValueWithEquipment(const Character* character, StatType stat, int level,
                                              const StaticDataManager& dataManager, const std::vector<BuffData*>* buffs) {
    StatType special = ClassOf(character)._classSpecialStat;
    Stat value(stat, GetBaseValueForStat(character, stat, level), true);
    auto add = [&](const std::vector<StatModifier>& modifiers) {
        // A modifier of `ClassSpecial` also counts when the stat asked for is the special one of
        // this class. For a class whose special stat is `HitPoints`, it raises `HitPoints` and
        // leaves other named stats alone.
        for (const StatModifier& modifier : modifiers)
            if (modifier.StatType == stat || (modifier.StatType == StatType::ClassSpecial && stat == special))
                value.AddModifier(&modifier);
    };
    // An id without a record is skipped, so gear that the data doesn't know adds nothing.
    for (auto& [slot, id] : character->Equipment)
        if (const EquipmentData* item = dataManager.Get<EquipmentData>(id, true))
            add(item->_statModifiers);
    // Gear is baked before the first buff is added, and the buffs get a round of their own. Moving
    // this line below them would bake both groups together.
    value.BakeModifiers();
    if (buffs) {
        for (const BuffData* buff : *buffs)
            if (buff)
                add(buff->_statModifiers);
        value.BakeModifiers();
    }
    return value.Current();
}

// Matches the stat literally: unlike the sum with equipment, it doesn't translate `ClassSpecial`.
static void AddExactly(Stat& value, const std::vector<StatModifier>& modifiers) {
    for (const StatModifier& modifier : modifiers)
        if (modifier.StatType == value.StatType)
            value.AddModifier(&modifier);
}

// Tiers count from 1 and the list from 0, so tier 3 reads entry 2. Tier 0 is raised to 1 and
// shares the first entry. A tier beyond the list makes `at` throw.
std::vector<BuffData*> CharacterStats::GetTierBuffs(const Character* character, StaticDataManager& dataManager) {
    auto& buffs = dataManager.Globals()->_characterTierBuffs.at(std::max(character->CurrentTier, 1) - 1).list;
    return {buffs.begin(), buffs.end()};
}

// Returns only the gain: if the buffs raise 100 to 120, the answer is 20.
int CharacterStats::GetStatsFromTier(const Character* character, StatType stat, int statValue, StaticDataManager& dataManager) {
    Stat value(stat, statValue, true);
    for (const BuffData* buff : GetTierBuffs(character, dataManager))
        if (buff)
            AddExactly(value, buff->_statModifiers);
    return value.Max() - statValue;
}

int CharacterStats::GetStatsFromMods(const Character* character, StatType stat, int statValue,
                                     const StaticDataManager& dataManager, const ModInventory& inventory) {
    Stat value(stat, statValue, true);
    // Each mod's modifiers must live as long as `value` is read. When the outer vector grows, the
    // inner ones are moved and their elements stay in place, so the pointers already handed over
    // remain valid.
    std::vector<std::vector<StatModifier>> modifiers;  // the stat points at them
    for (auto& mod : CharacterUtils::GetEquippedMods(character, inventory))
        AddExactly(value, modifiers.emplace_back(ModsUtility::GetStatModifiers(mod.get(), dataManager)));
    return value.Max() - statValue;
}

// Pays for one tier after another, with the curve at the current tier as the price of the next. If
// tier 1 costs 10, tier 2 costs 20 and tier 3 costs 40, then 35 shards from tier 1 lead to tier 3
// with 5 in `finalShards`.
int CharacterStats::DetermineTierProgressFromShards(int shardAmountEarned, int originalTier, int& finalShards) {
    const StatCurveData& curve = *Records().Globals()->_characterShardCurve;
    int tier = originalTier;
    finalShards = shardAmountEarned;
    // A price of 0 or less ends the climb; otherwise such a tier would cost nothing and the loop
    // might never stop.
    for (int needed; finalShards > 0 && (needed = curve.Evaluate(tier)) > 0 && finalShards >= needed; tier++)
        finalShards -= needed;
    return tier;
}

// True when the result brings no mods although the character's board has some. Where no current
// board is named, the first board of the unit is taken instead.
static bool LacksMods(const CharacterBattleResult& result) {
    if (result.EquippedMods)
        return false;
    std::string board = result.Character->CurrentModBoard;
    if (const UnitData* unit = board.empty() ? CharacterUtils::GetUnitData(result.Character.get()) : nullptr)
        if (!unit->_modBoards.list.empty())
            board = unit->_modBoards.list.front()._guid;
    const ModBoard* used = result.Character->ModBoards.Find(board);
    return used && !used->EquippedMods.empty();
}

static int PowerRatingOf(const std::vector<CharacterBattleResult>& team, const char* side) {
    // Summed in 64 bits, so that the total can't overflow an `int` before it is converted at the
    // end.
    int64_t sum = 0;
    for (const CharacterBattleResult& result : team) {
        if (!CharacterStats::IsKnown(result))
            continue;
        // Only logged: the member still counts towards the rating, with whatever power the
        // incomplete result gives.
        if (LacksMods(result))
            Log::Error("missing mod data for {0} character in battle result", side);
        sum += CharacterUtils::CalculatePowerLevel(result, Records());
    }
    return ToInt(double(sum));
}

// False without a character and for a unit that the records don't have. The ratings leave such
// members out instead of failing on them.
bool CharacterStats::IsKnown(const CharacterBattleResult& member) {
    return member.Character && Records().Get<UnitData>(member.Character->UnitDataID, true);
}

int CharacterStats::CalculateTeamPowerRating(const BattleResult& battleResult) {
    return PowerRatingOf(battleResult.CharacterResults, "PLAYER");
}

// Works like the rating of the player's team, but on the enemy list and with its own word in the
// log.
int CharacterStats::CalculateEnemyTeamPowerRating(const BattleResult& battleResult) {
    return PowerRatingOf(battleResult.EnemyCharacterResults, "ENEMY");
}
