/*
 * Writes the amount of gear and switches the mark for a wanted piece.
 */
#include "rewards/GearRewardCard.h"
#include "ui/IfThere.h"

FIELDS(GearRewardCard, _rewardAmount, _farmProgressParent)

void GearRewardCard::Initialize(const LootData& lootItem, Shared<DeepLinkReward> deepLink) {
    RewardCard::Initialize(lootItem, std::move(deepLink));
    _rewardAmount->SetText("x" + NumberText(lootItem._amount, "N0"));
    // A reused card drops its old mark here; ShowFarmProgress has to be called afterwards to bring
    // it back.
    IfThere::Show(_farmProgressParent, false);
}

void GearRewardCard::ShowFarmProgress(const DeepLinkReward& deepLink) {
    IfThere::Show(_farmProgressParent, Shows(LootType::Equipment, deepLink));
}
