#pragma once

struct LootRarityData;

/// A developer's hand in the running battle. No rule reads the switches: they do only what setting them does.
class BattleCheats {
public:
    /// It ends as a battle that was given up.
    static void InstaWin();
    static void KillAllEnemies();
    /// Where the first enemy stands.
    static void LootDrop(const LootRarityData& rarity);
    static void LootDropTest();
    static void LootDropTest2();

    /// Switched on, both start all cooldowns of their side.
    static bool NoCooldownsAlly() { return _noCooldownsAlly; }
    static void SetNoCooldownsAlly(bool on);
    static bool NoCooldownsEnemy() { return _noCooldownEnemy; }
    static void SetNoCooldownsEnemy(bool on);
    static bool InvincibilityAlly() { return _invincibilityAlly; }
    static void SetInvincibilityAlly(bool on);
    static bool InvincibilityEnemy() { return _invincibilityEnemy; }
    static void SetInvincibilityEnemy(bool on);
    static bool TapToKill() { return _tapToKill; }
    static void SetTapToKill(bool on);
    static inline bool IgnoreCombatTimeout = false, AlwaysCrit = false, AlwaysBlock = false;

private:
    static inline bool _noCooldownsAlly = false, _noCooldownEnemy = false;
    static inline bool _invincibilityEnemy = false, _invincibilityAlly = false, _tapToKill = false;
};
