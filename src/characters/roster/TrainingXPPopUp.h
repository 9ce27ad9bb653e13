#pragma once
#include "engine/canvas/Controls.h"

class QLVPurchaseButton;
struct Character;

/// Pours the account's training experience into one hero, for gold, up to a level that the player chooses.
class TrainingXPPopUp : public Component {
    OBJECT(TrainingXPPopUp, Component)
public:
    Signal<> OnTrainingClosed;  // it asks to be closed

    /// Chooses the level above his own.
    void Init(Shared<Character> character);
    /// What the player has chosen stays, as far as he can still have it.
    void Refresh(Shared<Character> character);
    void Close() { OnTrainingClosed.Invoke(); }

    /// To arrive at this level from the one below.
    int CalculateRequiredTrainingXPForNextLevel(int level) const;
    /// To arrive at this level from his own. Stops at the most that an int holds.
    int CalculateTotalRequiredTrainingXP(int level) const;
    int MaxLevelWithTrainingXP() const;

protected:
    void OnCreated() override;

private:
    void ReadExperience();
    void OnAccountUpdated();
    void Choose(int level);
    void OnSetLevel(float val);
    void UpdateVisuals();
    Task<> OnAddTrainingXP();

    Ref<Text> _trainingXPMaxLevel, _currentLevel, _nextLevel, _trainingCostNextLevel, _trainingCostPrevLevel, _sumCost;
    Ref<Text> _currentXPOwned;
    Ref<Slider> _trainingXPSlider;
    Ref<Button> _trainingXPSubtractLevel, _trainingXPAddLevel, _trainingXPAddMax, _closeTrainingXPButton, _buyXpButton;
    Ref<QLVPurchaseButton> _addTrainingXPButton;
    Ref<Object> _notEnoughError;
    std::vector<Ref<Image>> _trainingXPIcons;
    Color _defaultXPColor, _notEnoughXpColor;

    Shared<Character> _character;
    int _minLevel = 0, _maxLevel = 0, _maxLevelWithTrainingXP = 0, _totalXPAvailable = 0, _newLevel = 0;
    bool _isIniting = false;
};
