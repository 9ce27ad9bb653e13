#include "engine/device/Purchases.h"
#include "engine/base/Log.h"
#include "engine/base/MemberName.h"
#include "engine/device/Device.h"
#include <algorithm>

namespace Purchases {

static std::vector<StoreProduct> Catalogue;
static StoreListener* Listener = nullptr;
static bool Ready = false;
static FailureDescription Failure;

static void Finish(const std::string& transaction) {
    std::erase_if(Local.Unfinished, [&](const StoreProduct& product) { return product.TransactionId == transaction; });
}

static void Deliver(const StoreProduct& product) {
    try {
        if (Listener && Listener->ProcessPurchase(product) == PurchaseProcessingResult::Complete)
            Finish(product.TransactionId);
    } catch (const std::exception&) {
        Log::Unhandled("the delivery of a purchase");  // it stays unfinished
    }
}

void DeliverAgain() {
    for (const StoreProduct& product : std::vector(Local.Unfinished))
        Deliver(product);
}

static void Fail(const StoreProduct& product, PurchaseFailureReason reason, std::string message) {
    Failure = {std::move(message), MemberName(reason)};
    if (Listener)
        Listener->OnPurchaseFailed(product, reason);
}

static Task<> Open() {
    co_await Local.Think();
    if (!Listener)
        co_return;
    if (!Local.Starts || Catalogue.empty())
        co_return Listener->OnInitializeFailed(Local.Starts ? InitializationFailureReason::NoProductsAvailable
                                                            : InitializationFailureReason::PurchasingUnavailable);
    Ready = true;
    Listener->OnInitialized();
    DeliverAgain();
}

void Initialize(std::vector<StoreProduct> catalogue, StoreListener* listener) {
    Catalogue = std::move(catalogue);
    Listener = listener;
    Ready = false;
    Start(Open());
}

const StoreProduct* Find(std::string_view id) {
    auto found = std::find_if(Catalogue.begin(), Catalogue.end(), [=](const StoreProduct& product) { return product.Id == id; });
    return Ready && found != Catalogue.end() ? &*found : nullptr;
}

static Task<> Sell(std::string productId) {
    co_await Local.Think();
    const StoreProduct* found = Find(productId);
    if (!found || !found->Enabled) {
        StoreProduct unknown;
        unknown.Id = productId;
        co_return Fail(unknown, PurchaseFailureReason::ProductUnavailable, "The store doesn't sell this.");
    }
    StoreProduct product = *found;
    if (std::any_of(Local.Unfinished.begin(), Local.Unfinished.end(),
                    [&](const StoreProduct& other) { return other.Id == productId; }))
        co_return Fail(product, PurchaseFailureReason::ExistingPurchasePending, "This was paid for and not yet delivered.");
    if (Local.Refuses)
        co_return Fail(product, Local.Reason, Local.Error);
    if (Local.AskPlayer && !co_await Local.AskPlayer(product))
        co_return Fail(product, PurchaseFailureReason::UserCancelled, "The player cancelled.");
    product.TransactionId = Device::NewGuid();
    product.Receipt = "local:" + product.TransactionId;
    Local.Unfinished.push_back(product);
    Deliver(product);
}

void Buy(const std::string& productId) { Start(Sell(productId)); }
void Confirm(const StoreProduct& product) { Finish(product.TransactionId); }
const FailureDescription& LastFailure() { return Failure; }

}  // namespace Purchases

StoreListener::~StoreListener() {
    if (Purchases::Listener == this)
        Purchases::Listener = nullptr;
}
