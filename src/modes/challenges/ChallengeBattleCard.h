#pragma once
#include "engine/canvas/Controls.h"

struct BattleData;
struct ChallengeData;

/// A battle of a challenge: the player's stars in it, its spoils, and the ways to fight and to farm it.
class ChallengeBattleCard : public Component {
    OBJECT(ChallengeBattleCard, Component)
public:
    virtual void Init(const ChallengeData* challenge, BattleData* battle);

protected:
    void OnCreated() override;
    void ShowBattle(const ChallengeData* challenge, BattleData* battle);
    void ShowLoot(bool withAmounts);

    BattleData* _battle = nullptr;

private:
    void OnEnergyUpdated();
    void OnFarmButton();
    void OnFightButton();

    Ref<Text> _title;
    Optional<Text> _recommendedLevelText;
    std::vector<Ref<Object>> _filledStars;
    Ref<Object> _lootDropContent;
    Ref<Button> _farmButton, _fightButton;

    const ChallengeData* _challenge = nullptr;
};
