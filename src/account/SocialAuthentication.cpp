/*
 * Finds out who the player is and proves it to the realtime session. Authenticate asks the
 * provider for the platform through AskProvider, copies the answer into an AuthenticationResult
 * and, if wanted, opens the session with it. Guest and Custom need no outside provider: their ids
 * come from the preferences, which GetDeviceId and GetSocialPlatform fill when needed and
 * ForgetPlayer resets.
 */
#include "account/SocialAuthentication.h"
#include "account/AccountManager.h"
#include "engine/base/Json.h"
#include "engine/device/Device.h"
#include "engine/device/Notifications.h"
#include "engine/device/Preferences.h"
#include "engine/device/SignIn.h"
#include "realtime/SessionManager.h"
#include "services/ClientBootstrap.h"
#include "services/ServiceLocator.h"

std::string SocialAuthentication::GetDeviceId() {
    // The device's own id is used only if none is stored. After ForgetPlayer a new GUID is stored,
    // so it is that one which comes back from then on.
    if (Preferences::GetString(LoginKeys::DEVICE_ID).empty())
        Preferences::SetString(LoginKeys::DEVICE_ID, Device::UniqueId());
    return Preferences::GetString(LoginKeys::DEVICE_ID);
}

SocialPlatformType SocialAuthentication::GetSocialPlatform() {
    // A saved choice wins over the platform's default, whatever device this is.
    if (Preferences::Has(LoginKeys::SocialPlatformKey))
        return SocialPlatformType(Preferences::GetInt(LoginKeys::SocialPlatformKey));
    switch (Device::Platform()) {
    case Device::PlatformKind::Editor:
        // The id has to be saved along with the choice, because AskProvider reads the id of a
        // Custom login from the preferences.
        AuthenticationResult::CreateCustomAuth(NewGuid()).Save();
        return SocialPlatformType::Custom;
    case Device::PlatformKind::iPhone: return SocialPlatformType::AppleSignIn;
    case Device::PlatformKind::Android: return SocialPlatformType::GooglePlay;
    default: return SocialPlatformType::Guest;
    }
}

static Task<SignInAnswer> AuthenticateGooglePlay() {
    static bool _haveActivatedGoogle = false;
    // exchange returns the old value: false on the first call, which activates, and true on later
    // ones, which skip it.
    if (!std::exchange(_haveActivatedGoogle, true))
        SignIn::GooglePlay::Activate(true);
    return SignIn::GooglePlay::Authenticate();
}

static Task<SignInAnswer> AuthenticateFacebook() {
    // Initialize is awaited only if Facebook isn't initialized yet, so a second login goes
    // straight on.
    if (!SignIn::Facebook::IsInitialized() && !co_await SignIn::Facebook::Initialize()) {
        SignInAnswer failure{.Error = "Failed to initialize Facebook."};
        Log::Error(failure.Error);
        co_return failure;
    }
    SignIn::Facebook::ActivateApp();
    SignInAnswer answer = co_await SignIn::Facebook::LogIn({"public_profile", "email"});
    if (!answer.Success) {
        // The provider's own words go to the log before they are replaced by the text that the
        // caller gets.
        Log::Error("Facebook login failed. " + answer.Error);
        answer.Error = "Facebook link did not complete succesfully.";
    }
    co_return answer;
}

static std::string StoredCustomId() {
    // value() throws if no record is stored; the catch in Authenticate turns that into a failed
    // result.
    return FromJson<std::optional<AuthenticationResult>>(Preferences::GetString(LoginKeys::SocialAuthInfo)).value().AuthId;
}

/// Nothing for a kind that has no provider here.
static Task<std::optional<SignInAnswer>> AskProvider(SocialPlatformType platformType) {
    switch (platformType) {
    case SocialPlatformType::Guest: co_return SignInAnswer{true, SocialAuthentication::GetDeviceId()};
    case SocialPlatformType::GooglePlay: co_return co_await AuthenticateGooglePlay();
    case SocialPlatformType::Facebook: co_return co_await AuthenticateFacebook();
    case SocialPlatformType::Custom: co_return SignInAnswer{true, StoredCustomId()};
    default: co_return std::nullopt;
    }
}

Task<AuthenticationResult> SocialAuthentication::Authenticate(SocialPlatformType platformType, bool authenticateSession) {
    AuthenticationResult result;
    result.AuthType = platformType;
    try {
        if (std::optional<SignInAnswer> answer = co_await AskProvider(platformType)) {
            // Completed means that the provider answered, not that it agreed; Success tells that.
            result.Completed = true;
            result.Success = answer->Success;
            result.AuthId = answer->Token;
            result.Error = answer->Error;
        } else {
            Log::Error("SOCIAL PLATFORM {0} NOT IMPLEMENTED YET", NameOf(platformType));
            result.Error = NameOf(platformType) + " is not implemented on this platform.";
        }
        // The session is opened only for an identity the provider has confirmed, and after the id
        // was copied into the result.
        if (result.Success && authenticateSession)
            co_await ServiceLocator::Get<SessionManager>()->Authenticate(platformType, result);
        // Cancelling is the player's choice and no error. It is recognized by its exact text, so
        // that text must match the provider's.
        if (!result.Success && result.Error != "Authentication canceled")
            Log::Error("ERROR: " + result.Error);
    } catch (const std::exception&) {
        result.Completed = true;
        // The session may throw after the provider agreed, so an earlier success has to be taken
        // back.
        result.Success = false;
        result.Error = Log::CurrentException();
        Log::Error("Auth error for platform {0} auth session={1}: {2}", NameOf(platformType), authenticateSession, result.Error);
    }
    co_return result;
}

void SocialAuthentication::ForgetPlayer(bool forceLogin) {
    // DEVICE_ID isn't among these, as it gets a new value below.
    for (const char* key : {AccountManager::UserPrefsKey, LoginKeys::PREFS_OWNER, LoginKeys::LAST_LOGIN_ID,
                            LoginKeys::SocialPlatformKey, LoginKeys::SocialAuthInfo})
        Preferences::Delete(key);
    Notifications::CancelAllScheduled();
    Notifications::DismissAllDisplayed();
    Preferences::SetInt(LoginKeys::OneTimeForceLogin, forceLogin);
    // Deleting the id would not be enough: GetDeviceId would then store the device's own id again
    // instead of a new guest's.
    Preferences::SetString(LoginKeys::DEVICE_ID, NewGuid());
    // Comes last, so that what starts anew finds the preferences already changed.
    ClientBootstrap::SoftReset();
}
