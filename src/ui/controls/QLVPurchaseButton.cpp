/*
 * Shows a price on a button and colours the button by what it is paid with. SetCost stores the
 * item and amount, picks a scheme and writes the text, while SetCostText and SetCostIAP write a
 * text without touching the stored item, which CanAfford and GetCostDisplay go on using. The last
 * scheme is kept, because a change of the button's state has to apply it again.
 */
#include "ui/controls/QLVPurchaseButton.h"
#include "account/PlayerAccount.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/device/Purchases.h"
#include "model/costs/CostData.h"
#include "model/costs/CostUtility.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/IItemData.h"
#include "rewards/ItemRewardCard.h"
#include "services/ServiceLocator.h"
#include "ui/IfThere.h"
#include "ui/UIUtility.h"

FIELDS(QLVPurchaseButton, _scButton, _hcButton, _genericButton, _hcTextColor, _scTextColor, _genericTextColor, _costIcon,
       _craftItemIcon, _hideIfFree, _hideIfOverride, _scheme)

static void SetAllActive(const std::vector<Ref<Object>>& objects, bool active) {
    for (const Ref<Object>& object : objects)
        object->SetActive(active);
}

void QLVPurchaseButton::SetCost(const CostData& cost) { SetCost(cost.Data(), cost._amount); }

void QLVPurchaseButton::SetCost(IItemData* data, int amount, std::optional<std::string> overrideText) {
    _itemData = data;
    _amount = amount;
    // Item and amount are stored before this, so CanAfford also works on a button without a text.
    if (!_text)
        return;
    bool free = !data || amount <= 0;
    // SchemeOfCost reads the item, so it may be asked only when there is one.
    SetScheme(free ? PriceScheme::Generic : SchemeOfCost());
    SetAllActive(_hideIfFree, !free);
    // An override text skips GetCostDisplay, and with it the switching of _hideIfOverride.
    ShowText(overrideText ? std::move(*overrideText) : GetCostDisplay(free ? "FREE" : NumberText(amount, "N0")));
    ShowCostItem(!free && !data->HideIconInCostDisplay());
    if (!free)
        _costIcon->SetSprite(data->IconAsset());
}

void QLVPurchaseButton::ShowCostItem(bool enable) {
    // A craft item is shown on its card if the button has one, and otherwise by the plain icon;
    // the two never show together.
    auto* material = _craftItemIcon ? dynamic_cast<CraftItemData*>(_itemData) : nullptr;
    _costIcon->SetActive(enable && !material);
    IfThere::Show(_craftItemIcon, enable && material);
    if (enable && material)
        _craftItemIcon->Initialize(LootData(LootType::CraftItem, 0, material), nullptr);
}

std::string QLVPurchaseButton::GetCostDisplay(std::string defaultString) {
    bool overridden = _itemData && !_itemData->OverrideDisplayCost().empty();
    SetAllActive(_hideIfOverride, !overridden);
    if (!overridden)
        return defaultString;
    int owned = 0;
    CostUtility::CanAfford(PlayerAccount(), CostData(_itemData, 1), &owned);  // for a price of nothing it wouldn't count
    // The pattern gets the amount as {0} and what the player owns as {1}: "{1}/{0}" with a price
    // of 5 and 3 owned reads "3/5".
    return Format(_itemData->OverrideDisplayCost(), _amount, owned);
}

void QLVPurchaseButton::SetCostText(std::string overrideText) {
    ShowCostItem(false);
    SetAllActive(_hideIfFree, false);
    ShowText(std::move(overrideText));
}

void QLVPurchaseButton::ShowText(std::string text) {
    if (!_text)
        return;
    _text->SetActive(!text.empty());
    _text->SetText(std::move(text));
}

/// Some currencies have no small coins, and some have a thousand.
static const char* PatternOf(double price) {
    // Rounding to whole thousandths first keeps the inexactness of a double out of the tests: 500
    // gives 500000 and "F0", 4.99 gives 4990 and "F2", 1.234 gives 1234 and "F3".
    long long thousandths = std::llround(price * 1000);
    return thousandths % 1000 == 0 ? "F0" : thousandths % 10 == 0 ? "F2" : "F3";
}

void QLVPurchaseButton::SetCostIAP(const std::string& iapCatalogId) {
    ShowCostItem(false);
    SetScheme(PriceScheme::Hard);
    const StoreProduct* product = Purchases::Find(iapCatalogId);
    if (!product) {
        Log::Error("Product " + iapCatalogId + " not available. Disabling button");
        ShowText("Unavailable");
        SetInteractable(false);
        return;
    }
    ShowText(PriceOf(*product));
}

std::string QLVPurchaseButton::PriceOf(const StoreProduct& product) {
    std::string symbol = "$";
    TryGetCurrencySymbol(product.IsoCurrencyCode, symbol);
    return symbol + NumberText(product.LocalizedPrice, PatternOf(product.LocalizedPrice));
}

// Writes to `symbol` only when one is known, so the default that the caller put there survives.
bool QLVPurchaseButton::TryGetCurrencySymbol(std::string_view ISOCurrencySymbol, std::string& symbol) {
    std::string_view known = CurrencySymbol(ISOCurrencySymbol);
    if (!known.empty())
        symbol = known;
    return !known.empty();
}

bool QLVPurchaseButton::CanAfford() const {
    return !_itemData || CostUtility::CanAfford(PlayerAccount(), CostData(_itemData, _amount));
}

// Needs an item. Currencies are told apart by guid, and the skin currency shares the colours of
// the hard one.
PriceScheme QLVPurchaseButton::SchemeOfCost() const {
    const GlobalsData& globals = *ServiceLocator::Get<ClientStaticDataManager>()->Globals();
    const std::string& id = _itemData->Guid();
    if (id == globals._softCurrency._guid)
        return PriceScheme::Soft;
    return id == globals._hardCurrency._guid || id == globals._skinCurrency._guid ? PriceScheme::Hard : PriceScheme::Generic;
}

void QLVPurchaseButton::SetScheme(PriceScheme scheme) {
    _scheme = scheme;
    auto inkOf = [scheme](const std::string& soft, const std::string& hard, const std::string& generic) {
        return UIUtility::InkOf(scheme == PriceScheme::Soft ? soft : scheme == PriceScheme::Hard ? hard : generic);
    };
    Ink fill = inkOf(_scButton, _hcButton, _genericButton), price = inkOf(_scTextColor, _hcTextColor, _genericTextColor);
    Widget& plate = *Owner().Get<Widget>();
    // A pressed plate has its two colours swapped, so the result depends on the state and has to
    // be worked out again when that changes.
    plate.SetInk(plate.State() == WidgetState::Pressed ? Ink{fill.Low, fill.Top} : fill);
    _costIcon->SetInk(price);
    if (_text)
        _text->SetInk(price);
}

void QLVPurchaseButton::DoStateTransition(WidgetState state) {
    QLVButton::DoStateTransition(state);
    // After the base, so that the colours of the scheme have the last word.
    SetScheme(_scheme);
}
