#pragma once
#include "engine/device/Purchases.h"

/// The publisher's own services: who plays, who came by which advertisement, and who agreed to the terms.
namespace Publisher {

struct Settings {
    std::string AppId, ClientSecret, AttributionKey, AppsFlyerKey;
    bool AskForAdvertisingId = true, CheckPayments = false, TrackPayments = true, ForwardMetrics = true;
};
void Start(Settings settings);
void SetUserId(std::string id);
void RecordRegistration();
void RecordLogin();
void RecordPurchase(const StoreProduct& product);
Task<std::string> CheckIntegration();

// The stand-in. Secrets aren't repeated here.
struct LocalState : StandIn {
    std::vector<std::string> Told;  // in order, like "Start my-app" or "RecordLogin"
};
inline LocalState Local;

}  // namespace Publisher

/// Whether the player must still agree to the terms.
namespace Consent {

Task<bool> MustBeShown(std::string appId, bool always);
void Accepted(bool terms, bool privacy, int appId);

}  // namespace Consent
