/*
 * Shows one level of the battle pass with its standard and its paid prize. Init binds the column
 * to an achievement, and UpdateColumn reads the account to set what is locked, ready or claimed.
 * Claims go through ClaimAsync to the account manager and on to the reward screen, while a quick
 * unlock is only announced through QuickPurchase for others to handle.
 */
#include "meta/events/BattlePassColumn.h"
#include "account/PlayerAccount.h"
#include "engine/base/Format.h"
#include "meta/events/ClaimRewardItem.h"
#include "model/account/AchievementInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/events/BattlePassUtility.h"
#include "model/loot/LootUtility.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/IfThere.h"

FIELDS(BattlePassColumn, _columnNumber, _standardPrize, _paidPrize, _quickUnlockObject, _reachedLine, _currentXPProgressSlider,
       _currentXPProgressNumbers, _quickUnlockPuchaseButton)

void BattlePassColumn::OnCreated() {
    _standardPrize->OnClaimButton.AddListener(this, &BattlePassColumn::OnStandardClaim);
    _paidPrize->OnClaimButton.AddListener(this, &BattlePassColumn::OnPaidClaim);
    _quickUnlockPuchaseButton->OnClick.AddListener(this, &BattlePassColumn::OnQuickUnlockPurchaseButton);
}

void BattlePassColumn::Init(int number, const AchievementData* achievement) {
    // `number` counts from 0 and the label from 1: 0 becomes "1". QuickPurchase later sends this
    // label, not the index.
    _number = NumberText(number + 1, "N0");
    IfThere::SetText(_columnNumber, _number);
    _achievementData = achievement;
    UpdateColumn();
}

static LootData FirstOf(const LootBoxData* box) {
    const std::vector<LootData> loot = LootUtility::AllPossibleLoot(box, true, false);
    // An empty box gives a default LootData, so the prize can still be initialized.
    return loot.empty() ? LootData() : loot.front();
}

void BattlePassColumn::UpdateColumn() {
    const UserAccount& account = PlayerAccount();
    const auto own = AchievementUtility::GetAchievement(account, _achievementData);
    _isUnlocked = BattlePassUtility::IsLevelUnlocked(account, _achievementData);
    _standardPrize->Init(FirstOf(_achievementData->_loot), own->State == AchievementState::ReadyToCollect,
                         own->State == AchievementState::Claimed, "");
    _standardPrize->Locked(!_isUnlocked);
    const bool isOpen = BattlePassUtility::IsPremiumUnlocked(account, _achievementData);
    // While the premium side is closed, both flags are false: the prize is neither ready nor
    // claimed, only locked.
    _paidPrize->Init(FirstOf(_achievementData->_premiumLoot), isOpen && !own->PremiumClaimed, isOpen && own->PremiumClaimed, "");
    _paidPrize->Locked(!isOpen);
    IfThere::Show(_reachedLine, _isUnlocked);
    // Each update hides the field again, so whoever wants it shown must activate it after
    // UpdateColumn.
    ActivateQuickPurchaseField(false);
}

void BattlePassColumn::ActivateQuickPurchaseField(bool activate, int currentXPProgress, int maxValue) {
    IfThere::Show(_quickUnlockObject, activate);
    // The range is set before the value, so the value is placed on the new scale. 150 of 400 reads
    // "150/400XP".
    _currentXPProgressSlider->SetRange(0, float(maxValue));
    _currentXPProgressSlider->SetValue(float(currentXPProgress));
    _currentXPProgressNumbers->SetText(Format("{0}/{1}XP", currentXPProgress, maxValue));
}

void BattlePassColumn::OnQuickUnlockPurchaseButton() { QuickPurchase.Invoke(_number); }

Task<> BattlePassColumn::ClaimAsync(bool isPremium) {
    WaitingGuard waiting;
    const auto loot = co_await ServiceLocator::Get<AccountManager>()->CollectAchievement(_achievementData->_guid, isPremium);
    // A failed claim and one that brought nothing both end here without the reward screen.
    if (loot && !loot->empty())
        ServiceLocator::Get<GameStateManager>()->GetState<RewardState>()->EnterState(*loot, {}, {}, false);
}
