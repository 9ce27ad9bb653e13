#pragma once

struct BattleData;
struct Character;
struct EquipmentData;

/// Weapons that no smith can make: a hero earns each in a battle of its own.
struct WeaponQuestUtility {
    static bool IsEarned(const EquipmentData& weapon);
    /// What he would bring home from there: his next weapon, if he can carry it already. Otherwise nothing.
    static EquipmentData* GetWeaponFor(const Character* seeker, const BattleData& quest);
};
