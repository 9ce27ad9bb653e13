#pragma once
#include "modes/challenges/ChallengeBattleCard.h"

/// One that is fought for what its enemies drop: the player's best haul stands where other battles have stars.
class ChallengeBattleCardHighScore : public ChallengeBattleCard {
    OBJECT(ChallengeBattleCardHighScore, ChallengeBattleCard)
public:
    void Init(const ChallengeData* challenge, BattleData* battle) override;

private:
    Ref<Text> _highScoreText, _highScoreCount;
    Ref<Image> _highScoreIcon;
};
