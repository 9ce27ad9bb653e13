/*
 * Shows the one active main quest achievement and lets the player claim it or go where it is done.
 * Initialize runs on opening and on achievement updates, and closes the panel when no achievement
 * is active. A successful claim passes its rewards to the reward state, and a failed one draws the
 * panel again.
 */
#include "meta/achievements/MainQuestAchievementPanel.h"
#include "account/PlayerAccount.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/goals/AchievementProgress.h"
#include "ui/goals/ClientAchievementUtility.h"

FIELDS(MainQuestAchievementPanel, _title, _description, _progressSlider, _progressText, _claimButton, _goButton, _closeButton)

void MainQuestAchievementPanel::Init() {
    Panel::Init();
    _accountManager->OnAchievementsUpdated.AddListener(this, &MainQuestAchievementPanel::Initialize);
    _goButton->OnClick.AddListener(this, &MainQuestAchievementPanel::OnGoButton);
    _claimButton->OnClick.AddListener(this, &MainQuestAchievementPanel::OnClaimButton);
    _closeButton->OnClick.AddListener(this, &MainQuestAchievementPanel::OnCloseButton);
}

void MainQuestAchievementPanel::OnOpen() {
    Panel::OnOpen();
    Initialize();
}

void MainQuestAchievementPanel::Initialize() {
    // The active achievement can change between calls, so it is fetched anew before anything is
    // drawn.
    _achievementData = AchievementUtility::GetActiveMainQuestAchievement(PlayerAccount());
    if (!_achievementData)
        return Close(true);
    const AchievementProgress progress(*_achievementData);
    _title->SetText(_achievementData->_title);
    progress.Show(*_description, *_progressSlider, *_progressText);
    _claimButton->SetInteractable(progress.IsReady);
    _claimButton->SetActive(progress.IsReady);
    // Claim and go exclude each other, and an unfinished achievement without a link shows neither.
    _goButton->SetActive(!progress.IsReady && ClientAchievementUtility::MainQuestLink(_achievementData));
}

Task<> MainQuestAchievementPanel::ClaimAchievement() {
    // Prevents a second claim during the wait. After a failure Initialize sets the button again.
    _claimButton->SetInteractable(false);
    WaitingGuard waiting;
    if (const auto rewards = co_await _accountManager->CollectAchievement(_achievementData->_guid, false))
        _gameStateManager->GetState<RewardState>()->EnterState(*rewards, {}, {}, true);
    else
        Initialize();
}

void MainQuestAchievementPanel::OnGoButton() {
    // The link is looked up again at the press; without an achievement or a link nothing happens.
    if (const Action follow = _achievementData ? ClientAchievementUtility::MainQuestLink(_achievementData) : nullptr)
        follow();
}
