#pragma once
#include "engine/device/StandIn.h"
#include <vector>

/// What a provider says of the player.
struct SignInAnswer {
    bool Success = false;
    std::string Token;  // the proof that the realtime server asks for
    std::string Error;
};

/// The three providers by whom a player can sign in on a phone. A desktop has none of them: each answers that it isn't available.
namespace SignIn {

namespace GooglePlay {
/// Once a run, before the first sign-in.
void Activate(bool requestIdToken);
Task<SignInAnswer> Authenticate();
}  // namespace GooglePlay

namespace Facebook {
Task<bool> Initialize();
bool IsInitialized();
void SetAdvertiserTracking(bool on);
void ActivateApp();
Task<SignInAnswer> LogIn(std::vector<std::string> readPermissions);
void LogPurchase(double price, std::string isoCurrencyCode);
}  // namespace Facebook

namespace Apple {
bool IsSupported();
/// Holds Apple's answers back until it is updated.
struct Manager {
    void Update();
};
}  // namespace Apple

// The stand-in.
struct LocalProvider : StandIn {
    LocalProvider() { Refuses = true; }
    std::string Token = "local-token";
    bool IsInitialized = false;
    int Updates = 0;
    std::vector<std::string> Told;  // in order, like "ActivateApp" or "LogPurchase 4.99 USD"
};
inline LocalProvider LocalGooglePlay, LocalFacebook, LocalApple;

}  // namespace SignIn
