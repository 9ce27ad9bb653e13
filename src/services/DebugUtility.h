#pragma once

/// A developer's switches and actions. Nobody touches them in a normal run, so the game plays as they stand here.
struct DebugUtility {
    static inline bool DebugEnableAllChallenges = false;
    static inline bool ShowMissingRecordMatches = false;
    static inline bool UnlockAllAbilities = false;
    static inline bool WeaponQuestsAllUnlocked = false;
    static inline bool IgnoreMinSquadCountRequirements = false;
    static inline int ForceCharacterLevel = 0;
    static inline int ForceCharacterTier = 0;
    static inline int ForceCharacterEquipment = 0;
    static inline int ForceCharacterAbilityLevel = 0;  // of abilities at a unit's spawn; 0 leaves them
    static inline bool CombatLessCharacterMovement = true;
    static inline bool CombatCancelAvoidUnitsAction = true;
    static inline bool CombatAISkipValidateCurrentCommand = false;
    static inline bool Debug_DashToHomeState = true;
    static inline bool TriggerActiveAbilityCooldownsForWholeSquad = false;
    static inline bool Pvp_MirrorMatch = false;  // the opponent brings the player's own characters
    static inline bool Pvp_RandomMatch = false;  // or any, if not that
    static inline bool Pvp_EnemyMatchStats = false;
    static inline bool Pvp_ApplyCheatsToEnemy = false;
    static inline int TimeOffsetMonth = 0;  // of the server's clock, since the last sign-in
    static inline int TimeOffsetDay = 0;
    static inline bool ClientOnly = false;

    static bool RunInBackground() { return false; }  // always off here; only the device is told
    static void SetRunInBackground(bool on);

    // Remembered on the device, but always off: only a developer's build would read them back.
    static constexpr const char* FORCE_LOGIN_PANEL = "ForceLoginPanel";
    static constexpr const char* USE_LOCAL_HOST = "UseLocalHost";
    static constexpr const char* IGNORE_CLIENT_VERSION = "Ignore Client Version";
    static constexpr const char* FORCE_CHARACTERS_ON_LEVEL_GEAR = "ForceLevelGearOnDifficulty";
    static constexpr const char* IGNORE_MIN_GEAR_REQUIREMENTS = "IgnoreMinGearRequirements";

    static bool ForceLoginPanel() { return false; }
    static void SetForceLoginPanel(bool on);
    static bool UseLocalHost() { return false; }
    static void SetUseLocalHost(bool on);  // starts the client anew, like the next
    static bool IgnoreClientVersion() { return false; }
    static void SetIgnoreClientVersion(bool on);
    static bool ForceRecommendedDifficulty() { return false; }
    static void SetForceRecommendedDifficulty(bool on);
    static bool IgnoreMinGearRequirements() { return false; }
    static void SetIgnoreMinGearRequirements(bool on);

    static bool ShowPerformanceTracker() { return _performanceEnabled; }
    static void SetShowPerformanceTracker(bool on);
    static bool ConsoleIsVisible();
    static void SetConsoleIsVisible(bool on);
    static float TimeScale();  // of battles
    static void SetTimeScale(float scale);
    static bool EnableCharacterRenderTest() { return _enableCharacterRenderTest; }
    static void SetEnableCharacterRenderTest(bool on);  // on the units that there are now

    static void ForceGetAccount();
    static void ForceCrash();
    /// Starts the client anew.
    static void ClearAssetCache();
    static void PrintCacheSizes();
    static void DebugRaidSelect();
    static void TrainingDummyShortcut();
    /// Each switches its colliders' objects off and on again.
    static void ForceCollidersReset();
    static void ForceUnitColliderReset();
    static void ForceTriggerColliderReset();
    /// To the next day that has TimeOffsetMonth and TimeOffsetDay. Throws when this year has none.
    static void TimeOffsetApply();
    static void PrintUtcTime() {}
    /// The player may take part in his alliance's raids at once.
    static void ClearAllianceJoinTimer();
    /// The node that the raid's map shows from near.
    static void ForceCompleteRaidNode();
    static void ForceRaidTimeout();
    /// Those who have fought in the raid may fight again.
    static void RaidResetCharacters();
    static void AddAllianceRaidCurrency();

private:
    static inline bool _performanceEnabled = false, _enableCharacterRenderTest = false;
};
