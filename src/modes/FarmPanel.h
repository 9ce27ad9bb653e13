#pragma once
#include "ui/Panel.h"

class QLVPurchaseButton;
struct BattleData;
struct DeepLinkReward;

/// Repeats a battle that was won, as often as the player likes and can pay, without playing it.
class FarmPanel : public Panel {
    OBJECT(FarmPanel, Panel)
public:
    void Init() override;
    void Init(BattleData* battleData, Shared<DeepLinkReward> deepLink);
    int GetMaxAttempts() const;

private:
    int Attempts() const;
    void OnDayBegan();
    void UpdateVisuals();
    void ShowAttempts(int max);
    void ShowRefill(bool offered);
    void OnFarmButton();
    void OnAddEnergyButton();
    Task<> AttemptFarm();

    Ref<Text> _battleName, _battleAttempts;
    Ref<Slider> _attemptsSlider;
    Ref<Button> _addButton, _subtractButton;
    Ref<QLVPurchaseButton> _farmButton, _addEnergyButton;
    Ref<Object> _addEnergySaleGroup;
    std::vector<Ref<Button>> _backButtons;

    BattleData* _battleData = nullptr;
    Shared<DeepLinkReward> _deeplink;
    bool _isFarming = false;
};
