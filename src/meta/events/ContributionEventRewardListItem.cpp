/*
 * Fills one row of the world event's level list: Setup writes the number and the total points from
 * GetSumOfLevels, shows whether it is claimed, and hands the box's possible loot to ShowLoot,
 * which makes a card for the first entry and counts the others.
 */
#include "meta/events/ContributionEventRewardListItem.h"
#include "model/events/ScheduledEventData.h"
#include "model/loot/LootUtility.h"
#include "rewards/RewardUtility.h"

FIELDS(ContributionEventRewardListItem, _levelText, _scoreText, _rewardParent, _rewardMultieMoreText, _rewardMultieMoreGroup,
       _claimedGroup, _rewardToClaimGroup)

int ContributionEventRewardListItem::GetSumOfLevels(const ScheduledEventData& eventData, int tier, int level) {
    const auto& tiers = eventData._contributionTiers.List;
    int sum = 0;
    // Earlier tiers count whole, the last one only up to and including level. With tiers {100,
    // 200} and {300, 400}, tier 1 and level 0 give 100 + 200 + 300 = 600. A tier beyond the list
    // gives the sum of all.
    for (int i = 0; i <= tier && i < std::ssize(tiers); i++) {
        const auto& levels = tiers[size_t(i)]._contributionLevels;
        for (int j = 0; j < std::ssize(levels) && (i < tier || j <= level); j++)
            AddSaturating(sum, levels[size_t(j)]._contributionAmountRequired);
    }
    return sum;
}

void ContributionEventRewardListItem::Setup(const ScheduledEventData& eventData, int level, int tier, bool isClaimed) {
    _levelText->SetText(Format("Level {0}", tier + 1));
    _scoreText->SetText(NumberText(GetSumOfLevels(eventData, tier, level), "N0") + " points");
    _rewardToClaimGroup->SetActive(false);
    _claimedGroup->SetActive(isClaimed);
    const LootBoxData* box = eventData._contributionTiers.List[size_t(tier)]._contributionLevels[size_t(level)]._loot;
    ShowLoot(LootUtility::AllPossibleLoot(box, false, false));
}

void ContributionEventRewardListItem::ShowLoot(const std::vector<LootData>& loot) {
    _rewardMultieMoreGroup->SetActive(loot.size() > 1);
    _rewardMultieMoreText->SetText(Format("+{0}", int(loot.size()) - 1));
    if (loot.empty()) {
        _rewardParent->DestroyChildren();
        return;
    }
    // A card of the same loot type is refilled instead of built anew, so repeated Setup calls can
    // keep it.
    if (_rewardCard && _rewardCard->Loot()._lootType == loot[0]._lootType)
        return _rewardCard->Initialize(loot[0], nullptr);
    _rewardParent->DestroyChildren();  // a copied row has its model's card
    _rewardCard = RewardUtility::GetRewardCard(loot[0], _rewardParent.Get(), AspectRatioFitterType::AspectRatioFitter);
}
