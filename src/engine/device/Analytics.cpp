/*
 * Keeps what an analytics service is told in the object's own fields, where events pile up and a
 * user property replaces its namesake.
 */
#include "engine/device/Analytics.h"
#include <algorithm>

static constexpr size_t MOST_EVENTS = 1000;

void AnalyticsService::TrackEvent(std::string name, std::optional<Parameters> parameters) {
    if (IsBroken)
        throw std::runtime_error(Answers.Error);
    // At 1000 events the oldest 500 go at once, so the new one becomes number 501.
    if (Events.size() >= MOST_EVENTS)
        Events.erase(Events.begin(), Events.begin() + MOST_EVENTS / 2);
    Events.push_back({std::move(name), std::move(parameters)});
}

void AnalyticsService::SetUserId(std::string id) { UserId = std::move(id); }
void AnalyticsService::SetUserProperty(std::string name, std::string text) {
    // A name that comes again moves to the end with its new text.
    std::erase_if(UserProperties, [&](auto& property) { return property.first == name; });
    UserProperties.emplace_back(std::move(name), std::move(text));
}
void AnalyticsService::SetCollection(bool on) { Collects = on; }
void AnalyticsService::SetSessionTimeout(double seconds) { SessionTimeout = seconds; }

Task<std::string> AnalyticsService::CheckDependencies() {
    co_await Answers.Think();
    co_return Answers.Refuses ? Answers.Error : "Available";
}
