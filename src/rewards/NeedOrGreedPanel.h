#pragma once
#include "engine/scene/Pattern.h"
#include "model/loot/LootData.h"
#include "ui/Panel.h"

class CharacterChiclet;
class EquipmentRewardCard;
class NeedOrGreedCharacter;
class RewardCard;
class Text;
struct Character;
struct EquipInfoToShow;
struct NeedOrGreedRoll;

/// Gives the gear that has dropped to those who need it and sells the rest; then shows, piece by piece, how that came about.
class NeedOrGreedPanel : public Panel {
    OBJECT(NeedOrGreedPanel, Panel)
public:
    void Init() override;
    /// With a battle, its button is shown.
    void Init(std::vector<LootData> loot, std::vector<Shared<Character>> charactersUsed, const BattleData* nextCombat,
              const BattleData* repeatCombat);

    // What the player chose when he closed it.
    bool GotoNextBattle() const { return _gotoNextBattle; }
    bool GotoRepeatBattle() const { return _gotoRepeatBattle; }

protected:
    void OnClose() override;

private:
    void DetermineNeedOrGreed();
    Task<> NeedOrGreedAsync(std::shared_ptr<NeedOrGreedRoll> roll);
    Task<std::vector<LootData>> SellEquipment(std::vector<LootData> greed);
    void EnableButtons(bool enable);
    void OnContinueButton();
    void CloseWith(bool& choice);

    void ShowEquipOneItem(const EquipInfoToShow& info);
    void SetUpDiceRolling(const EquipInfoToShow& info);
    void ShowPullNumber(size_t pull);
    void OnCue(const std::string& cue);
    void TapToSkipNeedAnimation();
    void DoGreedMoment();

    Ref<Button> _tapToSkipAnimation, _nextButton, _combatNextStageButton, _combatRepeatStageButton;
    Ref<Text> _pullNumber, _equipName, _equipStats, _winningChrName;
    Ref<EquipmentRewardCard> _equipIcon;
    Ref<CharacterChiclet> _winningChrChiclet;
    Ref<Object> _characterContainer, _soldRewardsTransform;
    std::vector<Ref<NeedOrGreedCharacter>> _characterRollingImages;
    std::vector<Ref<EquipmentRewardCard>> _soldEquipIcons;
    TemplateOf<Widget> _soldRewardPlace;  // gives a card its size

    std::vector<LootData> _loot, _soldRewards;
    std::vector<Shared<Character>> _charactersUsed;
    std::shared_ptr<NeedOrGreedRoll> _roll;  // of this showing
    size_t _equipmentToDisplayIndex = 0, _totalPulls = 0;
    bool _gotoNextBattle = false, _gotoRepeatBattle = false;
};
