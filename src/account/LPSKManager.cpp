/*
 * Passes the start, logins and purchases on to the publisher's library, with keys taken from the
 * settings. Initialize has to come first, since it also finds the account manager that OnLogin
 * uses.
 */
#include "account/LPSKManager.h"
#include "account/AccountManager.h"
#include "engine/device/Publisher.h"
#include "model/account/UserAccount.h"
#include "services/DebugMember.h"
#include "services/ServiceLocator.h"
#include "services/Settings.h"

FIELDS(LPSKManager)
DEBUG_MEMBER([] { ServiceLocator::Get<LPSKManager>()->CheckIntegration(); },
             DebugButtonAttribute("Analytics/LPSK Integration Check"))

std::string LPSKManager::AppId_Android() { return Settings::Get("publisherAppId"); }

void LPSKManager::Initialize() {
    _accountManager = ServiceLocator::Get<AccountManager>();
    Publisher::Start({.AppId = AppId_Android(),
                      .ClientSecret = Settings::Get("publisherClientSecret"),
                      .AttributionKey = Settings::Get("publisherAttributionKey"),
                      .AppsFlyerKey = Settings::Get("appsFlyerKey")});
}

void LPSKManager::OnLogin(bool isFirstTime) {
    // The account must be loaded by now, as its id is read unchecked. The id is set before
    // anything is recorded, so the events below follow it.
    Publisher::SetUserId(_accountManager->UserAccount()->Id);
    // A first login is recorded twice, as a registration and as a login.
    if (isFirstTime)
        Publisher::RecordRegistration();
    Publisher::RecordLogin();
}

void LPSKManager::OnPurchase(const StoreProduct& product) { Publisher::RecordPurchase(product); }

void LPSKManager::CheckIntegration() { Start(Publisher::CheckIntegration()); }
