#pragma once
#include "engine/device/StandIn.h"
#include <optional>
#include <variant>
#include <vector>

/// A service that is told what players do. On a desktop nothing leaves the machine: it remembers the last of what it was told.
class AnalyticsService {
public:
    using Value = std::variant<std::string, double>;
    using Parameters = std::vector<std::pair<std::string, Value>>;

    /// An event without parameters isn't one with an empty list of them.
    void TrackEvent(std::string name, std::optional<Parameters> parameters = {});
    void SetUserId(std::string id);
    void SetUserProperty(std::string name, std::string text);
    void SetCollection(bool on);
    /// After so many idle seconds a new visit begins.
    void SetSessionTimeout(double seconds);
    /// "Available", or the name of what is wrong.
    Task<std::string> CheckDependencies();

    // The stand-in.
    struct Event {
        std::string Name;
        std::optional<Parameters> With;
    };
    StandIn Answers;
    bool IsBroken = false;  // every event throws
    std::vector<Event> Events;
    std::vector<std::pair<std::string, std::string>> UserProperties;  // the latest of each name
    std::string UserId;
    bool Collects = false;
    double SessionTimeout = 0;
};

namespace Analytics {

/// Both hear of every event; the second one also keeps the player's properties.
inline AnalyticsService First, Second;

// Names that the second service knows by itself.
inline constexpr const char *LOGIN = "login", *PURCHASE = "purchase", *SIGN_UP_METHOD = "sign_up_method";
inline constexpr const char *PRICE = "price", *CURRENCY = "currency", *ITEM_ID = "item_id", *TRANSACTION_ID = "transaction_id";

}  // namespace Analytics
