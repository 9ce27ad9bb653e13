/*
 * Answers sign-in calls from three LocalProvider objects, one for each provider. Ask is the common
 * path of both sign-ins: it waits, then returns either the provider's error or its token.
 * LocalProvider starts with Refuses on, so the answer is a failure until that is changed.
 */
#include "engine/device/SignIn.h"
#include "engine/base/Format.h"

namespace SignIn {

static Task<SignInAnswer> Ask(const LocalProvider* provider) {
    co_await provider->Think();
    if (provider->Refuses)
        co_return SignInAnswer{false, "", provider->Error};
    co_return SignInAnswer{true, provider->Token, ""};
}

void GooglePlay::Activate(bool requestIdToken) { LocalGooglePlay.Told.push_back(Format("Activate {0}", requestIdToken)); }
Task<SignInAnswer> GooglePlay::Authenticate() { return Ask(&LocalGooglePlay); }

Task<bool> Facebook::Initialize() {
    co_await LocalFacebook.Think();
    // Stores and returns the same value, so IsInitialized() agrees with the last answer.
    co_return LocalFacebook.IsInitialized = !LocalFacebook.Refuses;
}
bool Facebook::IsInitialized() { return LocalFacebook.IsInitialized; }
void Facebook::SetAdvertiserTracking(bool on) { LocalFacebook.Told.push_back(Format("SetAdvertiserTracking {0}", on)); }
void Facebook::ActivateApp() { LocalFacebook.Told.push_back("ActivateApp"); }
Task<SignInAnswer> Facebook::LogIn(std::vector<std::string> readPermissions) {
    // LogIn is no coroutine itself: the permissions are noted during the call, before Ask waits.
    for (const std::string& permission : readPermissions)
        LocalFacebook.Told.push_back("LogIn " + permission);
    return Ask(&LocalFacebook);
}
void Facebook::LogPurchase(double price, std::string isoCurrencyCode) {
    LocalFacebook.Told.push_back(Format("LogPurchase {0} {1}", price, isoCurrencyCode));
}

bool Apple::IsSupported() { return !LocalApple.Refuses; }
void Apple::Manager::Update() { LocalApple.Updates++; }

}  // namespace SignIn
