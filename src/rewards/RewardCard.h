#pragma once
#include "engine/canvas/Controls.h"
#include "model/loot/DeepLinkReward.h"

struct LootBoxData;

/// Shows one entry of loot, and tells more of it when it is tapped. RewardUtility makes the right kind.
class RewardCard : public Component {
    OBJECT(RewardCard, Component)
public:
    /// Runs instead of what a tap usually does.
    std::function<void(RewardCard*)> CustomTapAction;

    virtual void Initialize(const LootData& lootItem, Shared<DeepLinkReward> deepLink);
    virtual void ShowAmount(bool) {}
    virtual void OverwriteAmountShown(int) {}
    /// Below the card, outside its place.
    virtual void ShowName(bool show);
    virtual void ShowXPMaxOverlay(bool) {}
    /// Only if this is what the link is after.
    virtual void ShowFarmProgress(const DeepLinkReward&) {}
    virtual void OnTapped();

    void AllowTap(bool allow) { _allowTap = allow; }
    void IsOneTimeLoot(bool isOneTime);
    const LootData& Loot() const { return _lootItem; }

protected:
    void OnCreated() override;
    void OnSizeChanged() override;
    bool Shows(LootType type, const DeepLinkReward& sought) const;
    /// Shows the most of it that the box gives, and in `amount` from the least to that. False if it gives none.
    bool InitializeWithRange(const LootBoxData* lootBox, LootType type, const StaticData* item, bool lookInLootBoxes,
                             const Ref<Text>& amount);

    Optional<Text> _itemName;
    LootData _lootItem;

private:
    void ShowBanners();
    void OpenLootBox();

    Optional<Object> OneTimeParent, BonusParent;
    Optional<Button> MainButton;
    std::vector<Ref<Text>> _growingTexts;  // with a card that is larger than usual

    Shared<DeepLinkReward> _deepLink;
    bool _isOneTime = false, _isBonus = false, _allowTap = true;
};
