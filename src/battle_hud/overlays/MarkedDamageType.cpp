/*
 * Picks one damage type for a unit, from its class if the player controls it and from its defence
 * stats if not.
 */
#include "battle_hud/overlays/MarkedDamageType.h"
#include "combat/units/Unit.h"
#include "model/characters/CharacterClassData.h"
#include "model/globals/CombatGlobalsData.h"

std::optional<ClassDamageType> MarkedDamageType(const Unit& unit, StatType physicalStat) {
    auto holds = [&](ClassDamageType type, StatType stat) {
        if (unit.PlayerControlled)
            return unit.CharacterClassData && unit.CharacterClassData->_damageType == type;
        // Strictly above the default: a defence equal to it earns no sign.
        return unit.Stats.Current(stat) > unit.CombatGlobals()._damageTypeRatingDefaultValue;
    };
    // Physical is asked first, so it wins when both defences are raised.
    if (holds(ClassDamageType::Physical, physicalStat))
        return ClassDamageType::Physical;
    if (holds(ClassDamageType::Magical, StatType::MagicalDefenseMultiplier))
        return ClassDamageType::Magical;
    return {};
}
