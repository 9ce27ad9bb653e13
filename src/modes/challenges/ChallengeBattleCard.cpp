#include "modes/challenges/ChallengeBattleCard.h"
#include "account/PlayerAccount.h"
#include "battle_setup/RaidSelectState.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/loot/LootUtility.h"
#include "model/modes/ChallengeUtility.h"
#include "modes/challenges/ChallengeBattlePanel.h"
#include "modes/FarmPanel.h"
#include "rewards/RewardUtility.h"
#include "services/DebugUtility.h"
#include "services/GameStateManager.h"
#include "ui/IfThere.h"
#include "ui/Reopen.h"

FIELDS(ChallengeBattleCard, _title, _recommendedLevelText, _filledStars, _lootDropContent, _farmButton, _fightButton)

void ChallengeBattleCard::OnCreated() {
    _farmButton->OnClick.AddListener(this, &ChallengeBattleCard::OnFarmButton);
    _fightButton->OnClick.AddListener(this, &ChallengeBattleCard::OnFightButton);
}

void ChallengeBattleCard::OnEnergyUpdated() {
    if (Active())
        Init(_challenge, _battle);
}

void ChallengeBattleCard::Init(const ChallengeData* challenge, BattleData* battle) {
    ShowBattle(challenge, battle);
    ShowLoot(true);
}

void ChallengeBattleCard::ShowBattle(const ChallengeData* challenge, BattleData* battle) {
    _challenge = challenge;
    _battle = battle;
    ServiceLocator::Get<AccountManager>()->EnergyUpdated.AddListener(this, &ChallengeBattleCard::OnEnergyUpdated);
    int stars = 0;
    ChallengeUtility::IsChallengeBattleComplete(PlayerAccount(), battle, &stars);
    _title->SetText(battle->_name);
    IfThere::SetText(_recommendedLevelText, Format("Recommended: Lv. {0}", battle->_recommendedCharacterLevel));
    IfThere::ShowFirst(_filledStars, stars);

    const bool canPay =
        DebugUtility::DebugEnableAllChallenges || ChallengeUtility::AttemptsRemaining(challenge, PlayerAccount()) > 0;
    const BattleUtility::Farming farming = BattleUtility::GetFarming(PlayerAccount(), battle);
    _farmButton->SetActive(farming != BattleUtility::Farming::NotOffered);
    _farmButton->SetInteractable(canPay && farming == BattleUtility::Farming::Allowed);
    _fightButton->SetInteractable(canPay && !ChallengeUtility::IsChallengeBattleLocked(PlayerAccount(), battle));
}

void ChallengeBattleCard::ShowLoot(bool withAmounts) {
    _lootDropContent->DestroyChildren();
    for (const LootData& loot : LootUtility::AllPossibleLoot(_battle->_winLootBox, false, true))
        if (RewardCard* card =
                RewardUtility::GetRewardCard(loot, _lootDropContent.Get(), AspectRatioFitterType::ListAspectRatioFitter))
            card->ShowAmount(withAmounts);
}

void ChallengeBattleCard::OnFightButton() {
    ServiceLocator::Get<GameStateManager>()->GetState<RaidSelectState>()->EnterStateRaidConfig({.BattleData = _battle});
    ServiceLocator::Get<UIManager>()->Close<ChallengeBattlePanel>(true);
}

void ChallengeBattleCard::OnFarmButton() {
    auto* farming = Reopen<FarmPanel>();
    farming->Init(_battle, nullptr);
    farming->OnPanelClose.AddListenerOneShot(ServiceLocator::Get<UIManager>()->Get<ChallengeBattlePanel>(),
                                             &ChallengeBattlePanel::OnFarmed);
}
