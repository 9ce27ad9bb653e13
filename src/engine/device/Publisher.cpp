/*
 * Answers for the publisher's services on the device itself: calls that report something append a
 * line to Local.Told, and the two questions wait for Think() before they answer. Only the player's
 * consent is kept in Preferences.
 */
#include "engine/device/Publisher.h"
#include "engine/base/Format.h"
#include "engine/device/Preferences.h"

static constexpr const char* AGREED = "PublisherAgreement";

void Publisher::Start(Settings settings) { Local.Told.push_back("Start " + settings.AppId); }
void Publisher::SetUserId(std::string id) { Local.Told.push_back("SetUserId " + id); }
void Publisher::RecordRegistration() { Local.Told.push_back("RecordRegistration"); }
void Publisher::RecordLogin() { Local.Told.push_back("RecordLogin"); }
void Publisher::RecordPurchase(const StoreProduct& product) {
    Local.Told.push_back(Format("RecordPurchase {0} {1} {2}", product.Id, product.LocalizedPrice, product.IsoCurrencyCode));
}
Task<std::string> Publisher::CheckIntegration() {
    co_await Local.Think();
    co_return Local.Refuses ? Local.Error : "The local stand-in needs no integration.";
}

Task<bool> Consent::MustBeShown(std::string, bool always) {
    co_await Publisher::Local.Think();
    co_return always || Preferences::GetInt(AGREED) == 0;
}
// Both must be true: terms without privacy stores 0, and MustBeShown goes on answering true.
void Consent::Accepted(bool terms, bool privacy, int) { Preferences::SetInt(AGREED, terms && privacy); }
