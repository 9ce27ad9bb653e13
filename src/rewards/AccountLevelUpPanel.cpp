/*
 * Shows the player how far the account experience just earned has brought him. Setup takes the
 * earned amount back from the account's present progress, which already includes it, to find where
 * he started, and lets the profile animate from there. When the animation reports its end,
 * ShowRewardGroup reveals either the new level with its rewards or the plain progress within the
 * level. _didLevelUp carries that choice from Setup to the callback.
 */
#include "rewards/AccountLevelUpPanel.h"
#include "account/AccountManager.h"
#include "assets/CanvasUtility.h"
#include "characters/cards/CharacterProgress.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAccount.h"
#include "model/costs/EnergyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootData.h"
#include "model/modes/ExpeditionGlobalsData.h"
#include "model/stats/StatCurveData.h"
#include "ui/controls/PlayerProfileIconFill.h"

FIELDS(AccountLevelUpPanel, _playerProfile, _closeButton, _levelUpBackGroup, _xpProgressGroup, _levelUpRewardsGroup, _maxEnergy,
       _maxExpedition, _xpProgressText, _maxLevelText, _maxEnergyText, _maxExpeditionText)

static int XPNeeded(int level) { return Records().Globals()->_accountLevelXPCurve->Evaluate(level); }

void AccountLevelUpPanel::Init() {
    Panel::Init();
    CanvasUtility::LetTouchesThrough(_playerProfile->Owner());
    _closeButton->OnClick.AddListener(this, &AccountLevelUpPanel::OnNextButton);
}

void AccountLevelUpPanel::OnOpen() {
    Panel::OnOpen();
    _playerProfile->Init();
}

AccountLevelUpPanel::Progress AccountLevelUpPanel::CurrentProgress() const {
    const AccountProgressInfo& progress = *_accountManager->UserAccount()->AccountProgress;
    return {progress.AccountLevel, progress.AccountXPProgress};
}

// The progress comes in by value, so TakeBack changes a copy and the caller keeps the present
// state to compare with.
AccountLevelUpPanel::Progress AccountLevelUpPanel::DetermineStartingLevelAndXP(Progress now, int xpEarned) {
    CharacterProgress::TakeBack(now.Level, now.XP, xpEarned, XPNeeded);
    return now;
}

void AccountLevelUpPanel::Setup(const std::vector<LootData>& xpLootEarned) {
    // All three groups stay hidden while the profile animates, so the outcome isn't given away
    // early.
    _xpProgressGroup->SetActive(false);
    _levelUpBackGroup->SetActive(false);
    _levelUpRewardsGroup->SetActive(false);
    int earned = 0;
    for (const LootData& loot : xpLootEarned)
        if (loot._lootType == LootType::AccountLevelXP)
            AddSaturating(earned, loot._amount);

    const Progress now = CurrentProgress(), start = DetermineStartingLevelAndXP(now, earned);
    // The way is the difference in XP plus the full need of each level passed. From level 4 with
    // 80 XP to level 5 with 30, where level 4 needs 100, it is 30 - 80 + 100 = 50. Within one
    // level the loop adds nothing.
    int way = now.XP - start.XP;  // less than he earned, where the beginning cut it short
    for (int level = start.Level; level < now.Level; level++)
        AddSaturating(way, XPNeeded(level));
    // Set before the animation starts, because its callback reads it.
    _didLevelUp = start.Level != now.Level;
    _playerProfile->AnimateXp(start.XP, start.Level, way, [this] { ShowRewardGroup(); });
}

void AccountLevelUpPanel::ShowRewardGroup() {
    const Progress now = CurrentProgress();
    _xpProgressGroup->SetActive(!_didLevelUp);
    _levelUpBackGroup->SetActive(_didLevelUp);
    _levelUpRewardsGroup->SetActive(_didLevelUp);
    if (_didLevelUp)
        ShowLevelUp(now.Level);
    else
        _xpProgressText->SetText(Format("{0} / {1} XP Progress", now.XP, XPNeeded(now.Level)));
}

void AccountLevelUpPanel::ShowLevelUp(int level) {
    _maxLevelText->SetText(Format("Max guild member level increased to {0}!", level));

    const EnergyData* energy = Records().Globals()->_campaignEnergy;
    // The line is shown only if the table has an entry for exactly this level. The text is set
    // either way, which does no harm while its group is hidden.
    _maxEnergy->SetActive(energy->_maxEnergyPerLevel->_values.Contains(level));
    _maxEnergyText->SetText(Format("Max Energy increased to {0}!", _accountManager->GetEnergyMax(energy)));

    const auto& expeditionLevels = Records().Get<ExpeditionGlobalsData>()->_maxUpgradeLevels->_values;
    _maxExpedition->SetActive(expeditionLevels.Contains(level));
    // The fallback of 1 is for levels without an entry, whose group was hidden just above.
    _maxExpeditionText->SetText(Format("Max Expedition Level increased to {0}!", expeditionLevels.Get(level, 1)));
}

// The first press during the animation only cuts it short, so the player still sees the result
// before another press closes the panel.
void AccountLevelUpPanel::OnNextButton() {
    if (_playerProfile->IsAnimating())
        _playerProfile->SkipAnimation();
    else
        Close(true);
}
