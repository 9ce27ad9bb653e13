#pragma once
#include "rewards/RewardCard.h"

/// What the two cards of gear share: an amount, and a mark for the piece that the player is after.
class GearRewardCard : public RewardCard {
    OBJECT(GearRewardCard, RewardCard)
public:
    void Initialize(const LootData& lootItem, Shared<DeepLinkReward> deepLink) override;
    void ShowAmount(bool show) override { _rewardAmount->SetActive(show); }
    void ShowFarmProgress(const DeepLinkReward& deepLink) override;

protected:
    Ref<Text> _rewardAmount;

private:
    Optional<Object> _farmProgressParent;
};
