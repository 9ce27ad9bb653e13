#pragma once

/// Under which keys the device's preferences remember who plays here.
namespace LoginKeys {

inline constexpr const char* SocialPlatformKey = "AuthPlatform";  // a SocialPlatformType
inline constexpr const char* SocialAuthInfo = "AuthInfo";         // an AuthenticationResult as JSON
inline constexpr const char* SessionTokenKey = "nksession";
inline constexpr const char* OneTimeForceLogin = "OneTimeForceLogin";
inline constexpr const char* DEVICE_ID = "DeviceId";
inline constexpr const char* PREFS_OWNER = "UserPrefsOwner";            // the account that AccountManager::UserPrefs belong to
inline constexpr const char* LAST_LOGIN_ID = "LastLoginId";             // the custom id last typed into the login panel
inline constexpr const char* LINKED_ACCOUNT = "LinkedAccount ";         // with the id of each that can come back to this device
inline constexpr const char* DISPLACED_ACCOUNTS = "DisplacedAccounts";  // ids that this device once signed in to, one a line

}  // namespace LoginKeys
