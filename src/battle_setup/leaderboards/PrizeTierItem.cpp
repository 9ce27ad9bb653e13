#include "battle_setup/leaderboards/PrizeTierItem.h"
#include "model/costs/CurrencyData.h"
#include "model/loot/LootUtility.h"
#include "model/loot/PrizeTierData.h"
#include "rewards/ItemRewardCard.h"
#include "rewards/RewardDetailsPanel.h"
#include "ui/IfThere.h"
#include "ui/Reopen.h"

FIELDS(PrizeTierItem, _description, _rankTitle, _currencyAmount, _bannerTotal, _tierIcon, _currencyIcon, _youGroup, _bannerObject,
       _moreRewardsButton, _rewardCards, _youTextColor, _defaultTextColor)

static constexpr int LAST_LISTED_RANK = 8000;  // from there on a range is open

void PrizeTierItem::OnCreated() {
    if (_moreRewardsButton)
        _moreRewardsButton->OnClick.AddListener(this, &PrizeTierItem::OnMoreLootPressed);
}

std::string PrizeTierItem::Describe(const PrizeTierData& prizeTier) {
    if (prizeTier._rankType == PrizeRankType::Percentile)
        return Format("TOP {0:0.#####}%", prizeTier._percentileRank * 100);
    if (prizeTier._minRank == prizeTier._maxRank)
        return Format("RANK {0}", prizeTier._minRank);
    return prizeTier._minRank > LAST_LISTED_RANK ? Format("RANK {0}+", prizeTier._minRank)
                                                 : Format("RANK {0} - {1}", prizeTier._minRank, prizeTier._maxRank);
}

bool PrizeTierItem::SortLootDataForPVP(const LootData& x, const LootData& y) {
    auto key = [](const LootData& loot) {
        return std::pair(!dynamic_cast<const CurrencyData*>(loot._data.Data()),
                         LootUtility::GetUISortOrderForLootType(loot._lootType));
    };
    return key(x) < key(y);
}

void PrizeTierItem::Init(const PrizeTierData& prizeTier, bool sortForPvP) {
    _prizeTier = &prizeTier;
    IfThere::Show(_tierIcon, true);
    IfThere::SetSprite(_tierIcon, prizeTier._iconAsset);
    IfThere::SetText(_description, Describe(prizeTier));
    IfThere::SetText(_rankTitle, prizeTier._rankTitle);
    IfThere::Show(_bannerObject, false);

    std::vector<LootData> loot = LootUtility::AllPossibleLoot(prizeTier._lootBox, true, false);
    if (sortForPvP)
        std::ranges::stable_sort(loot, SortLootDataForPVP);
    for (size_t i = 0; i < _rewardCards.size(); i++) {
        _rewardCards[i]->SetActive(i < loot.size());
        if (i < loot.size())
            _rewardCards[i]->Initialize(loot[i], {});
    }
    IfThere::Show(_moreRewardsButton, loot.size() > _rewardCards.size());
    if (!_rewardCards.empty() || !prizeTier._lootBox)
        return;
    if (const auto first = LootUtility::FirstLoot(*prizeTier._lootBox, LootType::Currency))
        if (const auto* currency = dynamic_cast<const CurrencyData*>(first->_data.Data())) {
            IfThere::SetSprite(_currencyIcon, currency->_iconAsset);
            IfThere::SetText(_currencyAmount, std::to_string(first->_amount));
        }
}

void PrizeTierItem::Clear() {
    _prizeTier = nullptr;
    IfThere::Show(_tierIcon, false);
    IfThere::SetText(_description, "");
    IfThere::SetText(_rankTitle, "");
    for (const Ref<ItemRewardCard>& card : _rewardCards)
        card->SetActive(false);
}

void PrizeTierItem::SetYouHighlight(bool enable, bool textChange) {
    IfThere::Show(_youGroup, enable);
    if (textChange)
        IfThere::SetColor(_description, enable ? _youTextColor : _defaultTextColor);
}

/// The banner itself stands beside the number.
void PrizeTierItem::SetBannerTotals(bool enable, const std::string& bannerAmount) {
    IfThere::Show(_bannerObject, enable);
    IfThere::SetText(_bannerTotal, bannerAmount);
}

void PrizeTierItem::OnMoreLootPressed() {
    if (_prizeTier)
        Reopen<RewardDetailsPanel>()->Initialize(_prizeTier->_lootBox, "", true, true, false, _prizeTier->_rankTitle);
}
