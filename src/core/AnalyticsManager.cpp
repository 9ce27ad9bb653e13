#include "core/AnalyticsManager.h"
#include "engine/device/Analytics.h"
#include "net/NetworkSettings.h"

FIELDS(AnalyticsManager)

void AnalyticsManager::Setup() { Start(StartGoogleFirebase()); }

Task<> AnalyticsManager::StartGoogleFirebase() {
    std::string status = co_await Analytics::Second.CheckDependencies();
    if (status != "Available") {
        Log::Error("Firebase: Could not resolve all Firebase dependencies: " + status);
        co_return;
    }
    Analytics::Second.SetCollection(true);
    Analytics::Second.SetSessionTimeout(3600);
}

void AnalyticsManager::TrackEvent(const std::string& eventId, const std::optional<Properties>& properties) {
    if (!properties) {
        Analytics::First.TrackEvent(eventId);
        Analytics::Second.TrackEvent(eventId);
        return;
    }
    AnalyticsService::Parameters parameters(properties->begin(), properties->end());
    Analytics::First.TrackEvent(eventId, parameters);
    URLEnvironment environment = NetworkSettings::Environment();
    parameters.emplace_back("Environment", *NamesOf(environment).NameOf(int(environment)));
    Analytics::Second.TrackEvent(eventId, std::move(parameters));
}
