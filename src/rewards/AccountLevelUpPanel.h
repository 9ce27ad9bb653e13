#pragma once
#include "ui/Panel.h"

class PlayerProfileIconFill;
class Text;
struct LootData;

/// Fills the player's bar by the experience that he has just been given, and tells what a new level brings.
class AccountLevelUpPanel : public Panel {
    OBJECT(AccountLevelUpPanel, Panel)
public:
    struct Progress {
        int Level = 1, XP = 0;
        bool operator==(const Progress&) const = default;
    };

    void Init() override;
    /// The account holds it already.
    void Setup(const std::vector<LootData>& xpLootEarned);
    /// Where he was before, but never below the beginning.
    static Progress DetermineStartingLevelAndXP(Progress now, int xpEarned);

protected:
    void OnOpen() override;

private:
    Progress CurrentProgress() const;
    void ShowRewardGroup();
    void ShowLevelUp(int level);
    void OnNextButton();

    Ref<PlayerProfileIconFill> _playerProfile;
    Ref<Button> _closeButton;
    Ref<Object> _levelUpBackGroup, _xpProgressGroup, _levelUpRewardsGroup, _maxEnergy, _maxExpedition;
    Ref<Text> _xpProgressText, _maxLevelText, _maxEnergyText, _maxExpeditionText;

    bool _didLevelUp = false;
};
