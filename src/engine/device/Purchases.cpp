/*
 * Plays the platform's store on this device. Initialize keeps the catalogue and the listener, then
 * Open answers after a pause and hands over what is still owed. Buy runs Sell, which records the
 * purchase in Preferences before the listener hears of it, so a delivery that fails can be
 * repeated. A purchase leaves that record through Finish, reached by an answer of Complete or by
 * Confirm.
 */
#include "engine/device/Purchases.h"
#include "engine/base/Log.h"
#include "engine/base/MemberName.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include <algorithm>
#include <sstream>

namespace Purchases {

static std::vector<StoreProduct> Catalogue;
static StoreListener* Listener = nullptr;
static bool Ready = false;
static FailureDescription Failure;

static constexpr const char* UNFINISHED = "UnfinishedPurchases";  // the transaction and the product of each

// The receipt follows from the id and the transaction, so the record needn't hold it: "gems" with
// transaction "7" gives "local:gems:7".
static StoreProduct Bought(StoreProduct product, std::string transaction) {
    product.Receipt = "local:" + product.Id + ":" + transaction;
    product.TransactionId = std::move(transaction);
    return product;
}

// A product may have left the catalogue since it was paid for; it then comes back with its id and
// default values.
static StoreProduct FromCatalogue(const std::string& id) {
    auto found = std::ranges::find(Catalogue, id, &StoreProduct::Id);
    return found != Catalogue.end() ? *found : StoreProduct{.Id = id};
}

std::vector<StoreProduct> Unfinished() {
    std::vector<StoreProduct> products;
    std::istringstream kept(Preferences::GetString(UNFINISHED));
    // Reads pairs split by white space, so neither part may contain any. An absent record gives an
    // empty list.
    for (std::string transaction, id; kept >> transaction >> id;)
        products.push_back(Bought(FromCatalogue(id), transaction));
    return products;
}

static void Remember(const std::vector<StoreProduct>& products) {
    std::string kept;
    for (const StoreProduct& product : products)
        kept += product.TransactionId + " " + product.Id + "\n";
    Preferences::SetString(UNFINISHED, kept);
}

static void Finish(const std::string& transaction) {
    std::vector<StoreProduct> products = Unfinished();
    // An unknown transaction erases nothing and writes nothing, so confirming twice does no harm.
    if (std::erase_if(products, [&](const StoreProduct& product) { return product.TransactionId == transaction; }))
        Remember(products);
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
    // The loop runs over a copy, so Finish may rewrite the record meanwhile.
    for (const StoreProduct& product : Unfinished())
        Deliver(product);
}

static void Fail(const StoreProduct& product, PurchaseFailureReason reason, std::string message) {
    // Set before the call, so that the listener can already read LastFailure() in it.
    Failure = {std::move(message), MemberName(reason)};
    if (Listener)
        Listener->OnPurchaseFailed(product, reason);
}

static Task<> Open() {
    co_await Local.Think();
    // The listener may have been destroyed during the pause; its destructor clears the pointer.
    if (!Listener)
        co_return;
    if (!Local.Starts || Catalogue.empty())
        co_return Listener->OnInitializeFailed(Local.Starts ? InitializationFailureReason::NoProductsAvailable
                                                            : InitializationFailureReason::PurchasingUnavailable);
    // Find answers null until this is set, so it comes before OnInitialized, where a listener may
    // look up products.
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
    auto found = std::ranges::find(Catalogue, id, &StoreProduct::Id);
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
    // A copy, since `found` points into Catalogue, which Initialize may replace while the player
    // is asked.
    StoreProduct product = *found;
    std::vector<StoreProduct> unfinished = Unfinished();
    if (std::ranges::count(unfinished, productId, &StoreProduct::Id))
        co_return Fail(product, PurchaseFailureReason::ExistingPurchasePending, "This was paid for and not yet delivered.");
    if (Local.Refuses)
        co_return Fail(product, Local.Reason, Local.Error);
    if (Local.AskPlayer && !co_await Local.AskPlayer(product))
        co_return Fail(product, PurchaseFailureReason::UserCancelled, "The player cancelled.");
    unfinished = Unfinished();  // others may have been finished while he thought
    unfinished.push_back(Bought(std::move(product), Device::NewGuid()));
    Remember(unfinished);
    Deliver(unfinished.back());
}

void Buy(const std::string& productId) { Start(Sell(productId)); }
void Confirm(const StoreProduct& product) { Finish(product.TransactionId); }
const FailureDescription& LastFailure() { return Failure; }

}  // namespace Purchases

StoreListener::~StoreListener() {
    // A listener that was already replaced leaves its successor in place.
    if (Purchases::Listener == this)
        Purchases::Listener = nullptr;
}
