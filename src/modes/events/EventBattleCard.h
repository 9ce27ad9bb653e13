#pragma once
#include "engine/canvas/Controls.h"
#include "model/loot/LootData.h"

class AccountManager;
class EventBattleCardCharacterIconRequirement;
struct AccountBattleProgress;
struct BattleData;
struct CharacterRequirementData;
struct ScheduledEventData;

/// One battle of an event: what it asks, what it gives or the player's best in it, and the ways to fight and to farm it.
class EventBattleCard : public Component {
    OBJECT(EventBattleCard, Component)
public:
    /// Has the hero of the requirement's class joined, with the stars that it asks for? True for one that names no class.
    static bool HasRequiredCharacter(const AccountManager* accountManager, const CharacterRequirementData* chrRecData);

    void Init(const ScheduledEventData* eventData, BattleData* battle);

protected:
    void OnCreated() override;

private:
    void OnAccountUpdated();
    const AccountBattleProgress* Progress() const;
    void ShowBest(const AccountBattleProgress& best);
    void ShowRewards(bool isComplete);
    void EnableCharacterRequirementVisuals(bool enable);
    void SetUpChrIconsForRequirement();
    void OnFightButton();
    void OnFarmButton();

    Ref<Text> _title, _recommendedLevelText, _requiredGearText, _highScoreText, _highScoreCount;
    Ref<Object> _lootDropContent, _content;
    std::vector<Ref<Object>> _filledStars, _turnOffForRecFail;
    Ref<Button> _fightButton, _fightButtonFarmGroup, _farmButton;
    Ref<Object> _farmableButtonGroup, _nonFarmableButtonGroup, _lootObtainedCheckmark, _lockGroup, _recGroup;
    Ref<Image> _bgImage, _highScoreIcon;
    Ref<Widget> _bgImageFX;
    std::vector<Ref<EventBattleCardCharacterIconRequirement>> _characterRequirementCards;

    const ScheduledEventData* _event = nullptr;
    BattleData* _battle = nullptr;
};
