#pragma once
#include "rewards/RewardCard.h"

class ImageFillHelper;

/// The card of whatever is a picture and an amount: currencies, materials, boxes, experience, skins, titles and pets.
class ItemRewardCard : public RewardCard {
    OBJECT(ItemRewardCard, RewardCard)
public:
    void Initialize(const LootData& lootItem, Shared<DeepLinkReward> deepLink) override;
    /// With the range of what the box gives of it. False if it gives none.
    bool Initialize(const LootBoxData* lootBox, LootType type, const StaticData* item);
    void ShowAmount(bool show) override;
    void OverwriteAmountShown(int amount) override;
    void ShowXPMaxOverlay(bool yesShow) override;
    void ShowFarmProgress(const DeepLinkReward& deepLink) override;

private:
    void ShowRarity();

    std::vector<Ref<Image>> _rewardIcons;
    std::vector<Ref<Widget>> _mainRarityColored, _secondaryRarityColored;
    Optional<Text> _rewardAmount, _farmProgressText;
    Optional<Widget> _outline;
    Optional<Object> _shineyBg, _premiumFrame, _farmProgressParent, _altarInventoryMaxXPOverlay;
    Optional<ImageFillHelper> _farmProgressSlider;
    AssetReference _defaultIcon;
    bool _attachCounterPrefix = false;
};
