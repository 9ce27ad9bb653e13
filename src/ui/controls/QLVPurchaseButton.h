#pragma once
#include "ui/controls/QLVButton.h"

class ItemRewardCard;
struct CostData;
struct IItemData;
struct StoreProduct;

ENUM(PriceScheme, Generic, Soft, Hard)

/// A button that shows a price, in the colours of what it is paid with.
class QLVPurchaseButton : public QLVButton {
    OBJECT(QLVPurchaseButton, QLVButton)
public:
    void SetCost(const CostData& cost);
    /// Without an item or an amount it is free.
    void SetCost(IItemData* data, int amount, std::optional<std::string> overrideText = {});
    void SetCostText(std::string overrideText);
    /// A product that the platform's store doesn't have disables the button.
    void SetCostIAP(const std::string& iapCatalogId);
    void ShowCostItem(bool enable);
    /// The price as its item wants it written, or else this text.
    std::string GetCostDisplay(std::string defaultString);

    IItemData* ItemData() const { return _itemData; }
    int Amount() const { return _amount; }
    bool CanAfford() const;

    /// "$4.99"
    static std::string PriceOf(const StoreProduct& product);
    static bool TryGetCurrencySymbol(std::string_view ISOCurrencySymbol, std::string& symbol);

protected:
    void OnCreated() override { SetScheme(_scheme); }
    void DoStateTransition(WidgetState state) override;

private:
    PriceScheme SchemeOfCost() const;
    void SetScheme(PriceScheme scheme);
    void ShowText(std::string text);

    // Colours as the style sheet writes them: of the plate, and of the price on it.
    std::string _scButton, _hcButton, _genericButton;
    std::string _hcTextColor, _scTextColor, _genericTextColor;
    Ref<Image> _costIcon;
    Optional<ItemRewardCard> _craftItemIcon;
    std::vector<Ref<Object>> _hideIfFree, _hideIfOverride;
    PriceScheme _scheme = PriceScheme::Generic;

    IItemData* _itemData = nullptr;
    int _amount = 0;
};
