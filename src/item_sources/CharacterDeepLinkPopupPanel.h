#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class CharacterRewardCard;
class ItemShopDeepLinkItem;
class StoreBundleDeepLinkItem;
struct DeepLinkReward;
struct UnitData;

/// Where a hero can be bought: on the shelves of the rotating stores, and in special bundles.
class CharacterDeepLinkPopupPanel : public Panel {
    OBJECT(CharacterDeepLinkPopupPanel, Panel)
public:
    void Init() override;
    /// Without a unit it closes.
    void Init(UnitData* unitData, Shared<DeepLinkReward> deeplink);

protected:
    void OnOpen() override;

private:
    void ListShops(const UnitData& unit);
    void ListBundles(const UnitData& unit);

    Ref<Button> _closeButton, _tapOutsideButton;
    TemplateOf<ItemShopDeepLinkItem> _shopRow;
    TemplateOf<StoreBundleDeepLinkItem> _bundleRow;
    Ref<Object> _linkContent, _noLocations;
    Ref<CharacterRewardCard> _rewardCard;
};
