/*
 * Sends events and the player's profile to two analytics services, First and Second, of which
 * Second is Firebase. Setup has to run before OnLogin, because it fetches the managers that the
 * login reads. At login the player's level and balances become user properties of Second, followed
 * by the login event. Events from the rest of the game come through TrackEvent, which gives both
 * services the same properties but adds the environment for Second alone.
 */
#include "services/AnalyticsManager.h"
#include "account/AccountManager.h"
#include "account/LPSKManager.h"
#include "account/SocialAuthentication.h"
#include "engine/base/MemberName.h"
#include "engine/device/Analytics.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAccount.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "model/data/StaticDataManager.h"
#include "model/globals/GlobalsData.h"
#include "net/NetworkSettings.h"
#include "services/ServiceLocator.h"

FIELDS(AnalyticsManager)

static AnalyticsService::Parameters WithEnvironment(AnalyticsService::Parameters parameters) {
    // Takes its list by value, so that the caller's own parameters don't gain the extra entry.
    URLEnvironment environment = NetworkSettings::Environment();
    parameters.emplace_back("Environment", MemberName(environment));
    return parameters;
}

void AnalyticsManager::Setup() {
    ServiceLocator::Populate(_accountManager, _lpskManager, _dataManager);
    // Isn't awaited: Setup goes on while the dependency check may still be running.
    Start(StartGoogleFirebase());
    _lpskManager->Initialize();
}

Task<> AnalyticsManager::StartGoogleFirebase() {
    std::string status = co_await Analytics::Second.CheckDependencies();
    // Any other status is logged and ends the task, so collection isn't switched on here.
    if (status != "Available") {
        Log::Error("Firebase: Could not resolve all Firebase dependencies: " + status);
        co_return;
    }
    Analytics::Second.SetCollection(true);
    Analytics::Second.SetSessionTimeout(3600);
}

void AnalyticsManager::OnLogin(bool isFirstTime) {
    FirebaseUserLogin();
    _lpskManager->OnLogin(isFirstTime);
}

void AnalyticsManager::FirebaseUserLogin() {
    // Account and globals are dereferenced unchecked, so both must be loaded by the time OnLogin
    // is called.
    const UserAccount& account = *_accountManager->UserAccount();
    const GlobalsData& globals = *_dataManager->Globals();
    // User properties are text, hence the conversion of each amount.
    auto tell = [](const char* name, int amount) { Analytics::Second.SetUserProperty(name, std::to_string(amount)); };
    Analytics::Second.SetUserProperty(Analytics::SIGN_UP_METHOD, NameOf(SocialAuthentication::GetSocialPlatform()));
    tell("AccountLevel", account.AccountProgress->AccountLevel);
    tell("CampaignEnergy", _accountManager->GetEnergyAmount(globals._campaignEnergy.Data()));
    tell("RaidEnergy", _accountManager->GetEnergyAmount(globals._raidEnergy.Data()));
    tell("SkinCurrency", _accountManager->GetCurrencyAmount(globals._skinCurrency.Data()));
    tell("HardCurrency", _accountManager->GetCurrencyAmount(globals._hardCurrency.Data()));
    tell("SoftCurrency", _accountManager->GetCurrencyAmount(globals._softCurrency.Data()));
    // The id and the properties are set ahead of the login event, so that it is recorded with them
    // in place.
    Analytics::Second.SetUserId(account.Id);
    Analytics::Second.TrackEvent(Analytics::LOGIN, WithEnvironment({}));
}

void AnalyticsManager::TrackEvent(const std::string& eventId, const std::optional<Properties>& properties) {
    // Without properties the event goes out bare, even without the environment. With an empty list
    // Second still gets the environment.
    if (!properties) {
        Analytics::First.TrackEvent(eventId);
        Analytics::Second.TrackEvent(eventId);
        return;
    }
    AnalyticsService::Parameters parameters(properties->begin(), properties->end());
    Analytics::First.TrackEvent(eventId, parameters);
    // The list is moved away here, so First has to be served before.
    Analytics::Second.TrackEvent(eventId, WithEnvironment(std::move(parameters)));
}
