#pragma once
#include "engine/base/Fields.h"
#include "engine/device/StandIn.h"
#include <functional>

ENUM(PurchaseFailureReason, PurchasingUnavailable, ExistingPurchasePending, ProductUnavailable, SignatureInvalid, UserCancelled,
     PaymentDeclined, DuplicateTransaction, Unknown)
ENUM(InitializationFailureReason, PurchasingUnavailable, NoProductsAvailable, AppNotKnown)
ENUM(PurchaseProcessingResult, Complete, Pending)

struct StoreProduct {
    std::string Id;
    double LocalizedPrice = 0;
    std::string IsoCurrencyCode = "USD";
    bool Enabled = true;
    std::string TransactionId, Receipt;  // of a purchase
};

/// Who hears from the platform's store. It may be destroyed at any time; then the store keeps what it has for the next one.
class StoreListener {
public:
    virtual ~StoreListener();
    virtual void OnInitializeFailed(InitializationFailureReason reason) = 0;
    /// For each product that was paid for, until it is finished: by `Complete`, or by Purchases::Confirm.
    virtual PurchaseProcessingResult ProcessPurchase(const StoreProduct& product) = 0;
    virtual void OnPurchaseFailed(const StoreProduct& product, PurchaseFailureReason reason) = 0;
    virtual void OnInitialized() = 0;
};

/// The platform's store, where the player pays with real money. A desktop takes none: it sells everything in the catalogue as
/// asked, and remembers on the disk what wasn't finished.
namespace Purchases {

/// Products that were paid for but not finished are delivered again right after OnInitialized.
void Initialize(std::vector<StoreProduct> catalogue, StoreListener* listener);
/// Nothing before OnInitialized, and for an unknown id.
const StoreProduct* Find(std::string_view id);
void Buy(const std::string& productId);
/// Finishes a product that was answered `Pending`.
void Confirm(const StoreProduct& product);
/// What was paid for and waits to be finished: of each product one at most.
std::vector<StoreProduct> Unfinished();

struct FailureDescription {
    std::string Message, StoreErrorCode;
};
const FailureDescription& LastFailure();

// The stand-in.
struct LocalState : StandIn {
    PurchaseFailureReason Reason = PurchaseFailureReason::PaymentDeclined;  // why it refuses
    bool Starts = true;                                                     // or Initialize fails
    /// Asks the player instead of a real store's own dialog; false: he cancels.
    std::function<Task<bool>(StoreProduct product)> AskPlayer;
};
inline LocalState Local;
/// As the store does at the next start.
void DeliverAgain();

}  // namespace Purchases
