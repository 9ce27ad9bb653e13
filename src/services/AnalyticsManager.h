#pragma once
#include "engine/base/OrderedMap.h"
#include "engine/scene/Component.h"
#include <optional>

class AccountManager;
class LPSKManager;
class StaticDataManager;

/// The one way to tell the analytics services what players do.
class AnalyticsManager : public Component {
    OBJECT(AnalyticsManager, Component)
public:
    using Properties = OrderedMap<std::string, std::string>;

    /// Once a start.
    void Setup();
    /// Once the account is there: tells who plays, and what he owns.
    void OnLogin(bool isFirstTime);
    /// An event without properties isn't one with an empty list of them.
    void TrackEvent(const std::string& eventId, const std::optional<Properties>& properties = {});

private:
    Task<> StartGoogleFirebase();
    void FirebaseUserLogin();

    AccountManager* _accountManager = nullptr;
    StaticDataManager* _dataManager = nullptr;
    LPSKManager* _lpskManager = nullptr;
};
