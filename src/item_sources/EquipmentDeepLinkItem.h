#pragma once
#include "item_sources/DeepLinkItem.h"

struct BattleData;
struct DeepLinkReward;

/// A battle that can give the item: to be fought, or with three stars farmed.
class EquipmentDeepLinkItem : public DeepLinkItem {
    OBJECT(EquipmentDeepLinkItem, DeepLinkItem)
public:
    virtual void Init(BattleData* linkLocation, Shared<DeepLinkReward> deepLink);
    int SortOrder() const override { return 4; }
    /// Battles that were won come first, those with the fewest stars before the others.
    std::partial_ordering CompareTo(const DeepLinkItem& other) const override;

protected:
    void OnCreated() override;
    void OnGoButton() override;
    int Stars() const;

    Ref<Button> _farmButton;
    BattleData* _battleData = nullptr;
    Shared<DeepLinkReward> _deeplink;

private:
    Ref<Text> _locationText;
    std::vector<Ref<Object>> _filledStars;
};
