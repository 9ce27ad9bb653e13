#pragma once
#include "engine/canvas/Controls.h"

class RewardCard;
struct LootData;
struct ScheduledEventData;

/// One of the levels that all players reach together, and its prize.
class ContributionEventRewardListItem : public Component {
    OBJECT(ContributionEventRewardListItem, Component)
public:
    void Setup(const ScheduledEventData& eventData, int level, int tier, bool isClaimed);
    /// What the world must have brought until this level is complete.
    static int GetSumOfLevels(const ScheduledEventData& eventData, int tier, int level);

private:
    void ShowLoot(const std::vector<LootData>& loot);

    Ref<Text> _levelText, _scoreText, _rewardMultieMoreText;
    Ref<Object> _rewardParent, _rewardMultieMoreGroup, _claimedGroup, _rewardToClaimGroup;

    Ref<RewardCard> _rewardCard;
};
