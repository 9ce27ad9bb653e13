/*
 * Enters switches, numbers and stored settings in the list of debug members, from which the menu
 * makes its controls. The first entries name a variable, which its toggle or slider changes
 * directly. The last six pair a getter with a setter, because a change there has to reach the
 * device or the preferences. Two of those setters also ask for a soft reset once the value is
 * stored. A value in a plain variable is not written to the preferences here.
 */
#include "services/DebugUtility.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "services/ClientBootstrap.h"
#include "services/DebugMember.h"

// The text is the entry's place in the menu: each part before a slash is a folder, so this one
// appears as `Enable All Challenges` inside `Features`. Folders need no entry of their own. The
// whole text must be unique, since the menu logs an error for a second entry at the same place and
// drops it.
DEBUG_MEMBER(DebugUtility::DebugEnableAllChallenges, DebugToggleAttribute("Features/Enable All Challenges"))
DEBUG_MEMBER(DebugUtility::ShowMissingRecordMatches, DebugToggleAttribute("Pvp/Show Matches w Missing Records"))
DEBUG_MEMBER(DebugUtility::UnlockAllAbilities, DebugToggleAttribute("Characters/Unlock All Abilities"))
DEBUG_MEMBER(DebugUtility::WeaponQuestsAllUnlocked, DebugToggleAttribute("Weapon Quests/Force All Unlocked"))
DEBUG_MEMBER(DebugUtility::IgnoreMinSquadCountRequirements, DebugToggleAttribute("Combat/Ignore Min Squad Size"))
DEBUG_MEMBER(DebugUtility::CombatLessCharacterMovement,
             DebugToggleAttribute("Combat AI/Expiremental - Lazy movement on avoid danger"))
DEBUG_MEMBER(DebugUtility::CombatCancelAvoidUnitsAction, DebugToggleAttribute("Combat AI/Expiremental - Cancel Avoid Units"))
DEBUG_MEMBER(DebugUtility::CombatAISkipValidateCurrentCommand,
             DebugToggleAttribute("Combat AI/Expiremental - Disable ValidateCurrentCommand"))
DEBUG_MEMBER(DebugUtility::Debug_DashToHomeState, DebugToggleAttribute("Combat AI/Dash to home position"))
DEBUG_MEMBER(DebugUtility::TriggerActiveAbilityCooldownsForWholeSquad,
             DebugToggleAttribute("Combat AI/Trigger leader ability CDs for all squad members"))
DEBUG_MEMBER(DebugUtility::Pvp_MirrorMatch, DebugToggleAttribute("Pvp/Mirror Player Chars"))
DEBUG_MEMBER(DebugUtility::Pvp_RandomMatch, DebugToggleAttribute("Pvp/Random Opponent Chars"))
DEBUG_MEMBER(DebugUtility::Pvp_EnemyMatchStats, DebugToggleAttribute("Pvp/Match player char stats"))
DEBUG_MEMBER(DebugUtility::Pvp_ApplyCheatsToEnemy, DebugToggleAttribute("Pvp/Apply Combat Cheats to enemy"))
DEBUG_MEMBER(DebugUtility::ClientOnly, DebugToggleAttribute("Time Offset/Client Only (Cheat Test)"))
DEBUG_MEMBER(DebugUtility::ForceCharacterLevel, DebugIntSliderAttribute("Combat/Force Character Level", 0, 100))
DEBUG_MEMBER(DebugUtility::ForceCharacterTier, DebugIntSliderAttribute("Combat/Force Character Tier", 0, 6))
DEBUG_MEMBER(DebugUtility::ForceCharacterEquipment, DebugIntSliderAttribute("Combat/Force Character Equipment", 0, 20))
DEBUG_MEMBER(DebugUtility::ForceCharacterAbilityLevel, DebugIntSliderAttribute("Combat/Force Character Ability Level", 0, 5))
DEBUG_MEMBER(DebugUtility::TimeOffsetMonth, DebugIntSliderAttribute("Time Offset/Month", 1, 12, 3))
DEBUG_MEMBER(DebugUtility::TimeOffsetDay, DebugIntSliderAttribute("Time Offset/Day", 1, 31, 2))
DEBUG_MEMBER(DebugProperty(DebugUtility::RunInBackground, DebugUtility::SetRunInBackground),
             DebugToggleAttribute("Debug/RunInBackground"))
DEBUG_MEMBER(DebugProperty(DebugUtility::ForceLoginPanel, DebugUtility::SetForceLoginPanel),
             DebugToggleAttribute("Network/Force Login Panel"))
DEBUG_MEMBER(DebugProperty(DebugUtility::UseLocalHost, DebugUtility::SetUseLocalHost),
             DebugToggleAttribute("Network/Use LocalHost"))
DEBUG_MEMBER(DebugProperty(DebugUtility::IgnoreClientVersion, DebugUtility::SetIgnoreClientVersion),
             DebugToggleAttribute("Network/Ignore Client Version"))
DEBUG_MEMBER(DebugProperty(DebugUtility::ForceRecommendedDifficulty, DebugUtility::SetForceRecommendedDifficulty),
             DebugToggleAttribute("Combat/Force Recommended Difficulty"))
DEBUG_MEMBER(DebugProperty(DebugUtility::IgnoreMinGearRequirements, DebugUtility::SetIgnoreMinGearRequirements),
             DebugToggleAttribute("Combat/Ignore Min Gear"))

void DebugUtility::SetRunInBackground(bool on) { Device::SetRunInBackground(on); }

// Stored as 1 or 0, as the preferences take an int. No reset follows, so code that has already
// read the setting keeps what it read.
void DebugUtility::SetForceLoginPanel(bool on) { Preferences::SetInt(FORCE_LOGIN_PANEL, on); }

void DebugUtility::SetUseLocalHost(bool on) {
    // Stored before the reset, so that whatever starts again finds the new value.
    Preferences::SetInt(USE_LOCAL_HOST, on);
    ClientBootstrap::SoftReset();
}

void DebugUtility::SetIgnoreClientVersion(bool on) {
    Preferences::SetInt(IGNORE_CLIENT_VERSION, on);
    // As with the local host, the reset comes last. Asked for before the value is stored, it could
    // start the client with the old one.
    ClientBootstrap::SoftReset();
}

// The preference's key is named differently from the member, so search for the key to find who
// else uses the setting.
void DebugUtility::SetForceRecommendedDifficulty(bool on) { Preferences::SetInt(FORCE_CHARACTERS_ON_LEVEL_GEAR, on); }
void DebugUtility::SetIgnoreMinGearRequirements(bool on) { Preferences::SetInt(IGNORE_MIN_GEAR_REQUIREMENTS, on); }
