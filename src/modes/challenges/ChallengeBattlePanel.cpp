#include "modes/challenges/ChallengeBattlePanel.h"
#include "account/PlayerAccount.h"
#include "model/modes/ChallengeData.h"
#include "model/modes/ChallengeUtility.h"
#include "modes/challenges/BreadcrumbChallengeBattlePanel.h"
#include "modes/challenges/ChallengeBattleCardHighScore.h"
#include "services/DebugUtility.h"
#include "ui/Screens.h"
#include "ui/UIUtility.h"

FIELDS(ChallengeBattlePanel, _backButton, _title, _attemptsRemainingText, _timeRemainingText, _battleCardPrefab,
       _battleCardHighScorePrefab, _battleCardContent)

void ChallengeBattlePanel::Init() {
    Panel::Init();
    AllowBreadcrumb = true;
    _backButton->OnClick.AddListener(this, &Panel::Back);
}

std::shared_ptr<Breadcrumb> ChallengeBattlePanel::BreadCrumb() {
    auto entry = std::make_shared<BreadcrumbChallengeBattlePanel>(this);
    entry->Challenge = _challenge;
    return entry;
}

void ChallengeBattlePanel::Init(const ChallengeData* challenge) {
    _challenge = challenge;
    if (DebugUtility::DebugEnableAllChallenges || ChallengeUtility::AttemptsRemaining(challenge, PlayerAccount()) > 0)
        UpdateVisuals();
    else
        Back();
}

void ChallengeBattlePanel::OnFarmed() {
    if (State() == PanelState::Open)
        Init(_challenge);
}

void ChallengeBattlePanel::UpdateVisuals() {
    _title->SetText(_challenge->_name);
    double timeLeft = 0;
    ChallengeUtility::IsChallengeAvailable(_challenge, &timeLeft);
    ShowStatus(timeLeft);
    RefreshBattleCards();
}

void ChallengeBattlePanel::ShowStatus(double timeLeft) {
    _timeRemainingText->SetText("Time Left: " + UIUtility::FormatTimeSpan(std::floor(timeLeft)));
    _attemptsRemainingText->SetText(Format("{0} Remaining", ChallengeUtility::AttemptsRemaining(_challenge, PlayerAccount())));
}

void ChallengeBattlePanel::RefreshBattleCards() {
    _battleCardContent->DestroyChildren();
    Object* parent = _battleCardContent.Get();
    for (BattleData* battle : _challenge->_battles) {
        const Ref<ChallengeBattleCard> card = _challenge->_uiStyle == ChallengeDataUIType::HighscoreBased
                                                  ? Ref<ChallengeBattleCard>(_battleCardHighScorePrefab.Instantiate(parent))
                                                  : _battleCardPrefab.Instantiate(parent);
        card->Init(_challenge, battle);
    }
}

void ChallengeBattlePanel::OnFrame() {
    if (State() != PanelState::Open || !_challenge)
        return;
    double timeLeft = 0;
    if (ChallengeUtility::IsChallengeAvailable(_challenge, &timeLeft) || DebugUtility::DebugEnableAllChallenges)
        return ShowStatus(timeLeft);
    Back();
    Screens::Farm.Close(false);  // it was opened from here
}
