/*
 * Turns the outcome of a sign-in into JSON and stores it in the device's preferences.
 */
#include "account/AuthenticationResult.h"
#include "account/LoginKeys.h"
#include "engine/base/Json.h"
#include "engine/base/MemberName.h"
#include "engine/device/Preferences.h"

FIELDS(GameCenterAuthInfo, PublicKeyUrl, Timestamp, Signature, Salt, PlayerID, Alias, BundleID, TeamID)
FIELDS(AuthenticationResult, Completed, Success, Error, AuthId, GameCenterInfo, AuthType)

std::string NameOf(SocialPlatformType platform) { return MemberName(platform); }

AuthenticationResult AuthenticationResult::CreateCustomAuth(std::string authId) {
    AuthenticationResult result;
    // A custom id asks no provider, so the result counts as completed and successful from the
    // start.
    result.Completed = result.Success = true;
    result.AuthId = std::move(authId);
    result.AuthType = SocialPlatformType::Custom;
    return result;
}

std::string AuthenticationResult::ToJSON() const { return ToJson(*this, ClassNames::Left); }

void AuthenticationResult::Save() const {
    // The platform is stored on its own as well as inside the JSON, so both keys must be written
    // together to agree.
    Preferences::SetInt(LoginKeys::SocialPlatformKey, int(AuthType));
    Preferences::SetString(LoginKeys::SocialAuthInfo, ToJSON());
}
