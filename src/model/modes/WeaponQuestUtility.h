#pragma once

struct BattleData;
struct Character;
struct EquipmentData;

/// Weapons that no smith can make: a hero earns each in a battle of its own.
struct WeaponQuestUtility {
    static bool IsEarned(const EquipmentData& weapon);
    /// The weapon that waits in that battle, if there is one.
    static EquipmentData* GetPrize(const BattleData& battle);
    /// What he would bring home from there: his next weapon, if he can carry it already. Otherwise nothing.
    static EquipmentData* GetWeaponFor(const Character* seeker, const BattleData& quest);
    /// Where a weapon waits, only somebody who would bring it home.
    static bool MayGo(const Character* hero, const BattleData& battle);
};
