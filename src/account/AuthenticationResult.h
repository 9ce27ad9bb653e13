#pragma once
#include "engine/base/Fields.h"

ENUM(SocialPlatformType, Guest, GooglePlay, iOSGameCenter, Facebook, Custom, AppleSignIn)

/// Its name, or its number when a stored one has none.
std::string NameOf(SocialPlatformType platform);

struct GameCenterAuthInfo {
    VALUE(GameCenterAuthInfo)
    std::string PublicKeyUrl;
    int64_t Timestamp = 0;  // the bits of an unsigned number
    std::string Signature;
    std::string Salt;
    std::string PlayerID;
    std::string Alias;
    std::string BundleID;
    std::string TeamID;
};

/// How a sign-in with a provider went.
struct AuthenticationResult {
    VALUE(AuthenticationResult)
    bool Completed = false;
    bool Success = false;
    std::string Error;
    std::string AuthId;  // the proof for the realtime server
    std::optional<GameCenterAuthInfo> GameCenterInfo;
    SocialPlatformType AuthType = SocialPlatformType::Guest;

    static AuthenticationResult CreateCustomAuth(std::string authId);
    std::string ToJSON() const;
    /// Makes it the sign-in that this device remembers.
    void Save() const;
};
