#pragma once
#include "rewards/GearRewardCard.h"

/// The card of some gear between two tiers.
class EquipmentGenericRewardCard : public GearRewardCard {
    OBJECT(EquipmentGenericRewardCard, GearRewardCard)
public:
    void Initialize(const LootData& lootItem, Shared<DeepLinkReward> deepLink) override;
    /// With the range of what the box, and the boxes in it, give. False if they give none.
    bool Initialize(const LootBoxData* lootBox, LootType type, const StaticData* item);

private:
    Ref<Widget> _iconBackground, _raidTierBackground;
    Optional<Widget> _frame;
    Ref<Text> _equipmentTier;
};
