#pragma once
#include "rewards/GearRewardCard.h"

class EquipmentIcon;

/// The card of one piece of gear.
class EquipmentRewardCard : public GearRewardCard {
    OBJECT(EquipmentRewardCard, GearRewardCard)
public:
    void Initialize(const LootData& lootItem, Shared<DeepLinkReward> deepLink) override;

private:
    Ref<EquipmentIcon> _rewardIcon;
};
