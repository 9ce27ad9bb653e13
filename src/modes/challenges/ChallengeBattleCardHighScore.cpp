#include "modes/challenges/ChallengeBattleCardHighScore.h"
#include "account/PlayerAccount.h"
#include "model/battle/BattleData.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "modes/BestHaul.h"

FIELDS(ChallengeBattleCardHighScore, _highScoreText, _highScoreCount, _highScoreIcon)

void ChallengeBattleCardHighScore::Init(const ChallengeData* challenge, BattleData* battle) {
    ShowBattle(challenge, battle);
    const CurrencyData* gold = Records().Globals()->_softCurrency;
    const BestHaul best(PlayerAccount().AccountBattleProgress->Find(battle->_guid), *battle);
    const auto amount = std::ranges::find(best.Loot, gold, [](const LootData& loot) { return loot._data.Data(); });
    _highScoreText->SetText(NumberText(amount == best.Loot.end() ? 0 : amount->_amount, "N0"));
    _highScoreIcon->SetSprite(gold->_iconAsset);
    _highScoreCount->SetText(NumberText(best.Boxes, "N0") + " Mimics");
    ShowLoot(false);
}
