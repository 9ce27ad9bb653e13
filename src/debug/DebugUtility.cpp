#include "debug/DebugUtility.h"
#include "core/ClientBootstrap.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"

void DebugUtility::SetRunInBackground(bool on) { Device::SetRunInBackground(on); }

void DebugUtility::SetForceLoginPanel(bool on) { Preferences::SetInt(FORCE_LOGIN_PANEL, on); }

void DebugUtility::SetUseLocalHost(bool on) {
    Preferences::SetInt(USE_LOCAL_HOST, on);
    ClientBootstrap::SoftReset();
}

void DebugUtility::SetIgnoreClientVersion(bool on) {
    Preferences::SetInt(IGNORE_CLIENT_VERSION, on);
    ClientBootstrap::SoftReset();
}

void DebugUtility::SetForceRecommendedDifficulty(bool on) { Preferences::SetInt(FORCE_CHARACTERS_ON_LEVEL_GEAR, on); }
void DebugUtility::SetIgnoreMinGearRequirements(bool on) { Preferences::SetInt(IGNORE_MIN_GEAR_REQUIREMENTS, on); }
