/*
 * Shows one ranked prize: its icon, the ranks it is for, and a card for each thing its loot box
 * may give, except boxes that hold nothing but equipment. Init rebuilds the whole row, so it can
 * be called again with another prize.
 */
#include "alliance/AllianceRaidPrizeEntrySubItem.h"
#include "model/loot/LootBoxData.h"
#include "model/loot/LootUtility.h"
#include "model/loot/PrizeTierData.h"
#include "rewards/EquipmentGenericRewardCard.h"
#include "rewards/ItemRewardCard.h"
#include "rewards/RewardUtility.h"

FIELDS(AllianceRaidPrizeEntrySubItem, _icon, _rankText, _rewardContainer)

static std::string RankText(const PrizeTierData& prize) {
    // The percentile is stored as a fraction: 0.125 becomes "TOP 12.5%". A range of one rank is
    // shortened, so 1 to 1 reads "RANK 1" and 2 to 5 reads "RANK 2 - 5".
    switch (prize._rankType) {
    case PrizeRankType::Percentile: return Format("TOP {0:0.#####}%", prize._percentileRank * 100);
    case PrizeRankType::Rank:
        return prize._minRank == prize._maxRank ? Format("RANK {0}", prize._minRank)
                                                : Format("RANK {0} - {1}", prize._minRank, prize._maxRank);
    }
    // Reached only by a rank type that the switch doesn't name.
    return "";
}

/// A box in the box that gives nothing else is left out.
static bool IsBoxOfGear(const LootData& loot) {
    // The cast gives null for loot that is no box, or that has no data; such loot is kept.
    const auto* box = dynamic_cast<const LootBoxData*>(loot._data.Data());
    // This also holds for a box without any possible loot, since all_of is true for an empty list,
    // so an empty box is left out too.
    return box && std::ranges::all_of(LootUtility::AllPossibleLoot(box, true, false),
                                      [](const LootData& inside) { return inside._lootType == LootType::Equipment; });
}

void AllianceRaidPrizeEntrySubItem::Init(const PrizeTierData& data) {
    _icon->SetSprite(data._iconAsset);
    _rankText->SetText(RankText(data));
    // Removes the cards of an earlier Init, which would otherwise stay beside the new ones.
    _rewardContainer->DestroyChildren();
    for (const LootData& loot : LootUtility::AllPossibleLoot(data._lootBox, true, false)) {
        if (IsBoxOfGear(loot))
            continue;
        // The two kinds of card below also need the box that the loot comes from. Any other kind,
        // or no card at all, fails both casts and is left as it is.
        RewardCard* card =
            RewardUtility::GetRewardCard(loot, _rewardContainer.Get(), AspectRatioFitterType::ListAspectRatioFitter);
        if (auto* item = dynamic_cast<ItemRewardCard*>(card))
            item->Initialize(data._lootBox, loot._lootType, loot._data.Data());
        else if (auto* gear = dynamic_cast<EquipmentGenericRewardCard*>(card))
            gear->Initialize(data._lootBox, loot._lootType, loot._data.Data());
    }
}
