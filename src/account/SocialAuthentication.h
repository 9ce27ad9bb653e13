#pragma once
#include "account/AuthenticationResult.h"
#include "account/LoginKeys.h"
#include "engine/base/Task.h"

/// Signs the player in: as the guest of this device, by a stored id, or with a provider.
namespace SocialAuthentication {

/// The guest's identity. It stays until the account is reset.
std::string GetDeviceId();
/// The kind that was saved, or else the usual one of this platform.
SocialPlatformType GetSocialPlatform();
/// Never throws: the result says what went wrong. `authenticateSession` opens the realtime session as well.
Task<AuthenticationResult> Authenticate(SocialPlatformType platformType, bool authenticateSession);
/// Forgets who plays on this device, and starts anew: at the sign-in panel, or else as at the very first start.
void ForgetPlayer(bool forceLogin);

}  // namespace SocialAuthentication
