#pragma once
#include "ui/Panel.h"

class ImageFillHelper;
class QLVPurchaseButton;
class RewardCard;
struct EnergyData;
struct UserEnergy;

/// Refills an energy: for a price that climbs through the day, or for nothing when that is due.
class BuyEnergyPanel : public Panel {
    OBJECT(BuyEnergyPanel, Panel)
public:
    void Init() override;
    void Init(EnergyData* energy);
    /// The account has an entry for every energy.
    static const UserEnergy& Held(const EnergyData& energy);

protected:
    void OnFrame() override;

private:
    void Refresh();
    bool IsFree() const;
    void ShowTiers();
    void ShowCountdown();
    void BuyEnergy();
    void ClaimFreeEnergy();
    Task<> AddEnergy(EnergyData* energy, bool freeClaim);

    std::vector<Ref<Button>> _closeButtons;
    Ref<Object> _rewardGroup;
    Ref<QLVPurchaseButton> _buyButton;
    Ref<Button> _claimFreeButton;
    Ref<Text> _freeEnergyTimer;
    Ref<ImageFillHelper> _freeEnergyTimerProgress;
    Ref<Object> _freeClaimGroup, _buyGroup;
    std::vector<Ref<Text>> _buyTierCostTexts;  // each directly in its tier
    std::vector<Ref<Object>> _buyTierClaimedGroup, _buyTierSaleGroup, _buyTierCurrentGroup;

    EnergyData* _energyData = nullptr;
    bool _isRefilling = false;  // until the server has answered, the price that is shown is the last one's
    Ref<RewardCard> _rewardCard;
};
