#pragma once
#include "engine/canvas/Controls.h"
#include "model/costs/CostData.h"

class AbilityUpgradeCostElement;
class QLVPurchaseButton;
struct AbilityLevelData;
struct Character;
struct IUnlockableAbility;

/// One level of an ability: reached, ready to be bought, or locked.
class AbilityLevelInfo : public Component {
    OBJECT(AbilityLevelInfo, Component)
public:
    /// Row 0 is the ability as it is unlocked, row n its nth upgrade.
    void Initialize(Shared<Character> character, const IUnlockableAbility* ability, int abilityLevel, bool notOwnedChar);
    bool ReadyToUpgrade() const { return _readyToUpgrade; }

protected:
    void OnCreated() override;

private:
    void ShowCosts(const AbilityLevelData* level);
    Task<> UpgradeAbility();

    Ref<Text> _abilityLevelText, _abilityLevelDescription;
    Ref<Object> _upgradedParent, _lockedGroup, _lockedByTierGroup;
    std::vector<Ref<Object>> _readyToUpgradeParent;  // its light frame, and its price
    Ref<QLVPurchaseButton> _upgradeButton;
    std::vector<Ref<AbilityUpgradeCostElement>> _costs;
    Color _unlockedColor, _nextColor, _lockedColor;

    Shared<Character> _character;
    const IUnlockableAbility* _wrapper = nullptr;
    CostData _scCost;
    bool _readyToUpgrade = false;
};
