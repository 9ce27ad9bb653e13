#include "debug/DebugUtility.h"
#include "engine/device/Preferences.h"

void DebugUtility::SetForceLoginPanel(bool on) { Preferences::SetInt(FORCE_LOGIN_PANEL, on); }
void DebugUtility::SetForceRecommendedDifficulty(bool on) { Preferences::SetInt(FORCE_CHARACTERS_ON_LEVEL_GEAR, on); }
void DebugUtility::SetIgnoreMinGearRequirements(bool on) { Preferences::SetInt(IGNORE_MIN_GEAR_REQUIREMENTS, on); }
