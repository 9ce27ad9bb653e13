#pragma once

/// Under which keys the device's preferences remember who plays here.
namespace LoginKeys {

inline constexpr const char* AuthPlatform = "AuthPlatform";  // a SocialPlatformType
inline constexpr const char* AuthInfo = "AuthInfo";          // an AuthenticationResult as JSON
inline constexpr const char* DeviceId = "DeviceId";
inline constexpr const char* LastLoginId = "LastLoginId";  // the custom id last typed into the login panel
inline constexpr const char* OneTimeForceLogin = "OneTimeForceLogin";
inline constexpr const char* SessionToken = "nksession";

}  // namespace LoginKeys
