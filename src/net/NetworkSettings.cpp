#include "net/NetworkSettings.h"
#include "engine/base/MemberName.h"
#include "services/Settings.h"

static bool IsKnown(URLEnvironment environment) {
    return environment >= URLEnvironment::Local && environment <= URLEnvironment::Staging;
}

void NetworkSettings::SetEnvironment(URLEnvironment environment) {
    _environment = environment;
    SetAddressablesPath(environment);
}

void NetworkSettings::SetAddressablesPath(URLEnvironment environment) {
    if (IsKnown(environment))
        _addressablesLoadPath = MemberName(environment == URLEnvironment::Local ? URLEnvironment::Development : environment);
}

std::string NetworkSettings::GameServerUrl(URLEnvironment urlEnvironment) {
    switch (urlEnvironment) {
    case URLEnvironment::Local: return Settings::Get("localGameServer");
    case URLEnvironment::Development:
    case URLEnvironment::Staging: return Settings::Get("developmentGameServer");
    case URLEnvironment::Production: return Settings::Get("productionGameServer");
    }
    return {};
}

std::string NetworkSettings::ContentUrl() { return Settings::Get("contentServer") + _addressablesLoadPath; }

std::string NetworkSettings::NakamaUrl() {
    if (!IsKnown(_environment))
        return {};
    return Settings::Get(_environment == URLEnvironment::Production ? "productionRealtimeHost" : "developmentRealtimeHost");
}

std::string NetworkSettings::NakamaKey() { return IsKnown(_environment) ? Settings::Get("realtimeKey") : ""; }
std::string NetworkSettings::NakamaScheme() { return Settings::Get("realtimeScheme"); }
int NetworkSettings::NakamaPort() { return std::atoi(Settings::Get("realtimePort").c_str()); }
