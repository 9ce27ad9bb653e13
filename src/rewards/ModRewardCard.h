#pragma once
#include "rewards/RewardCard.h"

/// The card of a powerstone: with what it rolled, or with what it may roll.
class ModRewardCard : public RewardCard {
    OBJECT(ModRewardCard, RewardCard)
public:
    void Initialize(const LootData& lootItem, Shared<DeepLinkReward> deepLink) override;

private:
    std::vector<Ref<Image>> _rewardIcons;
    std::vector<Ref<Widget>> _mainRarityColored;
    Ref<Text> _text;
};
