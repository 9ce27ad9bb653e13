#pragma once
#include "engine/canvas/Controls.h"

class ItemRewardCard;
struct LootData;
struct PrizeTierData;

/// What a range of ranks is called, and what it earns.
class PrizeTierItem : public Component {
    OBJECT(PrizeTierItem, Component)
public:
    void Init(const PrizeTierData& prizeTier, bool sortForPvP);
    /// For who has no rank.
    void Clear();
    void SetYouHighlight(bool enable, bool textChange);
    void SetBannerTotals(bool enable, const std::string& bannerAmount);

    static std::string Describe(const PrizeTierData& prizeTier);
    /// Whether `x` stands before `y`: currencies first.
    static bool SortLootDataForPVP(const LootData& x, const LootData& y);

protected:
    void OnCreated() override;

private:
    void OnMoreLootPressed();

    Optional<Text> _description, _rankTitle, _currencyAmount, _bannerTotal;
    Optional<Image> _tierIcon, _currencyIcon;
    Optional<Object> _youGroup, _bannerObject;
    Optional<Button> _moreRewardsButton;
    std::vector<Ref<ItemRewardCard>> _rewardCards;
    Color _youTextColor, _defaultTextColor;

    const PrizeTierData* _prizeTier = nullptr;
};
