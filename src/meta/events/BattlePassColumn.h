#pragma once
#include "engine/canvas/Controls.h"

class ClaimRewardItem;
struct AchievementData;

/// One level of the battle pass: what everybody gets, and what the premium half adds.
class BattlePassColumn : public Component {
    OBJECT(BattlePassColumn, Component)
public:
    /// With the number that it shows.
    Signal<const std::string&> QuickPurchase;

    /// Levels count from 0.
    void Init(int number, const AchievementData* achievement);
    void UpdateColumn();
    /// On the level that comes next: how far it is, and the way to buy it.
    void ActivateQuickPurchaseField(bool activate, int currentXPProgress = 0, int maxValue = 100);
    const AchievementData* ColumnAchievementData() const { return _achievementData; }
    bool ColumnIsUnlocked() const { return _isUnlocked; }

protected:
    void OnCreated() override;

private:
    void OnStandardClaim() { Start(ClaimAsync(false)); }
    void OnPaidClaim() { Start(ClaimAsync(true)); }
    void OnQuickUnlockPurchaseButton();
    Task<> ClaimAsync(bool isPremium);

    Optional<Text> _columnNumber;
    Ref<ClaimRewardItem> _standardPrize, _paidPrize;
    Optional<Object> _quickUnlockObject, _reachedLine;
    Ref<Slider> _currentXPProgressSlider;
    Ref<Text> _currentXPProgressNumbers;
    Ref<Button> _quickUnlockPuchaseButton;

    const AchievementData* _achievementData = nullptr;
    std::string _number;
    bool _isUnlocked = false;
};
